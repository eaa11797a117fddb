#pragma once

#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/widgets/button.h"

// The standard rows of buttons along the bottom of a dialog. Layout and buttons belong to the dialog; these
// structs only point to them. Enter presses the first button.

struct ZOkCancelButtonBar {
    explicit ZOkCancelButtonBar(ZControl& dialog, bool withCancel = true);

    ZLayoutBottom* layout;
    ZButton* ok;
    ZButton* cancel = nullptr;
};

struct ZCloseButtonBar {
    explicit ZCloseButtonBar(ZControl& window);

    ZLayoutBottom* layout;
    ZButton* close;
};
