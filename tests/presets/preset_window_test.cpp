#include <filesystem>

#include "gui/controls/content/content_drawing.h"
#include "tests/presets/preset_fixture.h"

namespace {

class PresetWindow : public PresetFixture<ControlTest> {
protected:
    void SetUp() override {
        ControlTest::SetUp();
        editor = std::make_unique<LevelEditor>();
    }

    void Open() {
        hand.Click(GetCaptionButton(*editor, "presetbutton"));
        window = FindShownWindow<ZPresetWindow>();
        ASSERT_TRUE(window);
    }
    void Open(const std::string& presets) {
        WritePresets(presets);
        Open();
    }
    auto& GetTree() const { return GetControl<ZTreeControlT<ZPresetTree>>(*window); }
    auto& GetList() const { return GetControl<ZListBoxBase>(*window); }
    ZButton& FolderButton(const char* id) const { return GetControl<ZButton>(GetTree(), id); }
    ZButton& PresetButton(const char* id) const { return GetControl<ZButton>(GetList(), id); }

    static Spot Within(ZControl& control, const ZRect& rect) {
        return {control, rect.left + rect.Width() / 2, rect.top + rect.Height() / 2};
    }
    Spot Row(int index) const { return Within(GetList(), GetList().GetItemRect(index)); }
    void SelectFolder(int row) {
        hand.Click(Within(GetTree(), GetTree().GetItemRect(GetTree().GetVisibleItem(row))));
    }
    ZString GetFolderName() const { return GetTree().GetSelectedItem()->GetContent().GetText(); }

