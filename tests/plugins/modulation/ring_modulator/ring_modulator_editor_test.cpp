#include "gui/inputs/values/tracker.h"
#include "products.h"
#include "tests/support/editor_fixture.h"

using RingModulatorEditor = ControlTest;

TEST_F(RingModulatorEditor, EachOscillatorHasItsShapeSideBySide) {
    OpenedEditor editor(ZRingModulatorProduct);
    ZControl& first = editor.Get("signaleditor0");
    ZControl& second = editor.Get("signaleditor1");
    EXPECT_EQ(first.originY, second.originY);
    EXPECT_EQ(second.caption, "Oscillator 2 shape");

    hand.Wheel(GetControl<ZTracker>(second, "Shape"), 1);
    EXPECT_EQ(editor.TakeAutomated().at(0), "Oscillator 2 shape");
    EXPECT_GT(editor.GetParameter("Oscillator 2 shape"), editor.GetParameter("Oscillator 1 shape"));
}
