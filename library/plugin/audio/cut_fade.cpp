#include "plugin/audio/cut_fade.h"

#include <cmath>
#include <numbers>

#include "dsp/fade.h"
#include "dsp/vector.h"

void ZCutFade::Tail::Remember(const float* played, int count) {
    const int fresh = std::min(count, Length);
    if (fresh < Length) std::copy(samples.begin() + fresh, samples.end(), samples.begin());
    std::copy_n(played + count - fresh, fresh, samples.end() - fresh);
}

ZCutFade::End::End(const Tail& tail) {
    const auto& samples = tail.samples;
    const double peak = ZVectorMaxAbs(samples.data(), Tail::Length);
    if (peak == 0) return;
    // In a sine wave x[i - 1] + x[i + 1] = 2 cos(step) x[i]: finds the cosine by least squares.
    double product = 0, power = 0;
    for (int i = 1; i + 1 < Tail::Length; ++i) {
        product += 0.5 * samples[i] * (samples[i - 1] + samples[i + 1]);
        power += samples[i] * samples[i];
    }
    const double last = samples[Tail::Length - 1], before = samples[Tail::Length - 2];
    const double nearest = power > 0 ? std::acos(std::clamp(product / power, -1.0, 1.0)) : 0;
    // A slower sine wave would have to rise beyond the peak to have this slope.
    const double slowest = std::max(std::abs(last - before) / peak, 1e-4);
    step = std::min(std::max(nearest, slowest), 3.0);

    // The sine wave continues from the last sample and slope. If it is quick, the samples contain its peak.
    const bool isQuick = step * Tail::Length > std::numbers::pi;
    const double highest = isQuick ? std::sqrt(std::max(1.1 * peak * peak - last * last, 0.0)) : peak;
    const double sine = std::clamp((before - last * std::cos(step)) / std::sin(step), -highest, highest);
    level = std::hypot(last, sine);
    phase = std::atan2(sine, last);
}

float ZCutFade::End::GetSound(int samplesSince, double fadeLength) const {
    if (samplesSince >= fadeLength) return 0;
    return (1 - ZFadeIn(samplesSince / fadeLength)) *
           static_cast<float>(level * std::cos(phase + samplesSince * step));
}

bool ZCutFade::Follow(bool isSilent) {
    const bool turns = isSilent != wasSilent;
    wasSilent = isSilent;
    if (!turns && !isCut) return false;
    isCut = false;
    const bool hasStopped = !turns && Clock::now() - cutTime.load() > std::chrono::milliseconds(500);
    isFading = !isCleared.exchange(false) && !hasStopped;
    position = 0;
    std::copy(latest.begin(), latest.end(), cut.begin());
    return isFading;
}

void ZCutFade::Process(const Block& block, int sampleRate, int latency) {
    // A note in the first block delays the new sound: before it, a generator still plays its previous note.
    if (position == 0) start = block.noteStart < NoNote ? block.noteStart : latency;
    start = std::min(start, position + block.noteStart);
    if (isFading) Fade(block, ZFadeSeconds * sampleRate);
    for (int channel = 0; channel < block.channelCount; ++channel)
        if (block.outputs[channel]) latest[channel].Remember(block.outputs[channel], block.count);
}

void ZCutFade::Fade(const Block& block, double length) {
    for (int channel = 0; channel < block.channelCount; ++channel) {
        float* const output = block.outputs[channel];
        for (int i = 0; output && i < block.count; ++i)
            output[i] = ZFadeIn((position + i - start) / length) * output[i] +
                        cut[channel].GetSound(position + i + 1, length);
    }
    position += block.count;
    isFading = position < start + length;
}
