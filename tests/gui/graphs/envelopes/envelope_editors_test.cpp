#include "gui/controls/content/content_drawing.h"
#include "gui/controls/renderer.h"
#include "gui/controls/widgets/button.h"
#include "gui/graphs/envelopes/envelope_editor.h"
#include "gui/graphs/envelopes/envelope_editor_control.h"
#include "tests/gui/graphs/envelopes/envelope_fixture.h"
#include "tests/support/empty_home.h"

using EnvelopeEditors = EnvelopeTestT<GraphTest>;

TEST_F(EnvelopeEditors, TheControlEditsWhateverEnvelopeItIsGiven) {
    ZWindow holder(nullptr, "holder", "Holder");
    auto& control = holder.Add<ZEnvelopeEditorControl>("Shape");
    holder.SetClientControl(&control);
    holder.ShowWindow();
    Counter notifications(control.notifyEvent);
    EXPECT_FALSE(control.IsEnabled());

    control.SetEnvelope(&envelope, &lock);
    hand.DoubleClick(InGraph(control.editor, 0.5, 0.9));
    EXPECT_EQ(envelope.points.Count(), 5);
    EXPECT_GT(notifications.Take(), 0);

    control.SetEnvelope(nullptr);
    EXPECT_TRUE(control.graph.CopyEnvelope().points.IsEmpty());
    EXPECT_FALSE(control.IsEnabled());
}

TEST_F(EnvelopeEditors, APresetBringsBackPointsAndSwitches) {
    ZEnvelopePresets presets(graph);
    envelope.SnapToGridY = true;
    ZXMLItem preset;
    ASSERT_TRUE(presets.StorePreset(preset, 0, *window, false));
    EXPECT_EQ(preset.GetAttribute("maxx").ToDouble(), 1);

    envelope = {};
    EXPECT_TRUE(presets.LoadIntoTarget(preset, *window));
    DeliverPosted();
    EXPECT_EQ(Points(), "0,0 0.25,0.5 0.75,0.5 1,1");
    EXPECT_TRUE(envelope.SnapToGridY);
    EXPECT_EQ(envelope.loadCount, 0) << "Cancel must still take it back";
    EXPECT_EQ(changes.Take(), 1);
}

TEST_F(EnvelopeEditors, OnlyPresetsForTheSameRangesAreListed) {
    ZEnvelopePresets presets(graph);
    ZContent item;
    EXPECT_FALSE(presets.CreatePresetItem(Markup(R"(<preset miny="-1"/>)"), item, *window));
    ASSERT_TRUE(
        presets.CreatePresetItem(Markup(R"(<preset maxx="1"><Point y="1"/></preset>)"), item, *window));

    const auto& picture =
        dynamic_cast<const ZBitmap&>(*ZGetContentImage(item, *ZControlDrawerGuard(*window)));
    ASSERT_EQ(picture.Width(), 48);
    EXPECT_EQ(picture.Row(10)[24], picture.Row(40)[24]);
    EXPECT_NE(picture.Row(0)[24], picture.Row(47)[24]) << "The line runs along the top";
}

TEST_F(EnvelopeEditors, TheArrowsPassByWhatIsNotListed) {
    const EmptyHome home;
    home.Write("zenvelopepresets.xml",
               R"(<p><preset miny="-1"/><preset><Point x="0.5" y="1"/></preset><preset miny="-1"/></p>)");
    ZEnvelopePresets presets(graph);
    for (const int step : {1, 1, -1}) {
        EXPECT_TRUE(presets.StepPreset(*window, step));
        EXPECT_EQ(Points(), "0.5,1");
        EXPECT_EQ(presets.currentPresetIndex.Get(), 1);
    }
    home.Write("zenvelopepresets.xml", R"(<p><preset miny="-1"/></p>)");
    EXPECT_FALSE(presets.StepPreset(*window, 1));
}

TEST_F(EnvelopeEditors, RubbishInAPresetGivesAUsableCurve) {
    Markup preset(R"(<preset><Point x="9" y="nan" c="1e300" cx="-77" Type="what" SmoothX1="-4"/>
        <Point x="-3" y="1e308" Type="Pulses" c="1e9"/><Point x="0.5" y="0.5" Flags="x" Type="Free1" cx="9" c="9"/>
        <Point x="0.5" y="0.1" SmoothX1="1e99"/></preset>)");
    ZEnvelopePresets presets(graph);
    ZContent item;
    presets.CreatePresetItem(preset, item, *window);
    presets.LoadIntoTarget(preset, *window);
    Photograph(*editor);
    for (int i = 0; i <= 100; ++i) EXPECT_LT(std::abs(envelope.GetValue(i / 100.0)), 2) << i;

    const int count = envelope.points.Count();
    hand.DoubleClick(At(0.8, 0.95));
    EXPECT_EQ(envelope.points.Count(), count + 1);
}

TEST_F(EnvelopeEditors, InTheWindowAPresetIsStoredAppliedAndTakenBack) {
    const EmptyHome home;
    ZEnvelopeEditor dialog("shape", "Shape", envelope, &lock);
    WhenDialogOpens([&](ZControl&) {
        hand.Click(GetCaptionButton(dialog, "presetbutton"));
        ZControl& presets = *FindShownWindow();
        hand.Click(GetControl(*GetControl(presets, "replace").parent, "add"));
        hand.Click(GetCaptionButton(dialog, "presetbutton"));
        KeepPicture(*FindShownWindow(), "envelope_presets");
        FindShownWindow()->Close();
        dialog.EndModalOk();
    });
    dialog.ShowModal(window.get());

    LoadTwoPoints(envelope);
    ZEnvelopeEditor again("shape", "Shape", envelope, &lock);
    WhenDialogOpens([&](ZControl&) {
        hand.Click(GetCaptionButton(again, "presetnext"));
        EXPECT_EQ(Points(), "0,0 0.25,0.5 0.75,0.5 1,1");
        hand.Click(GetControl(again, "cancelbutton"));
    });
    EXPECT_EQ(again.ShowModal(window.get()), static_cast<int>(ZModalValue::Cancel));
    EXPECT_EQ(Points(), "0,0.1 1,0.9");
}
