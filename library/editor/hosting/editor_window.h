#pragma once

#include <functional>

#include "gui/controls/window.h"

// A window that lives inside one of the host's. Only the host opens and closes it.
class ZEditorWindow : public ZWindow {
public:
    ZEditorWindow(const ZString& windowId, const ZString& title);

    // Called when the host opens or closes the editor. The controls exist in either case.
    virtual void OnOpenChanged(bool /*isOpen*/) {}
    void OnWindowSizeChanged(Size size) override;

    // Asks the host to resize its window.
    std::function<void(Size size)> changeEditorSize;
    // Closes all dialogs and menus over the editor, as when the host closes it.
    std::function<void()> closeDialogs;
};
