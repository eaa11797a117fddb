#pragma once

#include "gui/controls/window.h"
#include "gui/inputs/boxes/forced_cursor_pause.h"

// A message or a prompt: as high as needed, and at least a quarter of the screen wide, scaled by the style.
class ZBox : public ZWindow {
public:
    ZBox(ZControl* ownerControl, const ZString& windowId, const ZString& title);

    ZModalValue Run() { return static_cast<ZModalValue>(ShowModal()); }

private:
    const ZForcedCursorPause cursorPause;
};
