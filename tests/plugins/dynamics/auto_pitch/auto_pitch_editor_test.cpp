#include "gui/controls/values/selector.h"
#include "gui/graphs/meters/tuning_display.h"
#include "gui/inputs/piano.h"
#include "products.h"
#include "tests/gui/graphs/graph_fixture.h"
#include "tests/support/editor_fixture.h"

namespace {

using AutoPitchEditor = ControlTest;

std::string GetMarks(OpenedEditor& editor) {
    std::string marks;
    for (const bool isMarked : editor.Get<ZPiano>().marks) marks += isMarked ? '1' : '0';
    return marks;
}

TEST_F(AutoPitchEditor, TheHostHearsOfEveryNoteThatChanges) {
    OpenedEditor editor(ZAutoPitchProduct);
    auto& types = editor.Get<ZSelector>("ScaleType");
    hand.Click({types, types.width * 3 / 8, 10});
    EXPECT_EQ(GetMarks(editor), "111111111111");
    hand.Click(editor.Get<ZButton>("D"));
    EXPECT_EQ(GetMarks(editor), "011010110101");
    EXPECT_EQ(editor.TakeAutomated(), (Names{"C", "D#", "F", "G#", "A#"}));

    hand.Click({editor.Get<ZPiano>(), 4, 36});
    EXPECT_EQ(editor.TakeAutomated(), Names{"C"});

    PaintPending(editor.frame);
    editor.SetParameter("F", 1);
    editor.Tick();
    EXPECT_TRUE(PaintPending(editor.frame));
    EXPECT_EQ(GetMarks(editor), "111011110101");

    hand.Click(GetCaptionButton(editor.Get("Scale"), "Reset"));
    EXPECT_EQ(editor.TakeAutomated(), (Names{"D#", "G#", "A#"}));
}

TEST_F(AutoPitchEditor, AScaleIsHeardShownAndKept) {
    OpenedEditor editor(ZAutoPitchProduct), other(ZAutoPitchProduct);
    editor.SetParameter("Depth (Auto-tune)", 1);
    editor.SetParameter("Speed (Auto-tune)", 1);
    editor.Get<ZSelector>("ScaleType").SetSelected(1);
    hand.Click(editor.Get<ZButton>("C"));
    other.LoadState(editor.SaveState());
    EXPECT_EQ(other.Get<ZSelector>("ScaleType").GetSelected(), 1);

    // A# is not in C major.
    for (OpenedEditor* singer : {&editor, &other}) {
        const Samples output = singer->Process(Audio(2, MakeSine(470, 48000)))[0];
        EXPECT_GT(std::abs(MeasureTone(output, 493.88)), 0.35);
    }
    editor.Tick();
    const std::string markup = editor.Get<ZTuningDisplay>("Log").GetMarkup().ToStdString();
    EXPECT_NE(markup.find("<l3>B</l3>"), std::string::npos) << markup;
    EXPECT_LT(markup.find("value=-50 "), markup.find("value=0 ")) << markup;
    EXPECT_NE(markup.find("value=0 "), std::string::npos) << markup;
}

}  // namespace
