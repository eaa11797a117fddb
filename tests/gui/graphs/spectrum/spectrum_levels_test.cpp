#include "gui/graphs/spectrum/spectrum_levels.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "gui/graphs/spectrum/post_processor.h"

namespace {

// Each peak is a parabola of decibels round a place that may lie between two points.
ZSpectrum MakePeaks(std::initializer_list<std::pair<double, double>> placesAndDecibels) {
    ZSpectrum spectrum{};
    for (const auto& [place, decibels] : placesAndDecibels)
        for (int i = 0; i < ZSpectrum::PointCount; ++i)
            spectrum[i] += static_cast<float>(std::pow(10, (decibels - (i - place) * (i - place)) / 20));
    return spectrum;
}

}  // namespace

TEST(SpectrumLevels, FindsTheFourLoudestPeaksBetweenThePoints) {
    const ZSpectrum five = MakePeaks({{100, -6}, {200.3, 0}, {300.6, -3}, {400, -12}, {500, -9}});
    const auto peaks = ZSpectrumLevels(five, -60).FindPeaks();
    const double places[] = {200.3, 300.6, 100, 500};
    ASSERT_EQ(peaks.Count(), 4);
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(peaks[i].frequency, ZSpectrum::GetFrequency(places[i]), 0.01);
    EXPECT_NEAR(peaks[2].level, 0.9, 1e-5);

    EXPECT_EQ(ZSpectrumLevels(MakePeaks({{100, 0}, {200, -19}, {300, -21}}), -90).FindPeaks().Count(), 2);
    EXPECT_TRUE(ZSpectrumLevels({}, -60).FindPeaks().IsEmpty());
}

// Computed as in the display, and exact to a thirtieth of a semitone.
TEST(SpectrumLevels, TheLoudestPeakIsAtTheFrequencyOfATone) {
    constexpr int length = 1 << 17;
    std::vector<float> tone(length);
    const float* const channels[] = {tone.data()};
    for (const double rate : {44100.0, 48000.0, 96000.0}) {
        for (const bool superResolution : {false, true}) {
            for (const double frequency : {440.0, 1000.0, 2000.0, 3000.0, 5000.0, 8000.0, 12000.0, 16000.0}) {
                for (int i = 0; i < length; ++i)
                    tone[i] = static_cast<float>(
                        std::sin(2 * std::numbers::pi * std::fmod(frequency * i / rate, 1)));
                ZSpectralAnalyzer analyzer;
                analyzer.shown = true;
                analyzer.settings.superResolution = superResolution;
                analyzer.ApplySettings(rate, true);
                analyzer.Process(channels, length, 1);

                ZSpectrum spectrum;
                analyzer.GetSpectrum(0, ZBlockProcessor::Average, 0, spectrum);
                ZSpectrumPostProcessor postProcessor(analyzer);
                postProcessor.SetSettings({.smoothness = analyzer.settings.smoothness});
                postProcessor.Process(spectrum);
                const auto peaks = ZSpectrumLevels(spectrum, -60).FindPeaks();
                ASSERT_FALSE(peaks.IsEmpty());
                EXPECT_NEAR(peaks[0].frequency / frequency, 1, 0.002)
                    << frequency << " at " << rate << (superResolution ? " with super-resolution" : "");
            }
        }
    }
}

TEST(SpectrumLevels, NoWidthOfThePlotSkipsAPeak) {
    ZSpectrum spectrum{};
    spectrum[517] = 1;
    const ZSpectrumLevels levels(spectrum, -60);
    for (const int width : {97, 300, 700}) {
        const ZGraphMapping columns = {{}, 0, width - 1};
        double highest = 0;
        for (int x = 0; x < width; ++x) highest = std::max(highest, levels.Read(columns.ToValue(x), columns));
        EXPECT_EQ(highest, 1) << width;
    }
    const ZGraphMapping zoomedIn = {{0.5, 0.6}, 0, 299};
    EXPECT_NEAR(levels.Read(517.25 / 1023, zoomedIn), 1 - 0.25 * 200 / 60, 1e-5);
}

TEST(SpectrumPostProcessor, AppliesPrefilterSlopeGainAndSmoothing) {
    ZSpectralAnalyzer analyzer;
    for (auto& point : analyzer.settings.prefilter.points) point.y = 10;
    analyzer.ApplySettings(48000, true);
    ZSpectrumPostProcessor postProcessor(analyzer);
    const auto process = [&](const ZSpectrumPostProcessor::Settings& settings, ZSpectrum spectrum,
                             int point) {
        postProcessor.SetSettings(settings);
        postProcessor.Process(spectrum);
        return 20 * std::log10(spectrum[point]);
    };

    ZSpectrum flat, line{};
    flat.fill(1);
    line[500] = 1;
    EXPECT_NEAR(process({.slope = 3, .gain = 4}, flat, 0), -6, 0.01);
    EXPECT_NEAR(process({.slope = 3, .gain = 4}, flat, 1023), -6 + 29.87, 0.01);
    EXPECT_LT(process({.smoothness = 0.01}, line, 500), -25);
    EXPECT_NEAR(process({.smoothness = 0.01, .maximizedSmoothing = true}, line, 500), -10, 0.01);
}
