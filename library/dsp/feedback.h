#pragma once

#include <algorithm>
#include <cmath>

// Two rules keep a feedback loop from growing without end: its gain stays below 1, however far the slider is
// turned, and loud samples are limited.

// At a gain of 1 the sound would never fade, and could even grow while an LFO sweeps the delay or filters.
inline constexpr float ZMostFeedback = 0.98f;

// Samples up to this level stay unchanged, since a loop may resonate. Louder ones are soft-clipped below
// three times full scale. NaN becomes a number, because the loop would keep it for ever.
inline constexpr float ZStraightFeedback = 2;
template <typename T>
T ZBendFeedback(T sample) {
    constexpr T straight = ZStraightFeedback;
    const T level = std::abs(sample);
    if (level <= straight) [[likely]]
        return sample;
    return std::copysign(straight + 1 - 1 / (std::max(straight, level) - straight + 1), sample);
}
