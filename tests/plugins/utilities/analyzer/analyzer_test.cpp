#include "plugins/utilities/analyzer/analyzer.h"

#include "tests/support/effect_fixture.h"

namespace {

using Analyzer = EffectFixture<ZAnalyzerAudioEffectPlugin>;
using Meter = ZLoudnessMeterITU1770;

double FromDecibels(double decibels) {
    return std::pow(10, decibels / 20);
}

}  // namespace

// A full-scale sine of 997 Hz on one channel has -3.01 LKFS, and the usual loudness is -23 LUFS.
TEST(Analyzer, LoudnessOfReferenceTones) {
    const struct {
        int channelCount, firstChannel;
        double decibels, loudness;
    } cases[] = {
        {1, 0, 0, 19.99}, {2, 0, -23, 0}, {2, 0, -33, -10}, {4, 3, 0, 19.99 + 1.49}, {5, 0, -24, 3.64},
    };
    for (const int rate : {8000, 44100, 48000, 192000})
        for (const auto& [channelCount, firstChannel, decibels, loudness] : cases) {
            Analyzer analyzer(channelCount, rate);
            analyzer.Get().analyzer.shown = true;
            Audio input(channelCount, MakeSine(997, 4 * rate, FromDecibels(decibels), rate));
            for (int i = 0; i < firstChannel; ++i) input[i].assign(input[i].size(), 0);
            EXPECT_EQ(analyzer.Process(input, 5000), input);
            EXPECT_EQ(analyzer.allocations, 0u);
            for (const Meter::Measure measure : {Meter::Momentary, Meter::ShortTerm, Meter::Integrated})
                EXPECT_NEAR(analyzer.Get().loudness.GetLoudness(measure), loudness, rate > 8000 ? 0.1 : 0.3)
                    << rate << " Hz, " << channelCount << " channels, measure " << measure;
        }
}

TEST(Analyzer, LoudnessWindows) {
    Analyzer analyzer(1);
    Meter& meter = analyzer.Get().loudness;
    const Samples tone = MakeSine(997, 48000);
    analyzer.Process(tone);
    EXPECT_LT(meter.GetLoudness(Meter::Integrated), -100);  // no editor shows it

    analyzer.Get().analyzer.shown = true;
    analyzer.Process(tone);
    const double loudness = meter.GetLoudness(Meter::Momentary);
    EXPECT_NEAR(meter.GetLoudness(Meter::ShortTerm), loudness - 4.77, 0.02);  // a third of 3 s
    EXPECT_NEAR(meter.GetLoudness(Meter::Integrated), loudness, 0.02);

    analyzer.Send(ZPluginMessage::ProcessSilence, {24000});
    EXPECT_LT(meter.GetLoudness(Meter::Momentary), -100);
    EXPECT_NEAR(meter.GetLoudness(Meter::ShortTerm), loudness - 4.77, 0.02);
    EXPECT_NEAR(meter.GetLoudness(Meter::Integrated), loudness - 1.76, 0.02);

    meter.RestartIntegration();
    analyzer.Process(tone);
    EXPECT_NEAR(meter.GetLoudness(Meter::Integrated), loudness, 0.02);
    analyzer.Send(ZPluginMessage::ProcessSilence, {4 * 48000});
    EXPECT_LT(meter.GetLoudness(Meter::ShortTerm), -100);
}

// A host may automate them on its audio thread.
TEST(Analyzer, ParametersReachTheSpectrum) {
    Analyzer analyzer(1);
    ZSpectralAnalyzer& spectrum = analyzer.Get().analyzer;
    spectrum.shown = true;
    const auto measure = [&] {
        analyzer.Process(MakeSine(1000, 48000));
        analyzer.Process(MakeSine(5000, 14400));
        ZSpectrum result;
        spectrum.GetSpectrum(0, ZBlockProcessor::Average, 0, result);
        const int point = int(1024 * std::log10(1000.0 / 20) / 3);
        return *std::max_element(result.begin() + point - 5, result.begin() + point + 5);
    };
    EXPECT_LT(measure(), 1e-3);  // only the latest tenth of a second counts
    analyzer.Set("average", 2);
    analyzer.Process(MakeNoise(100));
    EXPECT_EQ(analyzer.allocations, 0u);
    analyzer.Send(ZPluginMessage::ProcessUpdate);
    EXPECT_GT(measure(), 0.01);
}

TEST(Analyzer, StateSurvives) {
    Analyzer analyzer;
    analyzer.ChangeAllParameters();
    analyzer.Get().Update();
    analyzer.Get().analyzer.settings.slope = 4.5;
    analyzer.Get().analyzer.settings.superResolution = true;
    analyzer.ExpectStateSurvives();
    analyzer.Load({{"parameteraverage", "0.25"}, {"parametersmooth", "0.1"}, {"AverageLength", "3"}});
    EXPECT_EQ(analyzer.Get().analyzer.settings.averageLength, 0.25);
    EXPECT_EQ(analyzer.Get().analyzer.settings.smoothness, 0.1);
}
