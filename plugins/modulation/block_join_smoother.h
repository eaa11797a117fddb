#pragma once

#include <array>

#include "plugin/effect.h"

// Removes the click at the start of a block whose settings are new: bends its first samples so that the sound
// goes on where the previous block was heading to.
class ZBlockJoinSmoother {
public:
    // For the next block.
    void Request() { requested = true; }
    // The previous block was silence.
    void Clear() { histories = {}; }
    // To be called for each block.
    void Apply(float* const* channels, int channelCount, int count);

private:
    struct History {
        double last = 0, beforeLast = 0;
    };
    std::array<History, ZAudioEffectPlugin::MaxChannels> histories;
    bool requested = false;
};
