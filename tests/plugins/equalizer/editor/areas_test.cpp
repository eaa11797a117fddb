#include "gui/inputs/text/edit.h"
#include "gui/lists/menu/menu.h"
#include "plugins/equalizer/editor/areas_editor.h"
#include "plugins/equalizer/editor/areas_graph.h"
#include "tests/plugins/equalizer/editor/equalizer_fixture.h"

using AreasGraph = GraphTest;
using AreasEditor = ControlTest;

TEST_F(AreasGraph, RowsLieWhereTheSwitchesSay) {
    const struct {
        bool fromTop, invertRows, maximizeRows;
        int top, bottom;  // of the first area, below the top of the plot
    } cases[] = {
        {false, false, false, 140, 160}, {true, false, false, 40, 60}, {false, true, false, 80, 100},
        {false, false, true, 150, 200},  {true, true, true, 150, 200},
    };
    ZAreas areas;
    ZAreasGraph graph(areas);
    editor->AddGraph(graph);
    const ZRect plot = editor->GetGraphArea().Moved(editor->originX, editor->originY);
    for (const auto& [fromTop, invertRows, maximizeRows, top, bottom] : cases) {
        ZAreaSettings settings{{}, 20, fromTop, invertRows, maximizeRows};
        settings.items.Add({.minimum = std::log10(2001), .maximum = std::log10(201), .row = 2});
        settings.items.Add({.minimum = 4, .maximum = 4.2, .row = 3, .height = 3});
        settings.items.Add({.minimum = 1.5, .maximum = 2, .enabled = 0, .row = 9});
        areas.Set(settings);
        const ZBitmap before = Photograph(*editor);
        settings.items[0].color = {0, 255, 0};
        areas.Set(settings);
        EXPECT_EQ(FindDifference(before, Photograph(*editor)),
                  (ZRect{133, top, 266, bottom}.Moved(plot.left, plot.top)));
    }
}

TEST_F(AreasEditor, AddsEditsAndDeletesAndFollowsAState) {
    EmptyHome home;
    OpenedEqualizer editor;
    const ZAreas& areas = editor.effect.equalizer.areas;
    const std::string withoutAreas = editor.SaveState();
    WhenDialogOpens([&](ZControl& dialog) {
        ZControl& list = GetControl(dialog, "ListBox");
        auto& name = GetControl<ZEdit>(dialog, "Name");
        hand.Click(GetCaptionButton(list, "Delete"));
        EXPECT_FALSE(name.IsEnabled());

        hand.Click(GetCaptionButton(list, "Add"));
        hand.Click(GetCaptionButton(list, "Add"));
        name.SetFocus();
        name.SelectAll();
        hand.Type(name, "Voice");
        GetControl<ZTracker>(dialog, "Max").SetValueNormalized(0.7);
        DeliverPosted();
        KeepPicture(dialog, "areas_editor");
        KeepPicture(editor.frame, "areas");
        EXPECT_EQ(areas.Get().items[0].name, "Undefined");
        EXPECT_EQ(areas.Get().items[1].name, "Voice");
        EXPECT_NEAR(areas.Get().items[1].maximum, 3.4, 0.01);

        hand.Click(GetCaptionButton(list, "Delete"));
        EXPECT_EQ(areas.Get().items.Count(), 1);
        EXPECT_EQ(name.GetText(), "Undefined");

        editor.LoadState(withoutAreas);
        EXPECT_FALSE(name.IsEnabled());
        editor.TakeNews();
        hand.Wheel(GetControl(dialog, "RowHeight"), 1);
        EXPECT_TRUE(editor.TakeNews());
        dialog.EndModalOk();
    });
    hand.Click(editor.Get("Areas"));
    EXPECT_TRUE(areas.Get().items.IsEmpty());
    EXPECT_GT(areas.Get().rowHeight, 20);
}

TEST_F(AreasEditor, WithPresetsTheButtonOpensTheirMenu) {
    EmptyHome home;
    OpenedEqualizer editor;
    ZAreas drums;
    drums.Set({.items = {{.name = "Kick"}}});
    ZAreasEditor maker(nullptr, "ZEqualizerAreasEditor", drums);
    ZXMLItem document("presets");
    ZXMLItem& preset = *document.AddSubItem("preset");
    preset.SetAttribute("name", "Drums");
    maker.StorePreset(preset, 0, maker, true);
    document.SaveToFile(ZPresetManagerT<ZAreasEditor>(maker.GetId(), maker).GetPresetFilePath(),
                        ZXMLFormat::Compact);

    for (const int choice : {0, 1}) {
        WhenDialogOpens([choice](ZControl& dialog) {
            auto& menu = dynamic_cast<ZMenu&>(dialog);
            menu.SetSelectedIndex(choice);
            menu.ChooseCurrent();
        });
    }
    WhenDialogOpens([](ZControl& dialog) {
        EXPECT_EQ(GetControl<ZEdit>(dialog, "Name").GetText(), "Kick");
        dialog.EndModalOk();
    });
    hand.Click(editor.Get("Areas"));
    EXPECT_EQ(editor.effect.equalizer.areas.Get().items.Count(), 1);
    hand.Click(editor.Get("Areas"));
}
