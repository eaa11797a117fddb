#pragma once

// Tells whatever moves with the song where each block begins, in quarter notes. The host's word alone would
// be heard as a jump in every block: hosts round their positions to ticks, and repeat them while the song
// stands, though somebody may play along. So the clock runs by itself, and lets the host correct it.
class ZSongClock {
public:
    // In quarter notes; ticks are far shorter. Less than that is corrected little by little.
    static constexpr double SmallestJump = 1.0 / 96;

    // Before each block. A negative position is unknown, and stays so. The length of the cycle in which the
    // song plays may be 0.
    double Follow(double hostPosition, bool isPlaying, double cycleLength);
    // By the length of a block.
    void Advance(double length) {
        position += length;
        lastLength = length;
    }

private:
    double position = -1;
    double lastLength = 0;
    double lastHostPosition = -1;
    bool wasPlaying = false;
    bool tellsPlaying = false;
};
