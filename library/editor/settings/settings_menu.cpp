#include "editor/settings/settings_menu.h"

#include "core/text/formatter.h"
#include "core/xml/escape.h"
#include "editor/controllers/controller_editor.h"
#include "editor/frame/editor_frame.h"
#include "editor/maker/maker_addresses.h"
#include "editor/settings/settings_window.h"
#include "gui/controls/widgets/forms.h"
#include "gui/inputs/boxes/failure.h"
#include "gui/lists/menu/menu.h"
#include "plugin/shell/configuration.h"

namespace {

ZString Describe(const char* sentence, const ZString& address, const char* withoutAddress) {
    return ZFormat(ZTranslate(sentence),
                   address.IsEmpty() ? ZTranslate(withoutAddress) : ZEscapeMarkup(address));
}

}  // namespace

ZSettingsMenu::ZSettingsMenu(ZEditorFrame& editorFrame) : ZEditorListener(editorFrame), contact(frame) {
    ZAddCaptionButton(frame, "settings", ZTranslate("Settings"),
                      "<name>Settings button</name> shows menu with additional settings and functions.")
        .onClick.AddHandler(this, &ZSettingsMenu::ShowSettingsMenu);
}

ZSettingsMenu::~ZSettingsMenu() = default;

void ZSettingsMenu::ShowSettingsMenu() {
    ZRunAndTellFailure(frame, [this] {
        ZMenu menu(nullptr, "MixerModeMenu");
        AddItems(menu);
        if (menu.Choose(&frame)) OnSettingsMenu(static_cast<Item>(menu.chosenValue));
    });
}

void ZSettingsMenu::AddItems(ZMenu& menu) const {
    using enum ZStdIcon;
    const auto add = [&menu](Item item, ZStdIcon icon, const char* title, const char* description,
                             bool isAvailable = true) {
        menu.NewItem(ZTranslate(title), ZTranslate(description), icon, item).enabled = isAvailable;
    };
    if (frame.GetFeatures().settingsItems) {
        add(Settings, Process, "Settings",
            "Displays plugin processing settings defining mostly audio quality and performance.");
        add(MIDISettings, Process, "MIDI settings", "Displays a setup for external MIDI controllers.");
    }
    add(Style, Eye, "Style", "Shows a style configuration, which defines appearance and size of the plugin.");
    menu.AddSeparator();

    add(SetDefaultSize, Process, "Set default editor size",
        "Sets current size of the GUI as default for all instances of this plugin.");
    add(SetDefaultSettings, Process, "Set default settings",
        "Sets current settings as defaults for all new instances of this plugin.");
    menu.AddSeparator();

    const ZMakerAddresses maker;
    add(CheckForUpdates, Process, "Check for updates", "Checks Tarvick server for potential updates.",
        maker.HasServer());
    menu.NewItem(ZTranslate("Home"), Describe("Opens {0}", maker.serverHost, "the web page of this plugin."),
                 WWW, Home)
        .enabled = maker.HasServer();
    add(Tutorials, WWW, "Audio tutorials", "Opens Tarvick audio processing tutorials page.",
        maker.HasServer());
    add(ContactSupport, Pencil, "Contact support", "Lets you write a message to Tarvick.", maker.HasForms());
    add(SubmitPreset, Pencil, "Submit preset",
        "Sends current settings to Tarvick, who may share them as a preset.", maker.HasForms());
    menu.NewItem(ZTranslate("Mail support"),
                 Describe("Opens {0} in your mail client.", maker.supportAddress, "a new message"), Mail,
                 MailSupport)
        .enabled = maker.HasMail();
}

void ZSettingsMenu::OnSettingsMenu(Item item) {
    switch (item) {
        case Settings:
            return ShowSettingsWindow();
        case MIDISettings:
            return ControllerEditor(frame).Run();
        case Style:
            return frame.OnEditStyle();
        case SetDefaultSize:
            return StoreEditorSizeAsDefault();
        case SetDefaultSettings:
            return StoreSettingsAsDefault();
        case CheckForUpdates:
            return contact.CheckForUpdates();
        case Home:
            return contact.OpenProductPage();
        case Tutorials:
            return contact.OpenTutorials();
        case ContactSupport:
            return contact.OpenContactForm();
        case SubmitPreset:
            return contact.OpenSendPresetForm();
        case MailSupport:
            return contact.OpenMailClient();
    }
}

void ZSettingsMenu::ShowSettingsWindow() {
    // The old window stores its position, and ends its dialogs, before the new one is made.
    if (settingsWindow) settingsWindow->Close();
    settingsWindow = std::make_unique<SettingsWindow>(frame);
    settingsWindow->Show(&frame);
}

void ZSettingsMenu::StoreEditorSizeAsDefault() {
    ZGlobalConfiguration(shell.GetProduct().name).SetDefaultSize(frame.GetSize());
    ZShowInformationMessage(ZTranslate("Default editor size has successfully been set."), &frame);
}

void ZSettingsMenu::StoreSettingsAsDefault() {
    shell.SetDefaultSettingsToCurrent();
    ZShowInformationMessage(ZTranslate("Default settings have successfully been set."), &frame);
}
