#include "gui/graphs/spectrum/spectrum_display.h"

#include <numbers>

#include "core/streams/memory_stream.h"
#include "core/xml/xml_item.h"
#include "gui/controls/widgets/check_box.h"
#include "gui/graphs/spectrum/analyzer_settings_window.h"
#include "gui/graphs/spectrum/spectrum_toolbar.h"
#include "gui/inputs/tab_set.h"
#include "gui/inputs/values/switcher.h"
#include "gui/inputs/values/tracker.h"
#include "gui/window/clipboard.h"
#include "tests/gui/graphs/graph_fixture.h"
#include "tests/support/allocations.h"
#include "values/format.h"

namespace {

using Settings = ZSpectralAnalyzerSettings;

// An analyzer with its display, which shows a plain filled curve.
struct Scene {
    static constexpr int Hop = 1024;  // samples from one analysis to the next

    Scene() {
        analyzer.settings.slope = 0;
        analyzer.settings.processors[0] = {.fill = true, .color = {255, 255, 255}};
        analyzer.ApplySettings(48000, true);
        ZSpectrumToolbar(display).AddAnalyzerButtons({.fullSettings = true, .sideChain = true, .pre = true});
        display.OnSettingsReplaced();
        display.SetOpen(true);
        display.minimalClientWidth = 600;
        window.SetClientControl(&display);
        window.ShowWindow();
    }

    static std::vector<float> MakeTone(double frequency, int hops, double amplitude = 0.5) {
        std::vector<float> tone(hops * Hop);
        for (size_t i = 0; i < tone.size(); ++i)
            tone[i] = static_cast<float>(amplitude * std::sin(2 * std::numbers::pi * frequency * i / 48000));
        return tone;
    }

    void Play(double frequency, int hops, double amplitude = 0.5) {
        const std::vector<float> tone = MakeTone(frequency, hops, amplitude);
        const float* channels[] = {tone.data()};
        const size_t before = AllocationCount();
        analyzer.Process(channels, hops * Hop, 1);
        EXPECT_EQ(AllocationCount() - before, 0u);
        display.UpdateCurves();
    }

    // The pixel at a frequency, `down` pixels below the top of the plot.
    ZColor GetPixel(double frequency, int down) {
        const int x = display.GetTransform({display.xAxis.range}).x.ToRounded(std::log10(frequency));
        return Photograph(window).Row(display.originY + display.GetGraphArea().top +
                                      down)[display.originX + x];
    }
    bool IsLit(double frequency, int down) { return GetPixel(frequency, down).green > 100; }
    ZButton& GetButton(const char* id) { return GetControl<ZButton>(display, id); }

    ZSpectralAnalyzer analyzer;
    ZWindow window{nullptr, "spectrum", "Spectrum"};
    ZSpectrumDisplay display{&window, analyzer, ZSpectrumDisplay::LevelAxis::Left};
};

using SpectrumDisplay = ControlTest;
using SpectrumClipboard = WindowTest;

}  // namespace

TEST_F(SpectrumDisplay, NormalizingLiftsOnlyTheLoudestCurveToTheTop) {
    Scene scene;
    scene.Play(3000, 16, 0.2);
    EXPECT_TRUE(scene.IsLit(3000, 3));
    EXPECT_FALSE(scene.IsLit(1000, 150));

    scene.analyzer.settings.comparisonSpectrum.fill(1);
    scene.analyzer.settings.comparisonEnable = true;
    scene.display.OnSettingsReplaced();
    EXPECT_FALSE(scene.IsLit(3000, 60));
    EXPECT_TRUE(scene.IsLit(3000, 150));
}

TEST_F(SpectrumDisplay, TheRightChannelHasADarkerCurveOfItsOwn) {
    Scene scene;
    scene.analyzer.settings.channelMode = ZSpectralAnalyzerChannelMode::LeftAndRight;
    scene.display.OnSettingsEdited(ZSpectrumDisplay::Reach::Channels);
    const auto left = Scene::MakeTone(750, 16), right = Scene::MakeTone(3000, 16);
    const float* channels[] = {left.data(), right.data()};
    scene.analyzer.Process(channels, 16 * Scene::Hop, 2);
    scene.display.UpdateCurves();
    EXPECT_GT(scene.GetPixel(750, 150).green, scene.GetPixel(3000, 150).green + 10);
    EXPECT_GT(scene.GetPixel(3000, 150).green, scene.GetPixel(1500, 150).green + 30);
    KeepPicture(scene.window, "two_channels");
}

