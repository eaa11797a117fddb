#pragma once

#include <cmath>
#include <limits>

// The nearest whole number; halves go up, also below zero.
inline double ZRoundHalfUp(double value) {
    const double whole = std::floor(value);
    return value - whole >= 0.5 ? whole + 1 : whole;
}

// Converts like a cast, but saturates at the limits of the type; NaN gives 0.
template <typename Integer>
constexpr Integer ZTruncate(double value) {
    using Limits = std::numeric_limits<Integer>;
    if (value >= static_cast<double>(Limits::max())) return Limits::max();
    if (value <= static_cast<double>(Limits::min())) return Limits::min();
    return value == value ? static_cast<Integer>(value) : Integer{0};
}
