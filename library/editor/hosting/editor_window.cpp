#include "editor/hosting/editor_window.h"

ZEditorWindow::ZEditorWindow(const ZString& windowId, const ZString& title)
    : ZWindow(nullptr, windowId, title, false) {
    // All instances would share the state file, and it would overwrite a project's parameters.
    autoSaveState = false;
    closeOnEscape = false;
    moveToScreenCenter = false;
    captionButtons = HelpButton;
}

void ZEditorWindow::OnWindowSizeChanged(Size size) {
    if (changeEditorSize) changeEditorSize(size);
}
