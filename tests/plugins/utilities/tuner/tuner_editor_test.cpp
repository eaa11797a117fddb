#include "gui/graphs/meters/tuning_display.h"
#include "products.h"
#include "tests/gui/graphs/graph_fixture.h"
#include "tests/support/editor_fixture.h"

using TunerEditor = ControlTest;

TEST_F(TunerEditor, ShowsWhatItHasHeard) {
    OpenedEditor editor(ZTunerProduct);
    const auto& display = editor.Get<ZTuningDisplay>("Log");
    EXPECT_EQ(display.GetMarkup(), "");
    for (const double frequency : {261.63, 445.0}) {
        editor.Process(Audio(2, MakeSine(frequency, 24000)));
        editor.Tick();
    }
    const std::string markup = display.GetMarkup().ToStdString();
    for (const char* part : {"<l4>A</l4>", "value=20 ", "+20 cents", "445.0 Hz", "... C A"})
        EXPECT_NE(markup.find(part), std::string::npos) << part << " in " << markup;

    EXPECT_TRUE(PaintPending(editor.frame));
    editor.Tick();
    EXPECT_FALSE(PaintPending(editor.frame));
}
