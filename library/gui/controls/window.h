#pragma once

#include "gui/controls/control.h"

// A control that is a window from the start. Whoever makes one owns it, mostly on the stack:
//
//     ZWindow dialog(this, "Settings", "Settings");
//     dialog.AddButtonBar();
//     if (dialog.ShowModal() == static_cast<int>(ZModalValue::OK)) ...
//
// A window that is destroyed while it shows saves only what ZControl knows of it. A class that keeps more
// hides itself in its own destructor.
class ZWindow : public ZControl {
public:
    ZWindow(ZControl* ownerControl, const ZString& windowId, const ZString& title, bool ordinary = true)
        : ZControl(nullptr, windowId) {
        InitWindow(ownerControl, title, ordinary);
    }
};
