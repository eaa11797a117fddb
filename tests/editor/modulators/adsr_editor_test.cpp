#include "editor/modulators/adsr_editor.h"

#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/values/control_value.h"
#include "gui/controls/values/selector.h"
#include "tests/gui/graphs/graph_fixture.h"

namespace {

using ADSREditor = ControlTest;

TEST_F(ADSREditor, ThePictureNeverTouchesWhatIsDrawn) {
    ZADSR adsr;
    ZWindow window(nullptr, "adsr", "ADSR");
    auto& editor = window.Add<ZADSREditor>("editor", &adsr);
    editor.SetCaption("Shape");
    window.SetClientControl(&editor);
    window.ShowWindow();
    int notifications = 0;
    editor.notifyEvent.AddHandler(&editor, [&] { ++notifications; });
    auto& graph = GetControl<ZGraphEditor>(GetControl(editor, "EditorCustom"));
    const auto select = [&](int part) {
        GetControl<ZSelector>(editor).SetSelected(part, true);
        DeliverPosted();
    };

    hand.Click(GetCaptionButton(editor, "CustomShape"));
    EXPECT_FALSE(GetControl(editor, "Sustain").IsShown());
    select(2);
    notifications = 0;
    hand.DoubleClick(InGraph(graph, 0.5, 0.9));
    EXPECT_GT(notifications, 0);
    EXPECT_EQ(adsr.envelope.points.Count(), 5);

    select(0);
    hand.DoubleClick(InGraph(graph, 0.2, 0.5));
    KeepPicture(window, "adsr_preview");
    hand.Click(GetCaptionButton(editor, "CustomShape"));
    EXPECT_FALSE(adsr.customShape);
    EXPECT_EQ(adsr.attackEnvelope.points.Count(), 2);
    EXPECT_EQ(adsr.releaseEnvelope.points.Count(), 3);
}

TEST_F(ADSREditor, ACompactOneEditsACopyBesideItsPicture) {
    ZADSR model;
    model.release = 2;
    ZWindow window(nullptr, "adsr", "ADSR");
    auto& editor = window.Add<ZADSREditor>(
        "editor", model,
        ZADSREditor::Options{.graphOnRight = true, .compact = true, .buttonHolder = &window});
    window.SetClientControl(&editor);
    window.ShowWindow();
    KeepPicture(window, "adsr_compact");

    auto& attack = GetControl<ZControlValue>(editor, "Attack");
    EXPECT_GT(GetControl(editor, "envelope").originX, attack.originX + attack.GetWidth() - 1);
    EXPECT_EQ(GetControl(editor, "AttackShape").originX, attack.originX);
    attack.SetValueNormalized(0.5);
    DeliverPosted();
    const ZADSR& edited = editor.GetADSR();
    EXPECT_NEAR(edited.releaseEnd / edited.sampleRate, 0.625 + 0.01 + 0.05 + 2, 1e-9);
    EXPECT_EQ(model.attack, 0.01);
    hand.Click(GetCaptionButton(window, "CustomShape"));
    EXPECT_TRUE(edited.customShape);
}

}  // namespace
