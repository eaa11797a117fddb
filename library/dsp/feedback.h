#pragma once

#include <algorithm>
#include <cmath>

// What returns into an effect comes back again and again. Two rules keep every loop musical: less returns
// than went out, however far the slider is turned, and what returns has an end.

// With all of it the sound would never fade, and many a sweep makes it a little louder each time.
inline constexpr float ZMostFeedback = 0.98f;

// Up to twice full scale nothing changes, for a loop may resonate. From there on it bends, and never gets
// three times as loud. What is no number becomes one, or the loop would keep it for ever.
template <typename T>
T ZBendFeedback(T sample) {
    const T level = std::abs(sample);
    if (level <= 2) [[likely]]
        return sample;
    return std::copysign(3 - 1 / (std::max<T>(2, level) - 1), sample);
}
