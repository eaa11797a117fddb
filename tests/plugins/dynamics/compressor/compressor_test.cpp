#include "plugins/dynamics/compressor/compressor.h"

#include "tests/support/effect_fixture.h"

namespace {

using Compressor = EffectFixture<ZCompressorAudioEffectPlugin>;

// The output for a constant input, once it has settled.
double Settle(Compressor& compressor, double level) {
    return compressor.Process(Samples(48000, float(level))).back();
}

}  // namespace

TEST(Compressor, StaticCurve) {
    // The threshold is 0.25, and full scale comes out as 0.54003.
    struct Case {
        const char* name;
        std::initializer_list<std::pair<const char*, double>> settings;
        std::initializer_list<std::pair<double, double>> levels;
    };
    const Case cases[] = {
        {"hard", {}, {{0.1, 0.1}, {0.25, 0.25}, {0.5, 0.34668}, {1, 0.54003}, {2, 0.92674}}},
        {"gains", {{"gain", 6}, {"outputgain", -6}}, {{0.1, 0.1}, {0.5, 0.2702}}},
        {"maximized", {{"maximize", 1}}, {{0.1, 0.18517}, {0.25, 0.46294}, {1, 1}}},
        {"full scale", {{"threshold", 1}, {"kneemode", 2}}, {{0.5, 0.5}, {1, 1}}},
        {"linear knee",
         {{"kneemode", 1}, {"kneesize", 1}},
         {{0.05, 0.05}, {0.25, 0.18833}, {0.4, 0.28601}, {1, 0.54003}}},
        {"soft knee",
         {{"kneemode", 2}, {"kneesize", 1}},
         {{0.05, 0.05}, {0.25, 0.21868}, {0.4, 0.30429}, {1, 0.54003}}},
        {"no knee", {{"kneemode", 2}, {"kneesize", 0}}, {{0.25, 0.25}, {0.5, 0.34668}}},
        {"only gain", {{"ratio", 1}, {"gain", 6}}, {{0.1, 0.19953}, {1, 1.99526}}},
        {"straight drawing", {{"customshape", 1}}, {{0.1, 0.1}, {0.7, 0.7}, {2, 1}}},
    };
    for (const Case& test : cases) {
        Compressor compressor;
        for (const auto& [key, value] : test.settings) compressor.SetAtOnce(key, value);
        for (const auto& [level, expected] : test.levels)
            EXPECT_NEAR(Settle(compressor, level), expected, 1e-4) << test.name << " at " << level;
    }
}

TEST(Compressor, FollowsTheLevelInTime) {
    Compressor compressor(1);
    compressor.Set("rmslength", 0);
    compressor.Set("attack", 0.02);
    compressor.SetAtOnce("release", 0.1);
    const auto getGain = [](double level) { return 0.38671 + 0.15332 / level; };
    const double part = 1 / std::numbers::e;

    // Sound begins, and gets quieter after a second.
    Samples input(60000, 1);
    std::fill(input.begin() + 48000, input.end(), 0.3f);
    const Samples output = compressor.Process(input);
    EXPECT_NEAR(output[959], getGain(1 - part), 1e-3);
    EXPECT_NEAR(output[48000 + 4799] / 0.3, getGain(0.3 + 0.7 * part), 1e-3);

    // Silence that is only reported has the same effect as silence that is processed.
    compressor.Process(input);
    Compressor other(1);
    other.Set("rmslength", 0);
    other.Set("attack", 0.02);
    other.SetAtOnce("release", 0.1);
    other.Process(input);
    compressor.Send(ZPluginMessage::ProcessSilence, {3000});
    other.Process(Samples(3000));
    EXPECT_EQ(compressor.Process(input), other.Process(input));
}

TEST(Compressor, LinksChannels) {
    Compressor compressor;
    const Audio input{Samples(48000, 1), Samples(48000, 0.1f)};
    const double mean = std::sqrt((1 + 0.01) / 2);
    const double gain = 0.38671 + 0.15332 / mean;
    Audio output = compressor.Process(input, 512, true);
    EXPECT_NEAR(output[0].back(), gain, 1e-4);
    EXPECT_NEAR(output[1].back(), 0.1 * gain, 1e-4);

    compressor.SetAtOnce("linkchannels", 0);
    output = compressor.Process(input, 512, true);
    EXPECT_NEAR(output[0].back(), 0.54003, 1e-4);
    EXPECT_NEAR(output[1].back(), 0.1, 1e-6);
}

