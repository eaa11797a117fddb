#pragma once

#include "core/threads/event.h"
#include "editor/frame/editor_listener.h"
#include "editor/maker/maker_contact.h"

class SettingsWindow;
class ZMenu;

// The button "Settings" in the frame's caption, and its menu of what all products have in common.
class ZSettingsMenu final : public ZEventTarget, public ZEditorListener {
public:
    // The values of the menu's items.
    enum Item {
        MIDISettings = 0,
        Style = 1,
        Home = 10,
        ContactSupport = 11,
        MailSupport = 12,
        Tutorials = 13,
        SubmitPreset = 14,
        CheckForUpdates = 15,
        Settings = 20,
        SetDefaultSize = 21,
        SetDefaultSettings = 22,
    };

    explicit ZSettingsMenu(ZEditorFrame& editorFrame);
    ~ZSettingsMenu() override;

private:
    void ShowSettingsMenu();
    void AddItems(ZMenu& menu) const;
    void OnSettingsMenu(Item item);
    void ShowSettingsWindow();
    void StoreEditorSizeAsDefault();
    void StoreSettingsAsDefault();

    ZMakerContact contact;
    std::unique_ptr<SettingsWindow> settingsWindow;
};
