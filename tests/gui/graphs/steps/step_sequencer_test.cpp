#include "gui/graphs/steps/step_sequencer_editor.h"
#include "gui/inputs/values/tracker.h"
#include "tests/gui/graphs/graph_fixture.h"
#include "tests/support/markup.h"

namespace {

struct StepSequencer : GraphTest {
    int count = 4;
    std::array<float, 32> values{};
};

}  // namespace

TEST_F(StepSequencer, TheMousePaintsEveryBarThatItPasses) {
    count = 8;
    auto& bars = editor->CreateGraph<ZBarGraph>(ZStepSequence{count, values});
    bars.range = {-1, 1};
    const ZColor empty = GetPixel(At(0.31, 0.61));
    hand.Drag(At(0.15, 0.25), At(0.55, 0.75));
    hand.Drag(At(0.95, 1), At(1.5, -3));
    hand.Move(At(0.05, 1));
    EXPECT_EQ(values, (std::array<float, 32>{0, -0.5, 0.5, 0.5, 0.5, 0, 0, 1}));
    EXPECT_NE(GetPixel(At(0.31, 0.61)), empty);
}

TEST_F(StepSequencer, APresetHoldsTheCountAndAllValues) {
    values[31] = -0.5;
    ZStepSequencerEditor sequencer("steps", "Steps", {count, values});
    Markup preset(R"(<preset name="Mine"/>)");
    ASSERT_TRUE(sequencer.StorePreset(preset, 1, *window, true));

    count = 9;
    values.fill(1);
    Counter notifications(sequencer.notifyEvent);
    sequencer.LoadPreset(preset, *window);
    DeliverPosted();
    EXPECT_EQ(count, 4);
    EXPECT_EQ(values[0], 0);
    EXPECT_EQ(values[31], -0.5);
    EXPECT_EQ(notifications.Take(), 1);
    EXPECT_EQ(GetControl<ZTracker>(sequencer).GetValue()->FormatValue(), "4");
}

TEST_F(StepSequencer, APresetIsBroughtIntoRange) {
    ZStepSequencerEditor sequencer("steps", "Steps", {count, values});
    sequencer.bars.range = {0.25, 0.5};
    for (const auto& [text, expected] : {std::pair{R"(<preset Item0="7"/>)", 4},
                                         {R"(<preset Item0="7" Count="900"/>)", 32},
                                         {R"(<preset Item0="7" Count="-1"/>)", 1}}) {
        Markup preset(text);
        sequencer.LoadPreset(preset, *window);
        EXPECT_EQ(count, expected);
        EXPECT_EQ(values[0], 0.5);
        EXPECT_EQ(values[1], 0.25);
    }
}