TEST(Compressor, ListensToABand) {
    for (const int rate : {8000, 48000}) {
        Compressor compressor(2, rate);
        auto& sideChain = compressor.Get().sideChain;
        sideChain.enabled = true;
        sideChain.minimumFrequency = 1000;
        sideChain.maximumFrequency = 8000;
        compressor.SetAtOnce("threshold", 0.1);
        const auto measure = [&](double frequency) {
            const Samples output = compressor.Process(MakeSine(frequency, rate, 0.9, rate));
            return std::abs(MeasureTone(output, frequency, rate)) / 0.9;
        };
        EXPECT_NEAR(measure(50), 1, 0.01);
        EXPECT_LT(measure(2000), 0.6);
        sideChain.play = true;
        EXPECT_LT(measure(50), 0.01);
        EXPECT_GT(measure(2000), 0.9);
        sideChain.enabled = false;
        EXPECT_LT(measure(50), 0.6);
        sideChain.enabled = true;
        compressor.SetAtOnce("ratio", 1);
        EXPECT_LT(measure(50), 0.01) << "also where nothing is compressed";
        sideChain.play = false;
        compressor.Process(Samples(rate));
        sideChain.play = true;
        for (const float sample : compressor.Process(Samples(100))) ASSERT_NEAR(sample, 0, 1e-6) << "stale";
    }
}

TEST(Compressor, ShowsItsWorkToAnOpenEditor) {
    Compressor compressor;
    auto& effect = compressor.Get();
    const Samples loud(24000, 1);
    compressor.Process(loud);
    EXPECT_EQ(effect.meters.output, 0);
    EXPECT_EQ(effect.customShape.points[1].y, 0.5);

    effect.editorOpen = true;
    compressor.SetAtOnce("threshold", 0.6);
    const double out = compressor.Process(loud).back();
    EXPECT_NEAR(effect.meters.output, out, 0.05);
    EXPECT_NEAR(effect.meters.reduction, out, 1e-4);
    EXPECT_NEAR(effect.GetDetectedLevels()[0], 1, 1e-4);
    // Drawing begins from the corners of the curve.
    ASSERT_EQ(effect.customShape.points.Count(), 3);
    EXPECT_NEAR(effect.customShape.points[1].x, 0.6, 1e-12);
    EXPECT_NEAR(effect.customShape.points[2].y * effect.customShape.points[2].y, out, 1e-4);
    // These points follow the settings, also after the editor was closed, until the user has drawn something.
    effect.editorOpen = false;
    compressor.SetAtOnce("threshold", 0.7);
    effect.editorOpen = true;
    compressor.SetAtOnce("threshold", 0.8);
    EXPECT_NEAR(effect.customShape.points[1].x, 0.8, 1e-12);
    effect.customShape.points[1].Type = ZControlPointType::Smooth1;
    compressor.SetAtOnce("threshold", 0.7);
    EXPECT_NEAR(effect.customShape.points[1].x, 0.8, 1e-12);

    // After an infinite sample, the meters would never fall.
    compressor.Process(Samples{INFINITY});
    compressor.Send(ZPluginMessage::ProcessSilence, {48000});
    EXPECT_LT(effect.meters.output, 0.01);
    EXPECT_GT(effect.meters.heldOutput, 0.3);
}

// A drawing or the make-up gain can lift quiet sound by a lot, and with it the beginning of a note.
TEST(Compressor, LiftsNoBurst) {
    for (const char* key : {"customshape", "maximize"}) {
        Compressor compressor;
        compressor.Get().customShape.points[0].y = 1;
        compressor.Set("threshold", 0.1);
        compressor.Set("ratio", 20);
        compressor.Set("attack", 0.1);
        compressor.SetAtOnce(key, 1);
        compressor.Process(Samples(4800, 1e-4f));
        const Samples output = compressor.Process(MakeSine(1000, 4800));
        EXPECT_NEAR(*std::ranges::max_element(output), 2, 0.01) << key;
        // After its first wave the note is clean.
        EXPECT_NEAR(std::abs(MeasureTone(output, 3000)), 0, 0.01) << key;
    }
}

TEST(Compressor, NewSettingsDoNotClick) {
    const Samples tone(4800, 0.8f);
    for (const auto& [key, value] :
         {std::pair{"threshold", 0.1}, {"maximize", 1}, {"ratio", 1}, {"linkchannels", 0}}) {
        SCOPED_TRACE(key);
        Compressor compressor;
        compressor.SetAtOnce("ratio", 10);
        const Samples before = compressor.Process(tone);
        compressor.Set(key, value);
        ExpectGlide(before, compressor.Process(tone));
    }
}

