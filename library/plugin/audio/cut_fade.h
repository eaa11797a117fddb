#pragma once

#include <array>
#include <atomic>
#include <chrono>
#include <climits>

#include "plugin/audio/ports.h"

// Keeps a cut in the sound from clicking, as new settings or silent blocks make it: what was heard last dies
// away, and what follows comes up once the effect has started.
class ZCutFade {
public:
    using Clock = std::chrono::steady_clock;
    static constexpr int NoNote = INT_MAX / 2;

    // Any thread. The next block does not go on with the sound before it. When it comes much later, the song
    // had stopped, and nothing is to fade.
    void Cut(Clock::time_point now = Clock::now()) {
        cutTime = now;
        isCut = true;
    }
    // The host begins anew, and hears its first block from the first sample on.
    void Clear() { isCut = isCleared = true; }

    // Before every block, which may be silent by itself. Answers whether the sound was cut here, and what
    // follows has to come up.
    bool Follow(bool isSilent);
    struct Block {
        float* const* outputs;
        int channelCount;
        int count;
        int noteStart = NoNote;  // the sample at which the first note is heard
    };
    // After it. What is new after a cut is not heard for `startLength` samples, or until a note begins.
    void Process(const Block& block, int sampleRate, int startLength);

private:
    // The latest samples of a channel, as they are: every block leaves them here, and few are cut.
    struct Tail {
        void Remember(const float* played, int count);

        static constexpr int Length = 64;
        std::array<float, Length> samples{};
    };
    // How a channel sounded at its end: the tone that comes nearest to it.
    struct End {
        End() = default;
        End(const Tail& tail);
        // The tone goes on and dies away.
        float GetSound(int samplesSince, double fadeLength) const;

        double level = 0;
        double phase = 0;  // in radians
        double step = 0;   // of the phase, for each sample
    };
    void Fade(const Block& block, double length);

    std::atomic<Clock::time_point> cutTime;
    std::atomic<bool> isCut = true;
    std::atomic<bool> isCleared = true;
    bool wasSilent = false;
    bool isFading = false;
    int position = 0;  // samples since the cut
    int start = 0;     // of the new sound
    std::array<Tail, ZPorts::PlacesPerBus> latest;
    std::array<End, ZPorts::PlacesPerBus> cut;
};