TEST_F(SpectrumDisplay, MarksLieOverAllCurvesAndMakeWayForEachOther) {
    constexpr ZColor red(255, 0, 0), blue(0, 0, 255);
    Scene scene;
    auto& settings = scene.analyzer.settings;
    settings.processors[ZBlockProcessor::Average] = {.fill = true, .peaks = true, .color = red};
    settings.processors[ZBlockProcessor::Maximum] = {.peaks = true, .showColorValues = true, .color = blue};
    settings.processorEnabled[ZBlockProcessor::Maximum] = true;
    settings.sonogramColors.colors.fill(ZColor(0, 255, 0));
    scene.display.OnSettingsEdited(ZSpectrumDisplay::Reach::Channels);
    scene.Play(1000, 32);
    const ZBitmap picture = Photograph(scene.window);
    KeepPicture(picture, "two_marked_curves");
    const auto count = [&](ZColor color) { return std::ranges::count(picture.Colors(), color); };
    EXPECT_LT(scene.GetPixel(1000, scene.display.GetGraphArea().Height() - 3).red, 9) << "green alone";
    EXPECT_GT(count(red), 500);
    EXPECT_GT(count(blue), 500);
}

TEST_F(SpectrumDisplay, RepaintsOnlyWhileTheCurveMoves) {
    Scene scene;
    PaintPending(scene.window);
    scene.Play(3000, 8);
    EXPECT_TRUE(PaintPending(scene.window));
    hand.Click(scene.GetButton("Pause"));
    PaintPending(scene.window);
    scene.Play(500, 8);
    EXPECT_FALSE(PaintPending(scene.window));
}

TEST_F(SpectrumDisplay, TheHintTellsFrequencyNoteAndLevel) {
    Scene scene;
    EXPECT_EQ(scene.display.FormatPoint({std::log10(440), -6}), "440 Hz\n" + ZFormatNote(440) + "\n-6.00 dB");
}

TEST_F(SpectrumDisplay, TheSonogramFillsFromTheTopAndThenScrolls) {
    Scene scene;
    hand.Click(scene.GetButton("Analyzer"));
    hand.Click(scene.GetButton("Sonogram"));
    scene.analyzer.settings.sonogramColors.colors = {
        ZColor(0, 0, 0), {0, 0, 0}, {0, 255, 0}, {0, 255, 0}, {0, 255, 0}};
    scene.display.OnSettingsReplaced();
    const int height = scene.display.GetGraphArea().Height();
    Photograph(scene.window);

    scene.Play(3000, 60);
    EXPECT_TRUE(scene.IsLit(3000, 40));
    EXPECT_FALSE(scene.IsLit(750, 40));
    EXPECT_FALSE(scene.IsLit(3000, 70));

    scene.Play(750, height - 30);
    EXPECT_TRUE(scene.IsLit(3000, 20));
    EXPECT_FALSE(scene.IsLit(3000, 45));
    EXPECT_TRUE(scene.IsLit(750, height - 2));

    scene.window.SetSize({scene.window.width + 300, scene.window.height});
    EXPECT_TRUE(scene.IsLit(3000, 20)) << "old rows take the new width";
    scene.window.SetSize({scene.window.width, scene.window.height + 10});
    EXPECT_FALSE(scene.IsLit(750, 100)) << "a new height starts empty";

    scene.Play(750, 300);  // more rows than can be pending
    hand.Click(scene.GetButton("Sonogram"));
    EXPECT_FALSE(scene.analyzer.HasListeners());
}

