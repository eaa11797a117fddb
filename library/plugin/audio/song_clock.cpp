#include "plugin/audio/song_clock.h"

#include <algorithm>
#include <cmath>

namespace {

// How long it takes to correct most of a difference, in quarter notes.
constexpr double Approach = 16;

}  // namespace

double ZSongClock::Follow(double hostPosition, bool isPlaying, double cycleLength) {
    // At a start the host's position is taken as it is, so that the same song sounds the same again.
    const bool isExact = (isPlaying && !wasPlaying) || lastHostPosition < 0;
    // Some hosts never report playing: an unchanged position means stopped. Others may move it while stopped.
    tellsPlaying |= isPlaying;
    const bool isStanding = (tellsPlaying && !isPlaying) || hostPosition == lastHostPosition;
    wasPlaying = isPlaying;
    lastHostPosition = hostPosition;
    if (hostPosition < 0 || isExact) return position = hostPosition;
    if (isStanding) return position;

    if (std::abs(position - cycleLength - hostPosition) < std::abs(position - hostPosition))
        position -= cycleLength;
    const double way = hostPosition - position, size = std::abs(way) / SmallestJump;
    if (size >= 1) return position = hostPosition;
    position += way * std::max(std::pow(size, 4), std::min(lastLength / Approach, 1.0));
    // Negative positions mean unknown, but a cycle that begins at 0 could lead slightly below it.
    return position = std::max(position, 0.0);
}
