#pragma once

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <numbers>

// Angles in whole turns, for loops over all the peaks of a spectrum: the standard functions spend most of
// their time on branches and on more digits than can be heard.

// Wraps an angle into −1/2 … 1/2.
inline double ZWrapTurn(double turn) {
    constexpr double shifter = 0x1.8p52;  // adding it rounds to an integer
    return turn - ((turn + shifter) - shifter);
}

constexpr double ZFastestGlide = 4;  // Hz; a faster glide would be heard as a vibrato

// The step for each sample of a block by which a phase glides to another one, since a jump would be heard:
// the shorter way round, and no faster than `fastest` hertz.
inline double ZGetGlide(double phase, double target, int count, double sampleRate,
                        double fastest = ZFastestGlide) {
    const double most = fastest / sampleRate;
    // Half a turn is equally far either way, and rounding must not choose a different way each time.
    constexpr double preference = 0.01;
    const double way = ZWrapTurn(target - phase - preference) + preference;
    return std::clamp(way / std::max(count, 1), -most, most);
}

// The direction of a complex number, −1/2 … 1/2, exact to nine digits.
inline double ZGetTurn(double real, double imaginary) {
    // In the first quadrant and measured from its diagonal, half the angle has a tangent below 0.42.
    const double x = std::abs(real) + 1e-150, y = std::abs(imaginary);
    const double t = (y - x) / (y + x + std::sqrt(2 * (x * x + y * y)));
    const double t2 = t * t, t4 = t2 * t2, t8 = t4 * t4;
    const double series = (1 - t2 * (1.0 / 3)) + t4 * (1.0 / 5 - t2 * (1.0 / 7)) +
                          t8 * ((1.0 / 9 - t2 * (1.0 / 11)) + t4 * (1.0 / 13 - t2 * (1.0 / 15)) +
                                t8 * (1.0 / 17 - t2 * (1.0 / 19)));
    const double toVertical = 0.125 - t * series * std::numbers::inv_pi;
    return std::copysign(0.25 - std::copysign(toVertical, real), imaginary);
}

// A complex number that stands for a direction.
struct ZPhasor {
    float real, imaginary;
};

// The phasor of length 1 for a direction within −1/2 … 1/2.
inline ZPhasor ZGetPhasor(double turn) {
    const auto angle = static_cast<float>(2 * std::numbers::pi * turn);
    // A quarter of the angle needs few terms; squaring doubles it twice.
    const double x = angle / 4.0, x2 = x * x;
    double sine = 1 - x2 / 110, cosine = 1 - x2 / 132;
    for (const int term : {72, 42, 20, 6}) sine = 1 - x2 / term * sine;
    for (const int term : {90, 56, 30, 12, 2}) cosine = 1 - x2 / term * cosine;
    sine *= x;
    for (int doubling = 0; doubling < 2; ++doubling) {
        const double both = cosine * sine;
        cosine = cosine * cosine - sine * sine;
        sine = 2 * both;
    }
    return {static_cast<float>(cosine), static_cast<float>(sine)};
}
