#pragma once

#include "gui/controls/control.h"

// A control that is a window from the start. Its creator owns it, mostly on the stack:
//
//     ZWindow dialog(this, "Settings", "Settings");
//     dialog.AddButtonBar();
//     if (dialog.ShowModal() == static_cast<int>(ZModalValue::OK)) ...
//
// A window that is destroyed while it is visible saves only the state of ZControl, since its derived part is
// gone by then. A class with more state calls HideWindow in its own destructor.
class ZWindow : public ZControl {
public:
    ZWindow(ZControl* ownerControl, const ZString& windowId, const ZString& title, bool ordinary = true)
        : ZControl(nullptr, windowId) {
        InitWindow(ownerControl, title, ordinary);
    }
};
