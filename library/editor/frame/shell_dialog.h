#pragma once

#include "editor/frame/editor_listener.h"
#include "gui/controls/window.h"

// A dialog over the editor, with "Ok" and "Cancel", whose controls work on the plug-in's live settings. It
// remembers its place and size only. It closes when the host or a program change replaces the settings, since
// what it shows and could restore is then out of date.
class ZShellDialog : public ZWindow, protected ZEditorListener {
protected:
    enum class End {
        Ok,
        Cancel,    // the button
        Left,      // by Esc, the title's close button, a click elsewhere, or with the editor
        Replaced,  // the settings were replaced
    };

    ZShellDialog(ZEditorFrame& editorFrame, const ZString& windowId, const ZString& title);

    End RunDialog();
    // To be checked after every call that waits for the user, such as another dialog.
    bool WereSettingsReplaced() const { return wereSettingsReplaced; }
    void OnSettingsReplaced() override;

private:
    bool wereSettingsReplaced = false;
};
