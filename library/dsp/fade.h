#pragma once

#include <algorithm>

// The shortest fade that is not heard as a click.
inline constexpr double ZFadeSeconds = 0.005;

// The gain of a fade-in at a part of its length, 0 … 1. In a cross-fade the other sound gets 1 minus this
// gain. Slope and curvature are 0 at both ends, so neither end clicks.
inline float ZFadeIn(double part) {
    const double x = std::clamp(part, 0.0, 1.0);
    return static_cast<float>(x * x * x * (x * (x * 6 - 15) + 10));
}
