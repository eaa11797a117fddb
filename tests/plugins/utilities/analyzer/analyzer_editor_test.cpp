#include "gui/graphs/meters/peak_meter.h"
#include "gui/lists/menu/menu.h"
#include "plugins/utilities/analyzer/analyzer.h"
#include "products.h"
#include "tests/support/editor_fixture.h"

using AnalyzerEditor = ControlTest;

TEST_F(AnalyzerEditor, TheMetersReadAKnownTone) {
    OpenedEditor editor(ZAnalyzerProduct);
    auto& meters = editor.Get<ZPeakMeter>("Meters");
    ZList<ZButton*> values;
    for (ZControl* child : meters.children)
        if (dynamic_cast<ZPeakMeter::Item*>(child)) values.Add(&GetControl<ZButton>(*child, "Content"));
    const auto play = [&](double decibels, int seconds) {
        const Samples tone = MakeSine(997, seconds * 48000, std::pow(10, decibels / 20));
        editor.Process({tone, tone});
        editor.Tick();
        meters.OnTimer();
    };
    const auto read = [&](int meter) { return values[meter]->GetContent().GetText().ToDouble(); };

    play(-13, 4);
    KeepPicture(editor.frame, "analyzer");
    EXPECT_NEAR(read(0), -13, 0.02);
    EXPECT_NEAR(read(1), 10, 0.11);
    play(-33, 4);
    EXPECT_NEAR(read(1), -10, 0.11);

    WhenDialogOpens([](ZControl& dialog) {
        KeepPicture(dialog, "loudness_menu");
        auto& menu = dynamic_cast<ZMenu&>(dialog);
        menu.SetSelectedIndex(2);
        menu.ChooseCurrent();
    });
    hand.Click(*values[1], Hand::Right);
    meters.OnTimer();
    EXPECT_NEAR(read(1), 7, 0.11) << "integrated";
    hand.Click(*values[1]);
    EXPECT_EQ(values[1]->GetContent().GetText(), "silence");
}

TEST_F(AnalyzerEditor, MeasuresOnlyWhileItIsOpen) {
    OpenedEditor editor(ZAnalyzerProduct);
    const auto& effect = editor.GetEffect<ZAnalyzerAudioEffectPlugin>();
    const Samples tone = MakeSine(997, 4800);
    editor.Close();
    editor.Process({tone, tone});
    EXPECT_EQ(effect.peaks.GetMaximum(), 0);
    editor.Open();
    editor.Process({tone, tone});
    EXPECT_NEAR(effect.peaks.GetMaximum(), 0.5, 0.01);
}

// Data races show under the thread sanitizer.
TEST_F(AnalyzerEditor, DrawsWhileTheHostAutomatesAndLoads) {
    OpenedEditor editor(ZAnalyzerProduct);
    hand.Click(editor.Get("Sonogram"));
    const std::string state = editor.SaveState();
    {
        const auto audio = editor.RunAudio([&, step = 0]() mutable {
            editor.SetParameter(editor.shell.GetParameterID(step % 2), step % 10 / 50.0);
            ++step;
        });
        for (int round = 0; round < 10; ++round) {
            hand.Click(editor.Get("Sonogram"));
            editor.LoadState(round % 2 ? state : editor.SaveState());
            editor.Tick();
            Photograph(editor.frame);
        }
    }
    EXPECT_TRUE(editor.Get<ZButton>("Sonogram").IsSwitched());
}
