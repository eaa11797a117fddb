#pragma once

#include <algorithm>

// As short as a fade can be that is not heard as a click.
inline constexpr double ZFadeSeconds = 0.005;

// How much is heard of a sound that comes up, at a part of its way from 0 to 1. What dies away beside it has
// the rest. Level, slope and bend begin and end at rest, so neither end clicks.
inline float ZFadeIn(double part) {
    const double x = std::clamp(part, 0.0, 1.0);
    return static_cast<float>(x * x * x * (x * (x * 6 - 15) + 10));
}