TEST_F(SpectrumDisplay, TheSettingsWindowWritesOnlyWhatIsEdited) {
    Scene scene;
    Settings& settings = scene.analyzer.settings;
    WhenDialogOpens([&](ZControl& dialog) {
        settings.smoothness = 0.15;  // as a host's parameter does it
        hand.Wheel(GetControl<ZTracker>(dialog, "Slope"), 1);
        GetControl<ZSwitcher>(dialog, "FFTSize").StepValue(1);
        DeliverPosted();
        ZControl& maximum = GetControl(dialog, "Maximum");
        EXPECT_FALSE(GetControl(maximum, "FillInterior").IsEnabled());
        hand.Click(GetCaptionButton(maximum, "Enable"));
        hand.Click(GetControl(maximum, "FillInterior"));
        hand.Click(GetControl(dialog, "freeze"));
        KeepPicture(dialog, "analyzer_settings");
        dialog.EndModalOk();
    });
    hand.Click(scene.GetButton("Settings"));
    EXPECT_GT(settings.slope, 0);
    EXPECT_EQ(settings.smoothness, 0.15);
    EXPECT_EQ(settings.fftSize, ZSpectralAnalyzerFFTSize::Size8192);
    EXPECT_TRUE(settings.processorEnabled[2] && settings.processors[2].fill);
    EXPECT_TRUE(scene.GetButton("Pause").IsSwitched());

    Scene other;
    other.display.copyButtonsInSettings = false;
    ZAnalyzerSettingsWindow window(other.display, false);
    window.ShowWindow();
    KeepPicture(window, "analyzer_settings_short");
    EXPECT_FALSE(FindControl(window, "comparecopy"));
    EXPECT_EQ(other.display.settings.slope, 0) << "the window's file holds no settings";
    for (const char* id : {"enabled", "Averaging", "Smoothness"}) EXPECT_FALSE(FindControl(window, id)) << id;
}

TEST_F(SpectrumDisplay, APrefilterPresetBringsItsCurveBack) {
    Scene scene;
    ZAnalyzerSettingsWindow window(scene.display, true);
    window.ShowWindow();
    GetControl<ZTabSet>(window).SetSelected(1, true);
    ZXMLItem flat("preset");
    ASSERT_TRUE(window.StorePreset(flat, 0, window, true));
    const auto getGain = [&] {
        DeliverPosted();
        ZSpectrum spectrum;
        spectrum.fill(1);
        scene.analyzer.ApplyPrefilter(spectrum);
        return spectrum[512];
    };

    hand.DoubleClick(InGraph(GetControl<ZGraphEditor>(window, "Prefiltering"), 0.5, 70.0 / 110));
    EXPECT_NEAR(getGain(), 10, 1);
    KeepPicture(window, "analyzer_prefilter");
    window.LoadPreset(flat, window);
    EXPECT_EQ(getGain(), 1);
}

TEST_F(SpectrumClipboard, ACopiedCurveBecomesTheComparisonOfAnother) {
    Scene source, target;
    const Settings& pasted = target.analyzer.settings;
    source.Play(3000, 8);
    source.display.CopySpectrum(ZBlockProcessor::Maximum);
    hand.Click(target.GetButton("Paste"));
    EXPECT_FALSE(pasted.comparisonEnable) << "a kind that is off is not copied";

    hand.Click(source.GetButton("Copy"));
    hand.Click(target.GetButton("Paste"));
    ZSpectrum expected;
    source.analyzer.GetSpectrum(0, ZBlockProcessor::Average, 0, expected);
    EXPECT_TRUE(pasted.comparisonEnable && pasted.comparisonSpectrum == expected);

    const auto paste = [&](const std::string& markup) {
        ZMemoryStream text(markup.data(), static_cast<int>(markup.size()));
        ZClipboard::SetDataFromStream(ZClipboard::RegisterFormat("ZAnalyzerResults"), text);
        target.display.PasteComparison();
    };
    paste("<ZAnalyzerSpectrum>0000");
    EXPECT_TRUE(pasted.comparisonSpectrum == expected) << "broken markup changes nothing";
    paste("<ZAnalyzerSpectrum>0000803F</ZAnalyzerSpectrum>");
    EXPECT_TRUE(pasted.comparisonEnable && pasted.comparisonSpectrum == ZSpectrum{});
}
