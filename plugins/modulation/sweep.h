#pragma once

#include "dsp/delay.h"
#include "plugins/modulation/lfo_effect.h"

// Shared by the effects that sweep the length of delay lines with an LFO.

// The offset from the LFO at which a channel reads the shape, in periods. Never negative: with a negative
// difference the last of eight channels has the smallest offset.
inline double ZGetSweepPhase(int channel, double difference) {
    return (difference < 0 ? channel - ZAudioEffectPlugin::MaxChannels : channel) * difference;
}

// Half the width of the sweep, in samples. It glides to a new range, since a jump would be heard.
class ZSweepRange {
public:
    // Until the first block, a new range takes effect at once, without a glide.
    void Reset() { hasPlayed = false; }
    // At least one sample.
    void SetTarget(double samples);

    double Get() const { return current; }
    // The read offsets for the samples of a wave that begins at `start` in the block.
    void GetOffsets(double* offsets, const float* wave, int start, int count) const;
    void Advance(int count) {
        current = GetAt(count);
        hasPlayed = true;
    }

private:
    double GetAt(int time) const {
        const double moved = current + time * step;
        return step > 0 ? std::min(moved, target) : std::max(moved, target);
    }

    double current = 0;
    double target = 1;
    double step = 0;
    bool hasPlayed = false;
};

// A tremolo beside the sweep, which reads the same shape at a phase of its own. It follows two parameters
// over a block.
struct ZSweepTremolo {
    bool IsActive() const { return depth.moving || std::abs(depth.start) >= 1e-50; }
    // For samples from `start` on, where the sweep reads the shape at `here`.
    void Render(float* gains, const ZLFOEffectPlugin& effect, const ZSignalGenerator& shape,
                const ZLFOEffectPlugin::Reading& here, int start, int count) const;

    // At 1 the sound is silent where the shape is at its bottom, at −1 where it is at its top.
    ZPluginParameterInfo::Ramp depth;
    ZPluginParameterInfo::Ramp phase;
};
