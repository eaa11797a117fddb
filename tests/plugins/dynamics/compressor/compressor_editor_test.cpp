#include "gui/graphs/meters/bar_meter.h"
#include "gui/inputs/values/tracker.h"
#include "products.h"
#include "tests/plugins/dynamics/editor/plot_fixture.h"

namespace {

using CompressorEditor = ControlTest;

constexpr const char* CustomShape = "Enable custom compressor shape";

TEST_F(CompressorEditor, TheCurveFollowsTheHostWithoutAudio) {
    OpenedEditor editor(ZCompressorProduct);
    auto& plot = editor.Get<ZGraphEditor>("shapeeditor");
    EXPECT_NEAR(SeeCurve(plot, 0.3), 0.3, 0.015);
    EXPECT_NEAR(SeeCurve(plot, 0.99), std::sqrt(0.54), 0.015);
    EXPECT_EQ(plot.FormatX(0.5), "-12.0 dB");

    editor.SetParameter("Ratio", 1);
    editor.Tick();
    EXPECT_NEAR(SeeCurve(plot, 0.99), 0.52, 0.015);
}

TEST_F(CompressorEditor, MetersAndLinesFollowTheSound) {
    OpenedEditor editor(ZCompressorProduct);
    auto& plot = editor.Get<ZGraphEditor>();
    const auto& reduction = *editor.Get<ZBarMeter>("gainreduction").ranges[0];
    const auto& output = editor.Get<ZBarMeter>("output").ranges;

    PlayLevel(editor, 0.64f);
    const double level = PlayLevel(editor, 0.64f);
    EXPECT_NEAR(output[0]->to.Get(), std::sqrt(level), 0.002);
    EXPECT_NEAR(reduction.from.Get(), std::sqrt(level / 0.64), 0.002);
    ASSERT_EQ(SeeLevelLines(plot).size(), 1u);
    EXPECT_NEAR(SeeLevelLines(plot)[0], 0.8, 0.005);

    editor.SetParameter("Link channels", 0);
    PlayLevel(editor, 0.04f, 0.09f);
    const std::vector<double> lines = SeeLevelLines(plot);
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_NEAR(lines[0], 0.2, 0.005);
    EXPECT_NEAR(lines[1], 0.3, 0.005);
    EXPECT_GT(reduction.from.Get(), reduction.to.Get());
    EXPECT_NEAR(output[0]->to.Get(), 0.3, 0.005);
    EXPECT_GT(output[1]->to.Get(), 0.6);
}

TEST_F(CompressorEditor, TheShapeIsDrawnOnlyWhileItIsOn) {
    OpenedEditor editor(ZCompressorProduct);
    auto& plot = editor.Get<ZGraphEditor>();
    const auto dragCorner = [&] { hand.Drag(InGraph(plot, 0.5, 0.5), InGraph(plot, 0.5, 0.25)); };
    dragCorner();
    editor.SetParameter(CustomShape, 1);
    EXPECT_NEAR(PlayLevel(editor, 1), 0.54, 0.005);
    EXPECT_NEAR(PlayLevel(editor, 0.25), 0.25, 0.005);

    dragCorner();
    EXPECT_NEAR(PlayLevel(editor, 0.25), 0.0625, 0.005);
    OpenedEditor other(ZCompressorProduct);
    other.LoadState(editor.SaveState());
    EXPECT_NEAR(SeeCurve(other.Get<ZGraphEditor>(), 0.4), 0.2, 0.015);
    EXPECT_NEAR(PlayLevel(other, 0.25), 0.0625, 0.005);

    // While the editor is closed, a drawing that is switched off is kept.
    editor.Close();
    for (const double position : {0, 1}) {
        editor.SetParameter(CustomShape, position);
        EXPECT_NEAR(PlayLevel(editor, 0.25), position ? 0.0625 : 0.25, 0.005);
    }
}

TEST_F(CompressorEditor, TheSideChainIsFilteredPlayedAndKept) {
    OpenedEditor editor(ZCompressorProduct);
    ZControl& panel = editor.Get("sidechain");
    EXPECT_TRUE(panel.collapsed);
    hand.Click(GetControl(panel, "Collapse"));
    EXPECT_GE(editor.Get<ZGraphEditor>().GetGraphArea().Height(), 160);
    EXPECT_LE(editor.frame.height, 768);

    editor.Get<ZTracker>("highpass").SetValueNormalized(0.5);
    EXPECT_NEAR(PlayLevel(editor, 1), 0.54, 0.005);
    hand.Click(GetCaptionButton(panel, "enabled"));
    EXPECT_NEAR(PlayLevel(editor, 1), 1, 0.005);
    hand.Click(GetCaptionButton(panel, "SideChainPlay"));
    EXPECT_NEAR(PlayLevel(editor, 1), 0, 0.005);

    OpenedEditor other(ZCompressorProduct);
    other.LoadState(editor.SaveState());
    EXPECT_FALSE(other.Get("sidechain").collapsed);
    EXPECT_TRUE(GetCaptionButton(other.Get("sidechain"), "SideChainPlay").IsSwitched());
    EXPECT_EQ(other.Get<ZTracker>("highpass").GetContent().GetText(), "632 Hz");
}

}  // namespace
