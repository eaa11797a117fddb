#pragma once

#include <cmath>

// The factor by which a level decays in one sample when it falls to 1/e in this time, and so the feedback
// coefficient of a first-order low-pass with this time constant. 0 for a time of 0.
inline double ZGetDecay(double seconds, double sampleRate) {
    return seconds > 0 ? std::exp(-1 / (seconds * sampleRate)) : 0;
}