TEST(Compressor, FollowsASliderThatMovesAllTheTime) {
    Compressor compressor;
    compressor.SetAtOnce("ratio", 20);
    Samples output = compressor.Process(Samples(4800, 0.8f));
    for (double threshold = 0.5; threshold < 0.8; threshold += 0.001) {
        compressor.Set("threshold", threshold);
        output = compressor.Process(Samples(16, 0.8f));
    }
    EXPECT_NEAR(output.back(), Settle(compressor, 0.8), 0.02);
}

TEST(Compressor, AHitGetsItsGainWhileThatOfAQuietSoundMoves) {
    for (const auto& [before, after] : {std::pair{0.8, 0.3}, {0.3, 0.8}}) {
        Compressor compressor;
        for (const char* key : {"rmslength", "attack"}) compressor.Set(key, 0);
        compressor.Set("ratio", 4);
        compressor.Set("maximize", 1);
        compressor.SetAtOnce("threshold", before);
        compressor.Process(Samples(4800, 0.01f));
        compressor.Set("threshold", after);
        compressor.Process(Samples(16, 0.01f));
        const float hit = compressor.Process(Samples(48, 0.9f)).back();
        EXPECT_NEAR(hit, Settle(compressor, 0.9), 0.1) << after;
    }
}

// With a ratio of 1 the compressor does not follow the level.
TEST(Compressor, BeginsToCompressWithoutAClick) {
    Compressor compressor;
    compressor.Set("maximize", 1);
    compressor.SetAtOnce("ratio", 1);
    ClickMeter clicks;
    clicks.Play(compressor.Process(MakeSine(200, 48000, 0.1)));
    compressor.Set("ratio", 10);
    EXPECT_LT(clicks.Play(compressor.Process(MakeSine(200, 4800, 0.1))), 0.0001);
}

// When a song automates the ratio from 1 up, the attack is heard, also if the detector listens to a band.
TEST(Compressor, BeginsToCompressWithItsAttackAlsoInABand) {
    const auto begin = [](bool isFiltered) {
        Compressor compressor;
        compressor.Get().sideChain.enabled = isFiltered;
        compressor.Get().sideChain.minimumFrequency = 100;
        compressor.Set("attack", 1);
        compressor.SetAtOnce("ratio", 1);
        compressor.Process(MakeSine(1000, 48000, 1));
        compressor.Set("ratio", 4);
        return std::abs(MeasureTone(compressor.Process(MakeSine(1000, 4800, 1)), 1000));
    };
    EXPECT_NEAR(begin(true), begin(false), 0.01);
}

// A slot or preset that is switched in the music would begin too loud otherwise.
TEST(Compressor, LoadedSettingsKnowTheLevelOfTheMusic) {
    Compressor compressor(1, 48000);
    const auto begin = [&] {
        compressor.Prepare(1, 48000);
        return compressor.Process(Samples(64, 1)).back();
    };
    ZXMLItem settings;
    compressor.Store(settings);
    const double settled = Settle(compressor, 1);
    compressor.SetAtOnce("gain", 12);
    Settle(compressor, 1);
    compressor.Load(settings);
    EXPECT_NEAR(begin(), settled, 1e-3);
    EXPECT_GT(begin(), 0.9) << "each start of the host sounds the same";

    Settle(compressor, 1);
    settings.SetIntAttribute("SideChainEnable", 1);
    settings.SetIntAttribute("SideChainMinFrequency", 1000);
    compressor.Load(settings);
    EXPECT_GT(begin(), 0.9) << "in that band the music may be far quieter";
}

TEST(Compressor, StateSurvives) {
    Compressor compressor;
    compressor.ChangeAllParameters();
    compressor.Get().customShape.points[1].y = 0.25;
    auto& sideChain = compressor.Get().sideChain;
    sideChain.enabled = sideChain.play = true;
    sideChain.minimumFrequency = 300;
    sideChain.maximumFrequency = 5000;
    compressor.ExpectStateSurvives();
}

TEST(Compressor, StatesOfFormerVersions) {
    Compressor compressor;
    compressor.Load({{"parametergain", "-15"}});
    EXPECT_EQ(compressor.GetParameter("gain").Get(), -24);
    // The ratio was a slope: 0.25 + 0.75 / 4 at full scale.
    compressor.Load({{"parameterratio", "4"}});
    EXPECT_NEAR(Settle(compressor, 1), 0.4375, 1e-4);
    compressor.Load({{"parameterratio", "4"}, {"amplituderatio", "0"}});
    EXPECT_EQ(compressor.GetParameter("ratio").Get(), 4);
}
