#include "plugin/audio/cut_fade.h"

#include <cmath>

#include "dsp/fade.h"
#include "dsp/vector.h"

void ZCutFade::Tail::Remember(const float* played, int count) {
    before = count > 1 ? played[count - 2] : samples[length - 1];
    length = std::min<int>(count, samples.size());
    std::copy_n(played + count - length, length, samples.begin());
}

ZCutFade::End::End(const Tail& tail)
    : level(tail.samples[tail.length - 1]),
      step(level - tail.before),
      peak(ZVectorMaxAbs(tail.samples.data(), tail.length)) {}

float ZCutFade::End::GetSound(int samplesSince, double fadeLength) const {
    const float fallen = 1 - ZFadeIn(samplesSince / fadeLength);
    if (step == 0) return fallen * level;
    // The slope ends sooner, and before it has led much further than the sound went.
    const double slopeLength = std::min(fadeLength / 2, 4.0 * peak / std::abs(step));
    return fallen * level + (1 - ZFadeIn(samplesSince / slopeLength)) * step * samplesSince;
}

void ZCutFade::Process(const Block& block, int sampleRate, int startLength) {
    Follow(block.isSilent);
    const double length = ZFadeSeconds * sampleRate;
    for (int channel = 0; channel < block.channelCount; ++channel) {
        float* const output = block.outputs[channel];
        if (!output) continue;
        for (int i = 0; isFading && i < block.count; ++i)
            output[i] = ZFadeIn((position + i - startLength) / length) * output[i] +
                        cut[channel].GetSound(position + i + 1, length);
        latest[channel].Remember(output, block.count);
    }
    if (!isFading) return;
    position += block.count;
    isFading = position < startLength + length;
}

void ZCutFade::Follow(bool isSilent) {
    const bool turns = isSilent != wasSilent;
    wasSilent = isSilent;
    if (!turns && !isCut) return;
    isCut = false;
    const bool hasStopped = !turns && Clock::now() - cutTime.load() > std::chrono::milliseconds(500);
    isFading = !isCleared.exchange(false) && !hasStopped;
    position = 0;
    std::copy(latest.begin(), latest.end(), cut.begin());
}
