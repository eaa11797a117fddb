#include "dsp/upsampler.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <vector>

#include "tests/support/allocations.h"

namespace {

std::vector<float> MakeSine(double frequency, double sampleRate, int count) {
    std::vector<float> sine(count);
    for (int i = 0; i < count; ++i)
        sine[i] = float(std::sin(2 * std::numbers::pi * frequency / sampleRate * i));
    return sine;
}

// The amplitude of one frequency, from the middle of a signal.
double MeasureAmplitude(const std::vector<float>& signal, double frequency, double sampleRate) {
    const int count = int(signal.size());
    std::complex<double> sum = 0;
    double weights = 0;
    for (int i = count / 4; i < count; ++i) {
        const double weight = 1 - std::cos(2 * std::numbers::pi * (i - count / 4) / (count - count / 4));
        sum += weight * signal[i] * std::polar(1.0, -2 * std::numbers::pi * frequency / sampleRate * i);
        weights += weight;
    }
    return 2 * std::abs(sum) / weights;
}

using Effect = void (*)(const float* in, float* out, int count);

// Plays a signal through an effect in blocks of changing length.
std::vector<float> Play(ZUpsampler& upsampler, int factor, std::vector<float> signal, Effect effect) {
    const int lengths[] = {64, 1, 500, 512, 0, 333};
    const size_t allocations = AllocationCount();
    for (int i = 0, block = 0, count; i < int(signal.size()); i += count, ++block) {
        count = std::min(lengths[block % 6], int(signal.size()) - i);
        upsampler.Upsample(&signal[i], count);
        effect(upsampler.GetInput(), upsampler.GetOutput(), count * factor);
        upsampler.Downsample(&signal[i], count, false);
    }
    EXPECT_EQ(AllocationCount(), allocations);
    return signal;
}

void PassOn(const float* in, float* out, int count) {
    std::copy_n(in, count, out);
}

}  // namespace

TEST(Upsampler, HighQualityDelaysByItsLatencyAndChangesNothingElse) {
    struct Case {
        int sampleRate, factor, latency;
    };
    for (const Case& test : {Case{44100, 2, 768}, Case{44100, 3, 512}, Case{40000, 5, 307},
                             Case{96000, 4, 1536}, Case{48000, 7, 877}, Case{44100, 1, 0}}) {
        ZUpsampler upsampler;
        upsampler.Configure(test.sampleRate, test.factor, true, 512);
        EXPECT_EQ(upsampler.GetLatency(), test.latency);
        const std::vector<float> sine = MakeSine(9000, test.sampleRate, 8000);
        const std::vector<float> out = Play(upsampler, test.factor, sine, PassOn);
        // The sine begins abruptly, which no band-limited signal can follow.
        for (int i = 1000; i + test.latency < 8000; ++i) {
            ASSERT_NEAR(out[i + test.latency], sine[i], 1e-4) << test.sampleRate << " · " << test.factor;
        }
    }
}

TEST(Upsampler, RemovesWhatTheHostsRateCannotHold) {
    for (bool highQuality : {true, false}) {
        ZUpsampler upsampler;
        upsampler.Configure(44100, 4, highQuality, 512);
        EXPECT_EQ(upsampler.GetLatency() > 0, highQuality);
        // Cubing 9 kHz adds a quarter of it at 27 kHz, which would come back as 17.1 kHz.
        const std::vector<float> out =
            Play(upsampler, 4, MakeSine(9000, 44100, 20000), [](const float* in, float* out, int count) {
                for (int i = 0; i < count; ++i) out[i] = in[i] * in[i] * in[i];
            });
        EXPECT_NEAR(MeasureAmplitude(out, 9000, 44100), 0.75, 1e-3);
        EXPECT_LT(MeasureAmplitude(out, 17100, 44100), highQuality ? 1e-6 : 5e-4);
    }
}

TEST(Upsampler, AddsToWhatIsThere) {
    ZUpsampler upsampler;
    upsampler.Configure(44100, 2, true, 16);
    float in[16] = {}, out[16];
    std::fill_n(out, 16, 0.5f);
    upsampler.Upsample(in, 16);
    for (int i = 0; i < 32; ++i) EXPECT_EQ(upsampler.GetOutput()[i], 0);
    upsampler.Downsample(out, 16, true);
    for (float sample : out) EXPECT_EQ(sample, 0.5f);
}
