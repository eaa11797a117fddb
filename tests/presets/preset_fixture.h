#pragma once

#include <fstream>
#include <sstream>

#include "gui/inputs/text/edit.h"
#include "presets/preset_manager.h"
#include "presets/preset_window.h"
#include "tests/support/empty_home.h"
#include "tests/support/gui_fixture.h"
#include "tests/support/markup.h"

// A window whose whole state is one number, with presets that hold it in "level".
struct LevelEditor : ZWindow {
    explicit LevelEditor(bool menu = false) : ZWindow(nullptr, "editor", "Level") {
        minimalClientWidth = 300;
        minimalClientHeight = 100;
        presets.AddPresetButtons(*this, true, menu);
        ShowWindow();
    }

    bool StorePreset(ZXMLItem& preset, int presetCount, ZControl& asking, bool replacing) {
        if (!ZPresetManagerBase::AskNewPresetName(preset, presetCount, asking, replacing)) return false;
        preset.SetIntAttribute("level", level);
        if (failsToStore) throw ZException("No level.");
        return true;
    }
    bool LoadPreset(ZXMLItem& preset, ZControl&) {
        level = static_cast<int>(preset.GetAttribute("level").ToInt64());
        return true;
    }

    int level = 0;
    bool failsToStore = false;
    ZPresetManagerT<LevelEditor> presets{"Level", *this};
};

inline std::string ReadFile(const std::string& path) {
    return (std::ostringstream() << std::ifstream(path).rdbuf()).str();
}

// A folder in one line, with exchange indices and without contents: "A B#3 Bass(C) Empty()".
inline std::string Outline(const ZXMLItem& folder) {
    std::string text;
    for (int i = 0; i < folder.GetSubItemCount(); ++i) {
        const ZXMLItem& element = *folder.GetSubItem(i);
        text += (i > 0 ? " " : "") + element.GetAttribute("name").ToStdString();
        if (element.GetName() == "Directory") text += "(" + Outline(element) + ")";
        if (const ZString* index = element.FindAttribute("ExchangeIndex")) text += "#" + index->ToStdString();
    }
    return text;
}

// The levels count in the order of the manager's index.
inline const std::string FourPresets = R"(<presets>
    <preset name="A" level="1"/>
    <Directory Name="Bass"><preset name="B" level="2"/><preset name="C" level="3"/></Directory>
    <preset name="D" level="4"/>
</presets>)";

// For tests of a LevelEditor, on either fixture of gui_fixture.h.
template <typename Base>
class PresetFixture : public Base {
protected:
    void WritePresets(const std::string& text) const { home.Write("Levelpresets.xml", text); }
    std::string ReadPresets() const { return ReadFile(home.folder + "/Levelpresets.xml"); }
    std::string GetOutline() const { return Outline(Markup(ReadPresets())); }

    // What the next dialog is expected to be, and what the user does in it.
    void ExpectBox(const ZString& text, ZModalValue answer = ZModalValue::OK) {
        this->WhenDialogOpens([text, answer](ZControl& box) {
            const ZString shown = GetTexts(box);
            EXPECT_GE(shown.FindNoCase(text), 0) << shown.ToStdString();
            box.EndModal(answer);
        });
    }
    void ExpectPrompt(const ZString& proposal, const ZString& answer) {
        this->WhenDialogOpens([proposal, answer](ZControl& box) {
            auto& edit = GetControl<ZEdit>(box);
            EXPECT_EQ(edit.GetText(), proposal);
            edit.ReplaceText(answer);
            box.EndModalOk();
        });
    }
    void ExpectFileDialog(const ZString& title, const std::string& fileName) {
        this->WhenDialogOpens([this, title, fileName](ZControl& window) {
            auto& dialog = dynamic_cast<ZFileDialog&>(window);
            EXPECT_EQ(dialog.caption, title);
            dialog.GoToPath(ZString::FromUTF8(home.folder));
            dialog.SetFileName(ZString::FromUTF8(fileName));
            dialog.EndModalOk();
        });
    }

    EmptyHome home;

private:
    static ZString GetTexts(ZControl& control) {
        auto* const label = dynamic_cast<ZControlContent*>(&control);
        ZString texts = label ? label->GetShownContent().GetText() : ZString();
        for (ZControl* const child : control.children) texts += GetTexts(*child);
        return texts;
    }
};
