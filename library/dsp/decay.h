#pragma once

#include <cmath>

// How much of a level is left one sample later when it falls to 1/e in this time, and so the part of their
// value that first-order low-passes keep: 0 when there is no time.
inline double ZGetDecay(double seconds, double sampleRate) {
    return seconds > 0 ? std::exp(-1 / (seconds * sampleRate)) : 0;
}
