#pragma once

#include "gui/controls/window.h"

// A pop-up that looks and ends like a menu, but holds any controls. Move it to its place before showing it; a
// press anywhere else closes it.
class ZWindowMenu : public ZWindow {
public:
    explicit ZWindowMenu(const ZString& windowId);
};
