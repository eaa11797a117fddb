#pragma once

#include "editor/frame/editor_listener.h"
#include "gui/controls/window.h"

// A dialog over the editor, with "Ok" and "Cancel", whose controls work on the plug-in's live settings. It
// remembers its place and size only. When the host or a program change replaces the settings, what it shows
// and what it could bring back mean nothing any more: it ends.
class ZShellDialog : public ZWindow, protected ZEditorListener {
protected:
    enum class End {
        Ok,
        Cancel,    // the button
        Left,      // by Esc, a click elsewhere, or with the editor
        Replaced,  // the settings were
    };

    ZShellDialog(ZEditorFrame& editorFrame, const ZString& windowId, const ZString& title);

    End RunDialog();
    // To be asked after every wait.
    bool WereSettingsReplaced() const { return wereSettingsReplaced; }
    void OnSettingsReplaced() override;

private:
    bool wereSettingsReplaced = false;
};
