#pragma once

#include "gui/controls/window.h"

// The base of windows that edit an owner's curves in place, so that every change is heard at once;
// notifyEvent reports it. The Cancel button and Esc undo the changes; a click into the host keeps them.
class ZGraphDialog : public ZWindow {
protected:
    ZGraphDialog(const ZString& windowId, const ZString& title);

    // Restores the data as it was when the window opened, unless a loaded state has replaced it meanwhile.
    virtual void RestoreData() = 0;

private:
    bool QueryClose() override {
        RestoreData();
        return true;
    }
};
