#pragma once

#include <algorithm>
#include <utility>

#include "dsp/fade.h"

// A switch, or several in one value, that would click while the sound goes on: it is thrown where the sound
// is down for a moment.
//
//     if (tape.Follow(mode.GetIndex())) Update();  // before a block; what the block reads is tape.Get()
//     tape.Fade(outputs, channelCount, count);     // after it
template <typename Value>
class ZQuietSwitch {
public:
    // What is set before the first block counts at once.
    void Prepare(const Value& value, double sampleRate) {
        wanted = present = value;
        length = static_cast<int>(sampleRate * ZFadeSeconds);
        level = length;
        hasPlayed = false;
    }

    const Value& Get() const { return present; }
    // Answers whether it was thrown just now.
    bool Follow(const Value& newValue) {
        wanted = newValue;
        if (std::exchange(hasPlayed, true) && level > 0) return false;
        return std::exchange(present, wanted) != wanted;
    }
    void Fade(float* const* channels, int channelCount, int count) {
        const bool goesDown = wanted != present;
        if (!goesDown && level == length) return;
        // It goes down just in time for the end of a long block.
        const int first = goesDown && level == length ? std::max(count - length, 0) : 0;
        for (int i = first; i < count; ++i) {
            level = std::clamp(level + (goesDown ? -1 : 1), 0, length);
            const float gain = ZFadeIn(static_cast<double>(level) / length);
            for (int channel = 0; channel < channelCount; ++channel) channels[channel][i] *= gain;
        }
    }

private:
    Value wanted{}, present{};
    int length = 1;
    int level = 0;  // 0 … length
    bool hasPlayed = false;
};
