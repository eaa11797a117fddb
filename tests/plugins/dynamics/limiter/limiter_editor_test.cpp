#include "products.h"
#include "tests/plugins/dynamics/editor/plot_fixture.h"

using LimiterEditor = ControlTest;

TEST_F(LimiterEditor, ShowsTheCurveThatIsHeard) {
    OpenedEditor editor(ZLimiterProduct);
    auto& plot = editor.Get<ZGraphEditor>("shapeeditor");
    editor.SetParameter("Even harmonics", 0);
    editor.SetParameter("Threshold", 0.5);
    editor.Tick();
    const double shown = SeeCurve(plot, 0.6);
    EXPECT_NEAR(shown, PlayLevel(editor, 0.6f), 0.015);

    editor.SetParameter("Mode", 1);
    editor.Tick();
    const double unchanged = SeeCurve(plot, 0.3);
    EXPECT_NEAR(unchanged, PlayLevel(editor, 0.3f), 0.015);
}

TEST_F(LimiterEditor, TheHostDisablesTheThresholdWithoutAudio) {
    OpenedEditor editor(ZLimiterProduct);
    auto& threshold = editor.Get("Threshold");
    for (const bool isDisabled : {true, false}) {
        editor.SetParameter("Mode", isDisabled);
        editor.Tick();
        EXPECT_EQ(threshold.IsEnabled(), !isDisabled);
    }
}

TEST_F(LimiterEditor, TheMarkerFollowsTheInput) {
    OpenedEditor editor(ZLimiterProduct);
    auto& plot = editor.Get<ZGraphEditor>();
    PlayLevel(editor, 0.1f, 0.4f);
    ASSERT_EQ(SeeLevelLines(plot).size(), 1u);
    EXPECT_NEAR(SeeLevelLines(plot)[0], 0.4, 0.005);
    PlayLevel(editor, 0);
    EXPECT_TRUE(SeeLevelLines(plot).empty());
}
