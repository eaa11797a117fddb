#pragma once

#include <functional>

#include "gui/controls/window.h"

// A window that lives inside one of the host's. Only the host opens and closes it.
class ZEditorWindow : public ZWindow {
public:
    ZEditorWindow(const ZString& windowId, const ZString& title);

    // Opens and closes with the host's window; the controls last while it is closed.
    virtual void OnOpenChanged(bool /*isOpen*/) {}
    void OnWindowSizeChanged(Size size) override;

    // Makes the host's window follow.
    std::function<void(Size size)> changeEditorSize;
    // Ends all that is open over it, as the host's closing does.
    std::function<void()> closeDialogs;
};
