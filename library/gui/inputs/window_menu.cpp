#include "gui/inputs/window_menu.h"

// Override-redirect, since only such a window gets the mouse presses outside it.
ZWindowMenu::ZWindowMenu(const ZString& windowId) : ZWindow(nullptr, windowId, {}, false) {
    moveToScreenCenter = false;
    autoSaveState = false;
    activateOnMouseMove = true;
    closeOnDeactivate = true;
    SetCaptionButtons(CloseButton);
    SetControlType(ZControlType::Menu);
    SetCaptionType(ZCaptionType::None);
}