    std::unique_ptr<LevelEditor> editor;
    ZControlPointer<ZPresetWindow> window;
};

TEST_F(PresetWindow, OpensEmptyWithoutAFileAndWritesNone) {
    Open();
    EXPECT_EQ(GetFolderName(), "Default");
    for (const char* id : {"add", "export", "import"}) EXPECT_TRUE(FolderButton(id).IsEnabled()) << id;
    for (const char* id : {"rename", "delete"}) EXPECT_FALSE(FolderButton(id).IsEnabled()) << id;
    for (const char* id : {"load", "replace", "delete"}) EXPECT_FALSE(PresetButton(id).IsEnabled()) << id;
    hand.Click(GetControl(*window, "closebutton"));
    EXPECT_FALSE(window->IsSystemWindowVisible());
    EXPECT_TRUE(std::filesystem::is_empty(home.folder));
}

TEST_F(PresetWindow, PacksTheFileAndLoadsByButtonDoubleClickAndEnter) {
    Open(FourPresets);
    EXPECT_EQ(ReadPresets().find("level"), std::string::npos);

    hand.DoubleClick(Row(1));
    EXPECT_EQ(editor->level, 4);
    SelectFolder(1);
    hand.Click(Row(0));
    EXPECT_EQ(editor->level, 4);
    hand.Click(PresetButton("load"));
    EXPECT_EQ(editor->level, 2);
    hand.Key(*window, ZKey::Down);
    hand.Key(*window, ZKey::Enter);
    EXPECT_EQ(editor->level, 3);
    EXPECT_EQ(editor->presets.currentPresetIndex.Get(), 2);
    EXPECT_TRUE(window->IsSystemWindowVisible());
}

TEST_F(PresetWindow, ADoubleClickBesideThePresetsLoadsNone) {
    Open(FourPresets);
    hand.DoubleClick({GetList(), GetList().bounds.left + 5, GetList().bounds.bottom - 2});
    EXPECT_EQ(editor->level, 0);
}

TEST_F(PresetWindow, TheListFollowsWhenAClosedFolderTakesOverTheSelection) {
    Open(FourPresets);
    SelectFolder(1);
    GetTree().ToggleOpen(*GetTree().GetRoot());
    DeliverPosted();
    EXPECT_EQ(GetFolderName(), "Default");
    EXPECT_EQ(GetList().FindItemByText("D"), 1);
    EXPECT_FALSE(FolderButton("delete").IsEnabled());
}

TEST_F(PresetWindow, AddsANamedPresetThatAnotherEditorFinds) {
    Open(FourPresets);
    SelectFolder(1);
    editor->level = 7;
    ExpectBox("Enter name of the new preset", ZModalValue::Cancel);
    hand.Click(PresetButton("add"));
    EXPECT_EQ(GetOutline(), "A Bass(B C) D");

    ExpectPrompt("Preset 3", "");
    ExpectPrompt("", "<Deep> & \"low\"");
    hand.Click(PresetButton("add"));
    EXPECT_EQ(GetOutline(), "A Bass(B C <Deep> & \"low\") D");
    EXPECT_EQ(editor->presets.currentPresetIndex.Get(), 3);
    EXPECT_FALSE(window->IsSystemWindowVisible());

    LevelEditor other;
    other.presets.StepPreset(other, 3);
    EXPECT_EQ(other.level, 7);
}

TEST_F(PresetWindow, KeepsAndShowsWhatAnotherInstanceSavesWhileItIsOpen) {
    LevelEditor other;
    hand.Click(GetCaptionButton(other, "presetbutton"));
    const ZControlPointer<ZPresetWindow> otherWindow = FindShownWindow<ZPresetWindow>();
    Open();
    for (const auto& [shown, name] : {std::pair(otherWindow, "Theirs"), std::pair(window, "Ours")}) {
        ExpectPrompt("Preset 1", name);
        hand.Click(GetControl(GetControl<ZListBoxBase>(*shown), "add"));
    }
    EXPECT_EQ(GetOutline(), "Ours Theirs");

    Open();
    hand.Click(GetCaptionButton(other, "presetbutton"));
    ExpectPrompt("New folder ", "Bass");
    hand.Click(GetControl(GetControl<ZTreeControlT<ZPresetTree>>(*FindShownWindow<ZPresetWindow>()), "add"));
    hand.Click(Row(0));
    ExpectBox("delete the selected preset?", ZModalValue::Yes);
    hand.Click(PresetButton("delete"));
    EXPECT_EQ(GetOutline(), "Theirs Bass()");
    EXPECT_TRUE(GetTree().GetRoot()->FindChildByText("Bass"));
    EXPECT_EQ(GetList().FindItemByText("Theirs"), 0);
}

TEST_F(PresetWindow, ReplacesAndDeletesOnlyAfterYes) {
    Open(FourPresets);
    const std::string before = ReadPresets();
    hand.Click(Row(1));
    editor->level = 7;
    for (const char* id : {"replace", "delete"}) {
        ExpectBox(ZString(id) + " the selected preset?", ZModalValue::No);
        hand.Click(PresetButton(id));
    }
    EXPECT_EQ(ReadPresets(), before);

    ExpectBox("replace", ZModalValue::Yes);
    hand.Click(PresetButton("replace"));
    EXPECT_FALSE(window->IsSystemWindowVisible());
    editor->level = 0;
    Open();
    hand.Click(PresetButton("load"));
    EXPECT_EQ(editor->level, 7);
    EXPECT_EQ(GetOutline(), "A Bass(B C) D");

    ExpectBox("delete", ZModalValue::Yes);
    hand.Click(PresetButton("delete"));
    EXPECT_EQ(GetOutline(), "A Bass(B C)");
    EXPECT_EQ(GetList().GetItemCount(), 1);
    EXPECT_EQ(editor->presets.currentPresetIndex.Get(), 3);
}

TEST_F(PresetWindow, ATargetThatFailsToStoreSpoilsNothing) {
    Open(FourPresets);
    editor->failsToStore = true;
    ExpectBox("replace", ZModalValue::Yes);
    ExpectBox("No level.");
    hand.Click(PresetButton("replace"));
    ExpectPrompt("Preset 3", "E");
    ExpectBox("No level.");
    hand.Click(PresetButton("add"));

    // This saves the document, and with it whatever the failures above have left there.
    ExpectPrompt("New folder ", "F");
    hand.Click(FolderButton("add"));
    EXPECT_EQ(GetOutline(), "A Bass(B C) D F()");
    editor->presets.StepPreset(*editor, 0);
    EXPECT_EQ(editor->level, 1);
}

TEST_F(PresetWindow, AddsRenamesAndDeletesFolders) {
    Open(FourPresets);
    SelectFolder(1);
    ExpectPrompt("New folder ", "Sub");
    hand.Click(FolderButton("add"));
    EXPECT_EQ(GetFolderName(), "Sub");
    EXPECT_EQ(GetList().GetItemCount(), 0);
    ExpectPrompt("Sub", "Deep");
    hand.Click(FolderButton("rename"));
    EXPECT_EQ(GetOutline(), "A Bass(B C Deep()) D");

    SelectFolder(1);
    ExpectBox("including all presets and subfolders?", ZModalValue::Yes);
    hand.Click(FolderButton("delete"));
    EXPECT_EQ(GetOutline(), "A D");
    EXPECT_EQ(GetFolderName(), "Default");
    EXPECT_FALSE(FolderButton("delete").IsEnabled());
}

TEST_F(PresetWindow, IsInStepWithItsDocumentWhenWritingFails) {
    Open(FourPresets);
    SelectFolder(1);
    const std::string file = home.folder + "/Levelpresets.xml";
    std::filesystem::remove(file);
    std::filesystem::create_directories(file + "/in the way");

    ExpectBox("delete the selected folder", ZModalValue::Yes);
    WhenDialogOpens([this](ZControl& box) {
        Photograph(*window);
        EXPECT_FALSE(GetTree().GetRoot()->HasChildren());
        EXPECT_EQ(GetList().FindItemByText("D"), 1);
        box.EndModalOk();
    });
    hand.Click(FolderButton("delete"));
}

TEST_F(PresetWindow, RefusesChangesToAFileThatCannotBeRead) {
    const std::string cut = FourPresets.substr(0, FourPresets.find("</Directory>"));
    Open(cut);
    EXPECT_EQ(GetList().GetItemCount(), 0);
    for (ZButton* button : {&PresetButton("add"), &FolderButton("add"), &FolderButton("import")}) {
        ExpectBox(editor->presets.GetPresetFilePath());
        hand.Click(*button);
    }
    EXPECT_EQ(ReadPresets(), cut);
}

TEST_F(PresetWindow, ShowsWhatHasNoNameAndTellsOfADamagedPreset) {
    Open(R"(<p><preset name="" compressed="1">78DA</preset><preset level="2"/><Directory/></p>)");
    EXPECT_EQ(GetList().GetItemCount(), 1);
    EXPECT_EQ(GetList().FindItemByText("Unnamed preset"), 0);
    EXPECT_EQ(GetTree().GetRoot()->GetChildCount(), 1);
    editor->level = 9;
    ExpectBox("damaged");
    hand.Click(PresetButton("load"));
    EXPECT_EQ(editor->level, 9);
}

TEST_F(PresetWindow, ReopensAsItWasLeftUnlessThereIsACurrentPreset) {
    editor->presets.currentPresetIndex.Set(-1);
    Open(FourPresets);
    SelectFolder(1);
    hand.Click(Row(1));
    const ZControl::Size size{window->width + 40, window->height + 30};
    window->SetSize(size);
    window->Close();

    Open();
    EXPECT_EQ(window->GetSize(), size);
    EXPECT_EQ(GetFolderName(), "Bass");
    EXPECT_EQ(GetList().GetSelectedIndex(), 1);
    window->Close();

    editor->presets.currentPresetIndex.Set(0);
    Open();
    EXPECT_EQ(GetFolderName(), "Default");
    EXPECT_EQ(GetList().GetSelectedIndex(), 0);
}

TEST_F(PresetWindow, OpensWithTheCurrentPresetOfALongListInView) {
    std::string presets = "<p>";
    for (int i = 0; i < 1000; ++i) presets += "<preset name=\"Sound " + std::to_string(i) + "\"/>";
    editor->presets.currentPresetIndex.Set(700);
    Open(presets + "</p>");
    EXPECT_EQ(GetList().GetSelectedIndex(), 700);
    EXPECT_GT(GetList().GetItemRect(700).Height(), 0);
    EXPECT_GT(GetList().GetColumnCount(), 1);
    KeepPicture(*window, "preset_window_long");
}

TEST_F(PresetWindow, ListsThePicturesOfItsTarget) {
    struct Swatches {
        bool StorePreset(ZXMLItem&, int, ZControl&, bool) { return true; }
        bool LoadPreset(ZXMLItem&, ZControl&) { return true; }
        bool CreatePresetItem(const ZXMLItem& preset, ZContent& item, ZControl&) {
            const auto picture = std::make_shared<ZBitmap>(48, 48);
            picture->Fill(ZColor::ParseHex(preset.GetAttribute("value")));
            item = ZOwnedBitmapContent(picture);
            return preset.FindAttribute("value");
        }
    } swatches;
    ZPresetManagerT<Swatches> presets("Level", swatches);
    WritePresets(R"(<p><preset value="FF8000FF"/><preset/><preset value="0080FFFF"/></p>)");
    presets.ShowPresetWindow(*editor);
    window = FindShownWindow<ZPresetWindow>();
    EXPECT_EQ(GetList().GetItemCount(), 2);
    EXPECT_GE(GetList().GetItemRect(1).Height(), 48);
    KeepPicture(*window, "preset_window_pictures");
}

TEST_F(PresetWindow, OutlastsItsQuestionButNotItsManager) {
    Open(FourPresets);
    WhenDialogOpens([this](ZControl& box) {
        editor->presets.ShowPresetWindow(*editor);
        EXPECT_TRUE(window);
        box.EndModal(ZModalValue::Yes);
    });
    hand.Click(PresetButton("delete"));
    EXPECT_EQ(GetOutline(), "Bass(B C) D");

    WhenDialogOpens([this](ZControl& box) {
        box.EndModalOk();
        editor.reset();
    });
    hand.Click(PresetButton("add"));
    EXPECT_EQ(GetOutline(), "Bass(B C) D");
}

TEST_F(PresetWindow, ExportsAFolderAndImportsItInPlaceOfAnother) {
    Open(R"(<p><Directory Name="Bass"><preset name="B"/><Directory Name="Sub"/></Directory>
               <Directory Name="Lead"><preset name="L"/><Directory Name="Old"/></Directory></p>)");
    SelectFolder(1);
    ExpectFileDialog("Export preset folder", "bass");
    hand.Click(FolderButton("export"));
    EXPECT_EQ(Outline(Markup(ReadFile(home.folder + "/bass.zpresets"))), "B Sub()");

    SelectFolder(3);
    home.Write("cut.zpresets", R"(<Directory><preset name="X"/>)");
    ExpectFileDialog("Import preset folder", "cut.zpresets");
    ExpectBox("cut.zpresets");
    hand.Click(FolderButton("import"));
    EXPECT_EQ(GetOutline(), "Bass(B Sub()) Lead(L Old())");

    ExpectFileDialog("Import preset folder", "bass.zpresets");
    ExpectBox("Are you sure you want to continue?", ZModalValue::Yes);
    hand.Click(FolderButton("import"));
    EXPECT_EQ(GetOutline(), "Bass(B Sub()) Lead(B Sub())");
    EXPECT_EQ(GetFolderName(), "Default");
    EXPECT_EQ(GetTree().GetVisibleItem(4)->GetText(), "Sub");
}

}  // namespace
