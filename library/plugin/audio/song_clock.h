#pragma once

// Gives the song position of each block, in quarter notes, to everything that follows the tempo. The host's
// positions alone would be heard as a jump in every block: hosts round them to ticks, and repeat them while
// stopped, although a musician may play along. So the clock runs by itself, and the host corrects it.
class ZSongClock {
public:
    // In quarter notes, far longer than a host's ticks. Smaller differences are corrected gradually.
    static constexpr double SmallestJump = 1.0 / 96;

    // Call it before each block; answers the position of the block. A negative position means unknown, and is
    // answered as it is. A `cycleLength` of 0 means that there is no cycle.
    double Follow(double hostPosition, bool isPlaying, double cycleLength);
    // Call it with the length of each block, in quarter notes.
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
