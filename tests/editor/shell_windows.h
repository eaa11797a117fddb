#pragma once

#include "editor/settings/settings_menu.h"
#include "gui/controls/values/control_value.h"
#include "gui/controls/widgets/static.h"
#include "gui/dialogs/chooser.h"
#include "gui/inputs/text/edit.h"
#include "gui/lists/menu/menu.h"
#include "products.h"
#include "tests/support/editor_fixture.h"
#include "tests/support/empty_home.h"

using Attributes = std::vector<std::pair<std::string, std::string>>;

inline void ConfigurePlugins(const EmptyHome& home, const Attributes& attributes) {
    std::string text = "<Configuration";
    for (const auto& [name, value] : attributes) text += " " + name + "=\"" + value + "\"";
    home.Write("ZPluginConfiguration.xml", text + "/>");
}

inline void ChooseMenuItem(ZControl& window, int value) {
    auto& menu = dynamic_cast<ZMenu&>(window);
    for (int index = 0; index < menu.GetItemCount(); ++index)
        if (menu.GetItem(index)->enabled && menu.GetItem(index)->value == value) menu.SetSelectedIndex(index);
    ASSERT_EQ(menu.GetSelectedItem()->value, value);
    menu.ChooseCurrent();
}

// The tremolo's editor, unless a test opens another one, and answers to the shell's windows.
template <typename Fixture>
class ShellWindowsT : public Fixture {
public:
    void SetUp() override {
        Fixture::SetUp();
        editor.emplace(ZTremoloProduct);
    }
    void TearDown() override {
        editor.reset();
        Fixture::TearDown();
    }

    static ZString GetShown(ZControl& root, const ZString& id) {
        return GetControl<ZControlContent>(root, id).GetContent().GetText();
    }
    void Click(ZControl& root, const ZString& id) { this->hand.Click(GetControl(root, id)); }
    void Fill(ZControl& root, const ZString& id, const ZString& text) {
        auto& edit = GetControl<ZEdit>(root, id);
        edit.SetFocus();
        edit.SelectAll();
        this->hand.Type(root, text);
    }
    void TypeValue(ZControl& root, const ZString& id, const ZString& text) {
        auto& control = GetControl<ZControlValue>(root, id);
        control.GetValue()->SetFromDisplayText(text);
        control.Refresh();
        control.Notify();
    }
    void Step(ZControl& root, const ZString& id, int steps) {
        GetControl<ZControlValue>(root, id).StepValue(steps);
        this->DeliverPosted();
    }

    // These three answer the next dialog.
    void ChooseItem(int value) {
        this->WhenDialogOpens([value](ZControl& menu) {
            KeepPicture(menu, "menu_" + (menu.HasGeneratedId() ? "" : menu.GetId().ToStdString()));
            ChooseMenuItem(menu, value);
        });
    }
    void ChooseParameter(const ZString& id) {
        this->WhenDialogOpens([this, id](ZControl& dialog) {
            dynamic_cast<ZStringListBoxWithTree&>(dialog).SetSelectedValue(
                editor->shell.FindParameterByID(id));
            KeepPicture(dialog, "parameter_selector");
            Click(dialog, "okbutton");
        });
    }
    void ExpectBox(const ZString& title, const ZString& part, ZModalValue answer = ZModalValue::OK) {
        this->WhenDialogOpens([=](ZControl& box) {
            KeepPicture(box, "box_" + title.ToStdString());
            EXPECT_EQ(box.caption, title);
            const ZString text = GetShown(box, "Info");
            EXPECT_TRUE(part.IsEmpty() || text.FindNoCase(part) >= 0) << text.ToStdString();
            box.EndModal(answer);
        });
    }

    // The dialogs that follow the menu are answered by `answers`.
    void UseSettingsMenu(
        ZSettingsMenu::Item item, const std::function<void()>& answers = [] {}) {
        ChooseItem(item);
        answers();
        this->hand.Click(GetCaptionButton(editor->frame, "settings"));
    }

    const EmptyHome home;
    std::optional<OpenedEditor> editor;
};

using ShellWindows = ShellWindowsT<ControlTest>;
using ShellWindowsOnScreen = ShellWindowsT<WindowTest>;
