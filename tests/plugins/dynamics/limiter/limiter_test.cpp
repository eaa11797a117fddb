#include "plugins/dynamics/limiter/limiter.h"

#include "tests/support/effect_fixture.h"

namespace {

using Limiter = EffectFixture<ZLimiterAudioEffectPlugin>;

Samples Play(Limiter& limiter, const Samples& levels) {
    limiter.Get().UpdateIfNeeded();
    limiter.Get().SynchronizeParameterValues();
    return limiter.Process(levels);
}

}  // namespace

TEST(Limiter, BendsAboveTheThreshold) {
    // "Soft 1" at a threshold of 0.64: linear below, a quarter of a sine above.
    const auto curve = [](double x) {
        const double rest = 0.36, slope = std::numbers::pi / 2 / rest;
        const double level = std::abs(x);
        const double bent = level < 0.64 ? level : 0.64 + std::sin((level - 0.64) * slope) / slope;
        return std::copysign(level < 1 ? bent / (0.64 + 1 / slope) : 1, x);
    };
    struct Case {
        double gain, evenHarmonics, depth;
    };
    for (const Case& test : {Case{0, 0, 1}, {6, 0, 1}, {0, 0.5, 1}, {-3, 5, 1}, {6, 2, 0.4}, {6, 0, 0}}) {
        Limiter limiter;
        limiter.Set("gain", test.gain);
        limiter.Set("evenharmonics", test.evenHarmonics);
        limiter.Set("depth", test.depth);
        limiter.Set("OutputGain", -6);
        const Samples levels = {-2, -1, -0.8f, -0.5f, 0, 0.5f, 0.7f, 0.95f, 1, 3};
        const Samples output = Play(limiter, levels);
        for (size_t i = 0; i < levels.size(); ++i) {
            const double x = levels[i] * std::pow(10, test.gain / 20);
            const double bend = curve(x) - x;
            const double even = std::min(test.evenHarmonics * std::min(bend * bend, 1.0), 1.0);
            const double mixed = x + test.depth * (bend + even);
            EXPECT_NEAR(output[i], std::clamp(mixed, -1.0, 1.0) * std::pow(10, -0.3), 1e-6)
                << "gain " << test.gain << ", even harmonics " << test.evenHarmonics << ", level "
                << levels[i];
        }
    }
}

TEST(Limiter, KeepsTheMusicHoweverLoud) {
    for (const double gain : {0, 6, 12, 24}) {
        Limiter limiter;
        limiter.Set("gain", gain);
        const double tone = std::abs(MeasureTone(Play(limiter, MakeSine(1000, 4800, 1)), 1000));
        EXPECT_NEAR(20 * std::log10(tone), 0, 1) << gain;
    }
}

TEST(Limiter, DisabledLeavesTheHarmonics) {
    Limiter limiter;
    limiter.Set("gain", 12);
    limiter.Set("mode", 7);
    const Samples loud = MakeSine(1000, 4800, 1);
    EXPECT_EQ(Play(limiter, loud), loud);
    // The level at the input of the curve, for the editor.
    EXPECT_NEAR(limiter.Get().inputLevel, std::pow(10, 0.6), 0.01);
    for (const char* key : {"threshold", "evenharmonics"})
        EXPECT_FALSE(limiter.GetParameter(key).Has(ZPluginParameterInfo::Enabled));

    // In a sine at full scale, each harmonic has exactly its own amount.
    limiter.Set("Harmonics", 1);
    limiter.Set("HGain", 0);
    const double amounts[] = {0.5, -0.25, 0.125, 1};
    for (int i = 0; i < 4; ++i) limiter.Set("H" + ZString::FromInteger(i + 2), amounts[i]);
    const Samples output = Play(limiter, loud);
    EXPECT_NEAR(std::abs(MeasureTone(output, 1000)), 1, 1e-4);
    for (int i = 0; i < 4; ++i)
        EXPECT_NEAR(std::abs(MeasureTone(output, 1000 * (i + 2))), std::abs(amounts[i]), 1e-4) << i;
    EXPECT_NEAR(std::abs(MeasureTone(output, 6000)), 0, 1e-4);
    // Louder sound gets the same harmonics.
    limiter.Set("HGain", 12);
    EXPECT_NEAR(Play(limiter, Samples(1000, 1)).back(), std::pow(10, 0.6) + output[4332] - 1, 1e-4);

    limiter.Set("mode", 0);
    limiter.Get().UpdateIfNeeded();
    EXPECT_TRUE(limiter.GetParameter("threshold").Has(ZPluginParameterInfo::Enabled));
}

TEST(Limiter, HarmonicsGlideIntoTheSound) {
    Limiter limiter;
    limiter.Set("mode", 7);
    limiter.Set("H3", 1);
    const Samples steady(4800, 0.5f);
    Samples before = Play(limiter, steady);
    for (const auto& [key, value] : {std::pair{"Harmonics", 1}, {"H2", -1}, {"HGain", 6}, {"Harmonics", 0}}) {
        SCOPED_TRACE(key);
        limiter.Set(key, value);
        const Samples output = limiter.Process(steady);
        ExpectGlide(std::exchange(before, output), output);
    }
}

// Random settings must not suddenly be 24 dB louder.
TEST(Limiter, RandomLeavesTheGainsAlone) {
    Limiter limiter;
    const double all = 1;
    limiter.Send(ZPluginMessage::Randomize, {intptr_t(&all)});
    for (const char* key : {"gain", "OutputGain", "HGain"}) EXPECT_EQ(limiter.GetParameter(key).Get(), 0);
    EXPECT_NE(limiter.GetParameter("threshold").Get(), 0.8);
}

TEST(Limiter, TheInputLevelForgetsAnEndlessSample) {
    Limiter limiter;
    limiter.Process(Samples{INFINITY});
    limiter.Process(Samples(4800, 0.5f));
    EXPECT_NEAR(limiter.Get().inputLevel, 0.5, 1e-4);
}

TEST(Limiter, TheInputLevelIsSteadyInShortBlocks) {
    Limiter limiter;
    const Samples low = MakeSine(50, 4800);
    for (size_t start = 0; start < low.size(); start += 64) {
        Play(limiter, Samples(&low[start], &low[start] + 64));
        if (start >= 480) EXPECT_NEAR(limiter.Get().inputLevel, 0.5, 0.05) << start;
    }
}

TEST(Limiter, DoublesTheGainOfFormerVersions) {
    Limiter limiter;
    for (const auto& [stored, expected] : {std::pair{"-3", -6}, {"20", 24}}) {
        limiter.Load({{"parametergain", stored}});
        EXPECT_EQ(limiter.GetParameter("gain").Get(), expected);
    }
    limiter.Load({{"parametergain", "-3"}, {"halfgain", "0"}});
    EXPECT_EQ(limiter.GetParameter("gain").Get(), -3);
}
