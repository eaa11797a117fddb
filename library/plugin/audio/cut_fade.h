#pragma once

#include <array>
#include <atomic>
#include <chrono>
#include <climits>

#include "plugin/audio/ports.h"

// Prevents the click of a cut in the sound, as new settings or silent blocks cause it: the old sound fades
// out, and the new one fades in as soon as it comes.
class ZCutFade {
public:
    using Clock = std::chrono::steady_clock;
    static constexpr int NoNote = INT_MAX / 2;

    // Callable from any thread: the next block will not continue the sound of the previous one. If it comes
    // much later, the song had stopped, and nothing fades.
    void Cut(Clock::time_point now = Clock::now()) {
        cutTime = now;
        isCut = true;
    }
    // The host starts the processing: its first block is not faded in.
    void Clear() { isCut = isCleared = true; }

    // Call it before every block, also a silenced one. Answers whether the sound was cut here, so that the
    // inputs have to fade in.
    bool Follow(bool isSilent);
    struct Block {
        float* const* outputs;
        int channelCount;
        int count;
        int noteStart = NoNote;  // the sample at which the first note is heard
    };
    // After the block: new sound after a cut is muted for the latency, or until its first note.
    void Process(const Block& block, int sampleRate, int latency);

private:
    // The latest samples of a channel. Every block stores them; they are analysed only after a cut.
    struct Tail {
        void Remember(const float* played, int count);

        static constexpr int Length = 64;
        std::array<float, Length> samples{};
    };
    // The sine wave that comes nearest to the end of a channel's sound.
    struct End {
        End() = default;
        End(const Tail& tail);
        // The sine wave continues and fades out.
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
    int start = 0;     // the position at which the new sound begins
    std::array<Tail, ZPorts::PlacesPerBus> latest;
    std::array<End, ZPorts::PlacesPerBus> cut;
};
