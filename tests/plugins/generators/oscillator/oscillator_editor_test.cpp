#include "gui/inputs/piano.h"
#include "gui/inputs/values/tracker.h"
#include "products.h"
#include "tests/gui/graphs/graph_fixture.h"
#include "tests/support/editor_fixture.h"

namespace {

double MeasureLevel(OpenedEditor& editor, double frequency) {
    return std::abs(MeasureTone(editor.Process(Audio(2, Samples(9600)))[0], frequency));
}

using OscillatorEditor = WindowTest;

TEST_F(OscillatorEditor, AClickedKeyIsHeardAndKept) {
    OpenedEditor editor(ZOscillatorProduct);
    auto& piano = editor.Get<ZPiano>();
    EXPECT_EQ(piano.GetScrollOffset(), 200);
    EXPECT_NEAR(MeasureLevel(editor, 523.25), 0.5, 0.01);

    // The A of the sixth octave.
    Inject({piano, 5 * 110 + 86 - 200, 36}, "click 1");
    EXPECT_NEAR(MeasureLevel(editor, 440), 0.5, 0.01);

    OpenedEditor other(ZOscillatorProduct);
    other.LoadState(editor.SaveState());
    EXPECT_NEAR(MeasureLevel(other, 440), 0.5, 0.01);
}

TEST_F(OscillatorEditor, TheSameKeysStayInViewWhenTheStyleGrows) {
    OpenedEditor editor(ZOscillatorProduct);
    WhenDialogOpens([&](ZControl& dialog) {
        GetControl<ZTracker>(dialog, "resizex").SetValueNormalized(1);
        DeliverPosted();
        editor.Tick();
        EXPECT_EQ(editor.Get<ZPiano>().GetScrollOffset(), 400);
        hand.Click(GetControl(dialog, "cancel"));
    });
    editor.frame.OnEditStyle();
    editor.Tick();
    EXPECT_EQ(editor.Get<ZPiano>().GetScrollOffset(), 200);
}

using OscillatorPiano = ControlTest;

TEST_F(OscillatorPiano, FollowsMIDI) {
    OpenedEditor editor(ZOscillatorProduct);
    PaintPending(editor.frame);
    editor.shell.ProcessNote(0, 0, 0, 57, 1, true);
    EXPECT_NEAR(MeasureLevel(editor, 220), 0.5, 0.01);
    editor.Tick();
    EXPECT_TRUE(PaintPending(editor.frame));
    EXPECT_EQ(editor.Get<ZPiano>().GetValue(), 57);
}

}  // namespace
