#pragma once

#include <array>
#include <atomic>
#include <chrono>

#include "plugin/audio/ports.h"

// Keeps a cut in the sound from clicking, as new settings or silent blocks make it: what was heard last dies
// away, and what follows comes up once the effect has started.
class ZCutFade {
public:
    using Clock = std::chrono::steady_clock;

    // Any thread. The next block does not go on with the sound before it. When it comes much later, the song
    // had stopped, and nothing is to fade.
    void Cut(Clock::time_point now = Clock::now()) {
        cutTime = now;
        isCut = true;
    }
    // The host begins anew, and hears its first block from the first sample on.
    void Clear() { isCut = isCleared = true; }

    struct Block {
        float* const* outputs;
        int channelCount;
        int count;
        bool isSilent;
    };
    // Every block passes through. After a cut nothing new is heard for `startLength` samples.
    void Process(const Block& block, int sampleRate, int startLength);

private:
    // The latest samples of a channel, as they are: every block leaves them here, and few are cut.
    struct Tail {
        void Remember(const float* played, int count);

        std::array<float, 64> samples{};
        int length = 1;
        float before = 0;  // the last but one
    };
    // How a channel sounded at its end.
    struct End {
        End() = default;
        End(const Tail& tail);
        // What dies away after it, which goes on in its direction first.
        float GetSound(int samplesSince, double fadeLength) const;

        float level = 0;
        float step = 0;  // from one sample to the next
        float peak = 0;
    };
    void Follow(bool isSilent);

    std::atomic<Clock::time_point> cutTime;
    std::atomic<bool> isCut = true;
    std::atomic<bool> isCleared = true;
    bool wasSilent = false;
    bool isFading = false;
    int position = 0;  // samples since the cut
    std::array<Tail, ZPorts::PlacesPerBus> latest;
    std::array<End, ZPorts::PlacesPerBus> cut;
};
