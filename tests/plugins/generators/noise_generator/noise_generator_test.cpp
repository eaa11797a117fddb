#include "plugins/generators/noise_generator/noise_generator.h"

#include <set>

#include "dsp/spectrum/fft.h"
#include "tests/support/effect_fixture.h"

namespace {

using NoiseGenerator = EffectFixture<ZNoiseGeneratorAudioEffectPlugin>;

constexpr int Count = 1 << 20;

Audio Play(const char* mode, double probability, NoiseGenerator& noise) {
    const ZPluginParameterInfo& row = noise.GetParameter("Mode");
    noise.SetAtOnce("Mode", row.FindEntry(mode));
    noise.SetAtOnce("Probability", probability);
    const Audio output = noise.Process({Samples(Count), Samples(Count)});
    EXPECT_EQ(noise.allocations, 0u);
    return output;
}
Audio Play(const char* mode, double probability = 0.1) {
    NoiseGenerator noise;
    return Play(mode, probability, noise);
}

// The level of the octave below a frequency, in decibels.
double MeasureOctave(const Samples& samples, double top) {
    constexpr int size = 8192;
    ZRealFFT fft;
    fft.SetSize(size);
    double energy = 0;
    for (size_t start = 0; start + size <= samples.size(); start += size) {
        Samples block(samples.begin() + start, samples.begin() + start + size);
        fft.Forward(block.data());
        for (int bin = int(top / 2 * size / 48000); bin < top * size / 48000; ++bin)
            energy += std::norm(std::complex<double>(block[2 * bin], block[2 * bin + 1]));
    }
    return 10 * std::log10(energy);
}

}  // namespace

TEST(NoiseGenerator, ColoursItsNoise) {
    const Samples white = Play("White noise")[0];
    const Samples pink = Play("Pink noise")[0];
    for (double top = 200; top < 10000; top *= 2) {
        EXPECT_NEAR(MeasureOctave(white, top * 2) - MeasureOctave(white, top), 3, 0.6) << top;
        EXPECT_NEAR(MeasureOctave(pink, top * 2) - MeasureOctave(pink, top), 0, 0.6) << top;
    }
}

TEST(NoiseGenerator, FillsItsRange) {
    const Audio output = Play("White noise");
    double sum = 0, energy = 0, product = 0;
    for (int i = 0; i < Count; ++i) {
        ASSERT_LE(std::abs(output[0][i]), 0.5);
        sum += output[0][i];
        energy += output[0][i] * output[0][i];
        product += output[0][i] * output[1][i];
    }
    EXPECT_NEAR(sum / Count, 0, 0.005);
    EXPECT_NEAR(energy / Count, 0.25 / 3, 0.001);
    // The channels are uncorrelated.
    EXPECT_NEAR(product / energy, 0, 0.02);
}

TEST(NoiseGenerator, PlaysWhatNoOtherPlays) {
    std::set<Samples> sounds;
    for (int instance = 0; instance < 50; ++instance) sounds.insert(NoiseGenerator().Process(Samples(8)));
    EXPECT_EQ(sounds.size(), 50u);
}

TEST(NoiseGenerator, ClicksAndStepsAsOftenAsProbable) {
    for (double probability : {0.0, 0.1, 1.0}) {
        const Samples clicks = Play("Clicks & pops", probability)[0];
        const Samples stairs = Play("Stairs", probability)[0];
        int clickCount = 0, stepCount = 0;
        for (int i = 1; i < Count; ++i) {
            clickCount += std::abs(clicks[i]) > 1e-9;
            stepCount += stairs[i] != stairs[i - 1];
        }
        EXPECT_NEAR(double(clickCount) / Count, probability, 0.005);
        EXPECT_NEAR(double(stepCount) / Count, probability, 0.005);
    }
}

TEST(NoiseGenerator, OffersTheProbabilityWhereItCounts) {
    NoiseGenerator noise;
    for (int mode = 0; mode < 4; ++mode) {
        noise.SetAtOnce("Mode", mode);
        EXPECT_EQ(noise.GetParameter("Probability").Has(ZPluginParameterInfo::Enabled), mode > 1);
    }
}

TEST(NoiseGenerator, KeepsItsSettings) {
    NoiseGenerator noise;
    noise.ChangeAllParameters();
    noise.ExpectStateSurvives();
}

TEST(NoiseGenerator, NeverFallsSilent) {
    EXPECT_EQ(EffectFixture<ZNoiseGeneratorAudioEffectPlugin>().Send(ZPluginMessage::GetTailSize), -1);
}
