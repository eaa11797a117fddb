#pragma once

#include "gui/controls/window.h"

// The window of a message or a prompt: a quarter of the screen wide at least, and as high as what it holds.
// While it lives, no busy cursor hides the one with which the user is to answer.
class ZBox : public ZWindow {
public:
    ZBox(ZControl* ownerControl, const ZString& windowId, const ZString& title);
    ~ZBox() override;

    ZModalValue Run() { return static_cast<ZModalValue>(ShowModal()); }

private:
    int savedCursor = -1;
};
