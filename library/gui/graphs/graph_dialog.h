#pragma once

#include "gui/controls/window.h"

// What the windows share that edit an owner's curves in place, so that every change is heard at once:
// notifyEvent tells of it. The Cancel button and Esc take the changes back; a click into the host keeps them.
class ZGraphDialog : public ZWindow {
protected:
    ZGraphDialog(const ZString& windowId, const ZString& title);

    // Brings back what there was when the window opened, unless a state has replaced that meanwhile.
    virtual void RestoreData() = 0;

private:
    bool QueryClose() override {
        RestoreData();
        return true;
    }
};
