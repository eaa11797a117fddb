#include "plugin/audio/song_clock.h"

#include <algorithm>
#include <cmath>

namespace {

// In quarter notes. Ticks are far shorter.
constexpr double SmallestJump = 1.0 / 96;
// How long it takes to correct most of a difference.
constexpr double Approach = 16;

}  // namespace

double ZSongClock::Follow(double hostPosition, bool isPlaying, double cycleLength) {
    const bool isStarting = isPlaying && !wasPlaying;
    const bool isStanding = hostPosition == lastHostPosition && !isStarting;
    wasPlaying = isPlaying;
    lastHostPosition = hostPosition;
    if (hostPosition < 0) return position = hostPosition;
    if (isStanding) return position;

    if (std::abs(position - cycleLength - hostPosition) < std::abs(position - hostPosition))
        position -= cycleLength;
    const double way = hostPosition - position, size = std::abs(way) / SmallestJump;
    // A start is exact, so that the same song sounds the same again.
    if (isStarting || size >= 1) return position = hostPosition;
    return position += way * std::max(std::pow(size, 4), std::min(lastLength / Approach, 1.0));
}
