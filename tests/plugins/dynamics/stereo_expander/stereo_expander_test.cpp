#include "plugins/dynamics/stereo_expander/stereo_expander.h"

#include "tests/support/effect_fixture.h"

namespace {

using StereoExpander = EffectFixture<ZStereoExpanderAudioEffectPlugin>;

}  // namespace

TEST(StereoExpander, MovesTheDifference) {
    const Audio input{MakeNoise(2000), MakeSine(700, 2000)};
    for (const double depth : {-1.0, -0.5, 0.0, 0.3, 1.0}) {
        StereoExpander expander;
        expander.Set("delaydepth", 0.5);
        expander.SetAtOnce("depth", depth);
        const Audio output = expander.Process(input);
        for (int i = 0; i < 2000; ++i) {
            const auto difference = [&](int at) { return at < 0 ? 0 : input[0][at] - input[1][at]; };
            // The difference is added again 2 ms later.
            const double added = depth * difference(i) + 0.5 * difference(i - 96);
            ASSERT_NEAR(output[0][i], input[0][i] + added, 2e-6) << depth << ", sample " << i;
            ASSERT_NEAR(output[1][i], input[1][i] - added, 2e-6) << depth << ", sample " << i;
        }
    }
    StereoExpander mono(1);
    EXPECT_EQ(mono.Process(input[0]), input[0]);
}

TEST(StereoExpander, WidensOnlyTheBand) {
    // What the side signal gains at 100 Hz, 1 kHz and 10 kHz.
    const auto measure = [](int rate, double highPass, double lowPass) {
        StereoExpander expander(2, rate);
        expander.Set("highpassfrequency", std::log10(highPass));
        expander.Set("lowpassfrequency", std::log10(lowPass));
        expander.SetAtOnce("depth", 1);
        std::array<double, 3> gains;
        for (int i = 0; i < 3; ++i) {
            const double frequency = std::pow(10, i + 2);
            const Samples sine = MakeSine(frequency, 24000, 0.5, rate);
            const Audio output = expander.Process(Audio{sine, Samples(sine.size())});
            gains[i] = std::abs(MeasureTone(output[1], frequency, rate)) / 0.5;
        }
        return gains;
    };
    const auto narrow = measure(48000, 800, 1250);
    EXPECT_NEAR(narrow[1], 0.7225, 0.005);
    EXPECT_LT(narrow[0], 0.02);
    EXPECT_LT(narrow[2], 0.02);
    // At the defaults there is no filter.
    for (const double gain : measure(48000, 100, 10000)) EXPECT_NEAR(gain, 1, 1e-4);
    // More than this rate can hold.
    EXPECT_NEAR(measure(8000, 20, 20000)[1], 1, 0.01);
}

// Hosts write values back in the precision of their own numbers.
TEST(StereoExpander, RoundedDefaultsAreStillNoFilter) {
    StereoExpander expander;
    for (const char* key : {"highpassfrequency", "lowpassfrequency"}) {
        const ZPluginParameterInfo& edge = expander.GetParameter(key);
        const double range = edge.maximum - edge.minimum;
        const double position = static_cast<float>((edge.defaultValue - edge.minimum) / range);
        expander.Set(key, edge.minimum + range * position);
        EXPECT_NE(edge.Get(), edge.defaultValue);
    }
    expander.SetAtOnce("depth", 1);
    const Samples noise = MakeNoise(4800);
    const Audio output = expander.Process(Audio{noise, Samples(4800)});
    for (int i = 0; i < 4800; ++i) ASSERT_NEAR(output[1][i], -noise[i], 1e-6) << i;
}

TEST(StereoExpander, AutomationThatPassesTheDefaultsHearsNoHole) {
    StereoExpander expander;
    expander.Set("highpassfrequency", std::log10(101));
    expander.SetAtOnce("depth", 1);
    const Audio tone{MakeSine(100, 4800), Samples(4800)};
    const double before = std::abs(MeasureTone(expander.Process(tone)[1], 100));
    expander.Set("highpassfrequency", std::log10(100));
    EXPECT_NEAR(std::abs(MeasureTone(expander.Process(tone, 4800)[1], 100)), before, 0.01);
}

