#include "gui/lists/list_box/list_box_base.h"
#include "presets/preset_window.h"
#include "tests/editor/panel_effect.h"
#include "tests/support/editor_fixture.h"

namespace {

double MeasureGain(OpenedEditor& editor) {
    const Samples tone = MakeSine(1000, 9600, 0.01);
    return 20 * std::log10(std::abs(MeasureTone(editor.Process({tone, tone})[0], 1000)) / 0.01);
}

TEST_F(WindowTest, APresetOfOneInstanceIsHeardInAnother) {
    const EmptyHome home;
    const auto openPresets = [](OpenedEditor& editor) -> ZControl& {
        Inject(GetCaptionButton(editor.frame, "presetbutton"), "click 1");
        return GetControl<ZListBoxBase>(*FindShownWindow<ZPresetWindow>());
    };
    OpenedEditor first(PanelProduct);
    for (const double position : {0.25, 0.75}) {
        first.SetParameter("Gain", position);
        const auto audio = first.RunAudio();
        WhenDialogOpens([](ZControl&) { Inject("key x Return"); });
        Inject(GetControl(openPresets(first), "add"), "click 1");
    }
    first.Close();

    OpenedEditor second(PanelProduct);
    {
        const auto audio = second.RunAudio();
        openPresets(second);
        Inject("key Down Return Escape");
    }
    EXPECT_NEAR(MeasureGain(second), 12, 0.01);
    EXPECT_TRUE(second.toldReplacement);
    // The preset itself holds the index that was current when it was stored.
    EXPECT_EQ(second.shell.currentPresetIndex, 1);

    Inject(GetCaptionButton(second.frame, "presetnext"), "click 1");
    EXPECT_NEAR(MeasureGain(second), -12, 0.01);
}

}  // namespace
