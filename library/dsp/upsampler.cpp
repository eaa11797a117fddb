#include "dsp/upsampler.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "dsp/spectrum/windows.h"
#include "dsp/vector.h"

namespace {

// A symmetric low-pass of 2 · centre + 1 taps. The cut-off is a part of half the sample rate.
ZList<float> MakeLowPass(int centre, double cutoff) {
    const ZKaiserWindow window(170);
    ZList<float> taps(2 * centre + 1);
    for (int k = 0; k <= centre; ++k) {
        const double angle = k * std::numbers::pi;
        const double sinc = k > 0 ? std::sin(angle * cutoff) / angle : cutoff;
        const double tap = sinc * window.GetValue(2.0 * k / taps.Count());
        taps[centre - k] = taps[centre + k] = static_cast<float>(tap);
    }
    return taps;
}

}  // namespace

void ZUpsampler::Configure(int hostSampleRate, int newFactor, bool newHighQuality, int longestBlock) {
    factor = std::max(newFactor, 1);
    highQuality = newHighQuality;
    delay = 0;
    input.reserve(longestBlock * factor);
    output.reserve(longestBlock * factor);
    if (factor == 1) return;

    const int sampleRate = hostSampleRate * factor;
    if (highQuality) {
        const int blockSize = sampleRate > 200000 ? 2048 : 512;
        const ZList<float> taps = MakeLowPass(blockSize / 2, 2 * 0.49 / factor);
        for (ZBlockConvolver& convolver : convolvers) convolver.SetKernel(taps, blockSize);
        delay = 2 * (blockSize + blockSize / 2);  // a convolver's block, and half of the taps
    } else {
        // 20 kHz at 44.1 kHz
        lowPass.SetLowPass(0.45351473922902497 * hostSampleRate, sampleRate, 10);
        for (auto& state : states) state.Free();
    }
}

void ZUpsampler::Upsample(const float* in, int count) {
    const int length = count * factor;
    input.assign(length, ZAntiDenormal);
    output.assign(length, 0);
    for (int i = 0; i < count; ++i) input[i * factor] += in[i] * factor;
    RemoveImages(input, length, Up);
}

void ZUpsampler::Downsample(float* out, int count, bool add) {
    RemoveImages(output, count * factor, Down);
    // This offset makes the latency of both filters a whole number of host samples for every factor.
    const float* const samples = output.data() + delay % factor;
    for (int i = 0; i < count; ++i) out[i] = samples[i * factor] + (add ? out[i] : 0);
}

void ZUpsampler::RemoveImages(ZList<float>& samples, int count, Direction direction) {
    if (factor == 1) return;
    if (highQuality) {
        convolvers[direction].Process(samples.data(), count);
    } else {
        lowPass.Process(states[direction], samples.data(), samples.data(), count);
    }
}
