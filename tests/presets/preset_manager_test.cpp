#include "gui/lists/menu/menu.h"
#include "tests/presets/preset_fixture.h"
#include "tests/support/counter.h"

namespace {

using PresetManager = PresetFixture<ControlTest>;

TEST_F(PresetManager, TheArrowsStepThroughAllFoldersAndWrapAround) {
    WritePresets(FourPresets);
    LevelEditor editor;
    Counter changes(editor.presets.changeEvent);
    const struct {
        int from;
        const char* button;
        int to;
    } cases[] = {{0, "presetnext", 1},       {2, "presetnext", 3},           {3, "presetnext", 0},
                 {0, "presetprevious", 3},   {-1, "presetnext", 0},          {-1, "presetprevious", 2},
                 {INT_MAX, "presetnext", 0}, {INT_MIN, "presetprevious", 0}, {9, "presetnext", 2}};
    for (const auto& test : cases) {
        editor.presets.currentPresetIndex.Set(test.from);
        hand.Click(GetCaptionButton(editor, test.button));
        EXPECT_EQ(editor.presets.currentPresetIndex.Get(), test.to) << test.from << " " << test.button;
        EXPECT_EQ(editor.level, test.to + 1);
        EXPECT_EQ(changes.Take(), 1);
    }
}

TEST_F(PresetManager, TheArrowsGetPastADamagedPresetAndIgnoreADamagedFile) {
    LevelEditor editor;
    editor.level = 9;
    EXPECT_FALSE(editor.presets.StepPreset(editor, 1));
    WritePresets(FourPresets.substr(0, FourPresets.find("</presets>")));
    EXPECT_FALSE(editor.presets.StepPreset(editor, 1));

    WritePresets(R"(<p><preset name="" level="1"/><preset name="" compressed="1">78DA</preset>
                     <preset name="" level="3"/></p>)");
    EXPECT_TRUE(editor.presets.StepPreset(editor, 1));
    EXPECT_EQ(editor.level, 9);
    EXPECT_TRUE(editor.presets.StepPreset(editor, 1));
    EXPECT_EQ(editor.level, 3);
}

TEST_F(PresetManager, TheMenuListsTheTopFolderAndLeavesTheIndexAlone) {
    WritePresets(FourPresets);
    LevelEditor editor(true);
    const auto choose = [&](int row) {
        WhenDialogOpens([row](ZControl& window) {
            auto& menu = dynamic_cast<ZMenu&>(window);
            ASSERT_EQ(menu.GetItemCount(), 4);
            KeepPicture(menu, "preset_menu");
            menu.SetSelectedIndex(row);
            menu.ChooseCurrent();
        });
        hand.Click(GetCaptionButton(editor, "presetbutton"));
    };
    const int presetD = 1, edit = 2, close = 3;

    choose(close);
    EXPECT_EQ(editor.level, 0);
    choose(presetD);
    EXPECT_EQ(editor.level, 4);
    EXPECT_EQ(editor.presets.currentPresetIndex.Get(), 0);
    EXPECT_FALSE(FindShownWindow<ZPresetWindow>());
    choose(edit);
    EXPECT_TRUE(FindShownWindow<ZPresetWindow>());
}

TEST_F(PresetManager, AButtonTellsOfItsFailure) {
    WritePresets(R"(<p><preset name="Cut" compressed="1">78DA</preset></p>)");
    LevelEditor editor(true);
    WhenDialogOpens([](ZControl& menu) { dynamic_cast<ZMenu&>(menu).ChooseCurrent(); });
    ExpectBox("The preset is damaged");
    hand.Click(GetCaptionButton(editor, "presetbutton"));
}

TEST_F(PresetManager, WithoutAFileTheWindowOpensInPlaceOfTheMenu) {
    LevelEditor editor(true);
    hand.Click(GetCaptionButton(editor, "presetbutton"));
    EXPECT_TRUE(FindShownWindow<ZPresetWindow>());
}

}  // namespace
