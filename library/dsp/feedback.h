#pragma once

#include <algorithm>
#include <cmath>

// What returns into an effect comes back again and again. Two rules keep every loop musical: less returns
// than went out, however far the slider is turned, and what returns has an end.

// With all of it the sound would never fade, and many a sweep makes it a little louder each time.
inline constexpr float ZMostFeedback = 0.98f;

// Up to this level nothing changes, for a loop may resonate. From there on it bends, and never gets three
// times as loud as full scale. What is no number becomes one, or the loop would keep it for ever.
inline constexpr float ZStraightFeedback = 2;
template <typename T>
T ZBendFeedback(T sample) {
    constexpr T straight = ZStraightFeedback;
    const T level = std::abs(sample);
    if (level <= straight) [[likely]]
        return sample;
    return std::copysign(straight + 1 - 1 / (std::max(straight, level) - straight + 1), sample);
}
