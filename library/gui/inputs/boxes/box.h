#pragma once

#include "gui/controls/window.h"
#include "gui/inputs/boxes/forced_cursor_pause.h"

// The window of a message or a prompt: a quarter of the screen wide at least, and as high as what it holds.
class ZBox : public ZWindow {
public:
    ZBox(ZControl* ownerControl, const ZString& windowId, const ZString& title);

    ZModalValue Run() { return static_cast<ZModalValue>(ShowModal()); }

private:
    const ZForcedCursorPause cursorPause;
};
