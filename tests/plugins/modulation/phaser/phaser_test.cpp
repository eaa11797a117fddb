#include "plugins/modulation/phaser/phaser.h"

#include "tests/support/effect_fixture.h"

namespace {

using Phaser = EffectFixture<ZPhaserAudioEffectPlugin>;
using Complex = std::complex<double>;

// What the effect does to a tone while its oscillator stands still at a corner frequency.
Complex GetResponse(double frequency, double corner, int stageCount, double feedback, double wet) {
    const Complex delay = std::polar(1.0, -2 * std::numbers::pi * frequency / 48000);
    const double w = 2 * corner / 48000;
    const double a = (1 - w) / (1 + w);
    const Complex chain = std::pow((delay - a) / (1.0 - a * delay), stageCount);
    return 1 - wet + wet * chain / (1.0 - feedback * feedback * delay * chain);
}

}  // namespace

TEST(Phaser, ResponseOfEachChannel) {
    struct Case {
        int stageCount;
        double feedback, wet;
    };
    for (const auto& [stageCount, feedback, wet] :
         {Case{1, 0, 1}, {6, 0.7, 0.4}, {10, 0.5, 0.5}, {3, 0.9, 1}}) {
        Phaser phaser(3);
        phaser.time = {.tempo = 0, .position = 0};
        phaser.SetAtOnce("sync", 1);
        phaser.SetAtOnce("phasediff", 0.25);
        phaser.SetAtOnce("delays", stageCount);
        phaser.SetAtOnce("feedback", feedback);
        phaser.SetAtOnce("Depth", wet);
        const double corners[] = {1600, 1000, 400};  // from the top of the sine to its bottom
        for (const double frequency : {200, 700, 1500, 6000}) {
            const Audio output = phaser.Process(Audio(3, MakeSine(frequency, 19200, 0.25)));
            for (int channel = 0; channel < 3; ++channel) {
                const Complex expected = GetResponse(frequency, corners[channel], stageCount, feedback, wet);
                EXPECT_NEAR(std::abs(MeasureTone(output[channel], frequency) / 0.25 - expected), 0, 0.002)
                    << stageCount << " stages, " << frequency << " Hz, channel " << channel;
            }
        }
    }
}

TEST(Phaser, NewSettingsJoinSmoothly) {
    for (const int blockSize : {1, 64, 4800}) {
        Phaser phaser(1);
        ClickMeter clicks;
        clicks.Play(phaser.Process(MakeSine(100, 4800), blockSize));
        for (const auto& [key, value] :
             {std::pair{"MinFreq", 4.0}, {"feedback", 0.0}, {"delays", 1.0}, {"delays", 10.0}}) {
            phaser.Set(key, value);
            EXPECT_LT(clicks.Play(phaser.Process(MakeSine(100, 4800), blockSize)), 1e-4) << key << blockSize;
        }
    }
}

TEST(Phaser, TheMixGlidesThroughABlock) {
    Phaser phaser(1);
    const Samples steady(4800, 0.5f);
    const Samples before = phaser.Process(steady);
    phaser.Set("Depth", 1);
    ExpectGlide(before, phaser.Process(steady));
}

TEST(Phaser, FullFeedbackFades) {
    Phaser phaser(1);
    phaser.SetShape(ZSignalShape::Noise);
    phaser.SetAtOnce("feedback", 1);
    phaser.SetAtOnce("rate", 1);
    phaser.SetAtOnce("MinFreq", 4);
    phaser.SetAtOnce("MaxFreq", 2);
    phaser.SetAtOnce("Depth", 1);
    for (const float sample : phaser.Process(MakeNoise(480000))) ASSERT_LT(std::abs(sample), 8);
    EXPECT_LT(std::abs(phaser.Process(Samples(480000)).back()), 1e-6);
}

TEST(Phaser, RecoversFromInvalidInput) {
    Phaser phaser(2);
    phaser.Process(Samples(64, NAN));
    for (const float sample : phaser.Process(MakeNoise(1000))) ASSERT_TRUE(std::isfinite(sample));
}
