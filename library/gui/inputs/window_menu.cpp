#include "gui/inputs/window_menu.h"

// Only a window that the desktop does not know gets the presses outside it, hence no ordinary one.
ZWindowMenu::ZWindowMenu(const ZString& windowId) : ZWindow(nullptr, windowId, {}, false) {
    moveToScreenCenter = false;
    autoSaveState = false;
    activateOnMouseMove = true;
    closeOnDeactivate = true;
    SetCaptionButtons(CloseButton);
    SetControlType(ZControlType::Menu);
    SetCaptionType(ZCaptionType::None);
}