TEST(StereoExpander, TheBandGoesWithoutABurst) {
    StereoExpander expander;
    expander.Set("highpassfrequency", std::log10(300));
    expander.Set("resonancereal", 1);
    expander.SetAtOnce("depth", 1);
    const Audio tone{MakeSine(100, 19200), Samples(19200)};
    expander.Process(tone);
    expander.Set("highpassfrequency", std::log10(100));
    const Samples sound = expander.Process(tone)[1];
    EXPECT_LT(ZVectorMaxAbs(sound.data(), 19200), 0.51);
    EXPECT_NEAR(std::abs(MeasureTone(sound, 100)), 0.5, 0.001);
}

TEST(StereoExpander, TheBandComesBackWithoutOldSound) {
    StereoExpander expander;
    const auto play = [&](double highPass, double lowPass, const Samples& sound) {
        expander.Set("highpassfrequency", std::log10(highPass));
        expander.Set("lowpassfrequency", std::log10(lowPass));
        return ZVectorMaxAbs(expander.Process(Audio{sound, Samples(9600)})[1].data(), 9600);
    };
    expander.SetAtOnce("resonancereal", 1);
    play(632, 632, MakeSine(100, 9600));
    play(100, 10000, MakeSine(99, 9600));
    EXPECT_LT(play(632, 632, Samples(9600)), 1e-6);
}

TEST(StereoExpander, ResonanceRaisesTheEdgesOfTheBand) {
    for (const auto& [edge, gain] : {std::pair{20.0, 1 / 0.71}, {8000.0, 1 / 0.75}}) {
        StereoExpander expander;
        expander.Set("highpassfrequency", std::log10(20));
        expander.Set("lowpassfrequency", std::log10(8000));
        expander.Set("resonancereal", 0.5);
        expander.SetAtOnce("depth", 1);
        const Audio output = expander.Process(Audio{MakeSine(edge, 48000), Samples(48000)});
        EXPECT_NEAR(std::abs(MeasureTone(output[1], edge)) / 0.5, gain, 1e-3) << edge;
    }
}

// Without a limit, the two filters would raise the tone by 20 and 34 dB.
TEST(StereoExpander, ANarrowBandDoesNotScream) {
    StereoExpander expander;
    expander.Set("highpassfrequency", 3);
    expander.Set("lowpassfrequency", 3);
    expander.Set("resonancereal", 1);
    expander.SetAtOnce("depth", 1);
    const Audio output = expander.Process(Audio{MakeSine(1000, 48000), Samples(48000)});
    EXPECT_NEAR(std::abs(MeasureTone(output[1], 1000)) / 0.5, 20, 0.1);
}

TEST(StereoExpander, TheBandComesInUnheard) {
    StereoExpander expander;
    expander.SetAtOnce("depth", 1);
    const Audio input{Samples(512, 0.5f), Samples(512)};
    const Audio before = expander.Process(input);
    expander.Set("highpassfrequency", 2.01);
    ExpectGlide(before[0], expander.Process(input, 16)[0]);
}

TEST(StereoExpander, AJumpOfTheBandDoesNotBang) {
    const Audio input{MakeNoise(4800), Samples(4800)};
    for (const char* key : {"lowpassfrequency", "highpassfrequency"}) {
        StereoExpander expander;
        expander.Set("highpassfrequency", std::log10(20));
        expander.Set(key, std::log10(20000));
        expander.SetAtOnce("depth", 1);
        expander.Process(input);
        expander.Set(key, std::log10(20));
        EXPECT_LT(ZVectorMaxAbs(expander.Process(input)[1].data(), 4800), 1) << key;
    }
}

TEST(StereoExpander, StateSurvives) {
    StereoExpander expander;
    expander.ChangeAllParameters();
    expander.ExpectStateSurvives();
    expander.Load({{"parameterresonance", "0.3"}});
    EXPECT_EQ(expander.GetParameter("resonancereal").Get(), 0.7);
}
