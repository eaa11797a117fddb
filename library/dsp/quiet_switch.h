#pragma once

#include <algorithm>
#include <utility>

#include "dsp/fade.h"

// A switch, or several in one value, whose change would click: the sound fades out, the switch changes, and
// the sound fades in again.
//
//     if (tape.Follow(mode.GetIndex())) Update();  // before a block; what the block reads is tape.Get()
//     tape.Fade(outputs, channelCount, count);     // after it
template <typename Value>
class ZQuietSwitch {
public:
    // Until the first block, a new value takes effect at once, without a fade.
    void Prepare(const Value& value, double sampleRate) {
        wanted = present = value;
        length = static_cast<int>(sampleRate * ZFadeSeconds);
        level = length;
        hasPlayed = false;
    }

    const Value& Get() const { return present; }
    // Answers whether the switch has changed just now.
    bool Follow(const Value& newValue) {
        wanted = newValue;
        if (std::exchange(hasPlayed, true) && level > 0) return false;
        return std::exchange(present, wanted) != wanted;
    }
    void Fade(float* const* channels, int channelCount, int count) {
        if (!IsFading()) return;
        for (int channel = 0; channel < channelCount; ++channel)
            FadePiece(channels[channel], 0, count, count);
        EndBlock(count);
    }
    // The same in two steps, for sound that is also fed back into the effect: FadePiece for each piece of a
    // channel, which begins at `start` in a block of `count`, and EndBlock after the last one.
    void FadePiece(float* samples, int start, int pieceLength, int count) const {
        if (!IsFading()) return;
        for (int i = 0; i < pieceLength; ++i)
            samples[i] *= ZFadeIn(static_cast<double>(GetLevel(start + i + 1, count)) / length);
    }
    void EndBlock(int count) { level = GetLevel(count, count); }

private:
    bool IsFading() const { return wanted != present || level < length; }
    // The level after `played` samples of a block.
    int GetLevel(int played, int count) const {
        if (wanted == present) return std::min(level + played, length);
        // In a long block the fade-out comes last, since the switch changes between blocks.
        const int first = level == length ? std::max(count - length, 0) : 0;
        return std::max(level - std::max(played - first, 0), 0);
    }

    Value wanted{}, present{};
    int length = 1;
    int level = 0;  // 0 … length
    bool hasPlayed = false;
};
