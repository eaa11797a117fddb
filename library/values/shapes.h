#pragma once

#include "values/enum.h"

// The built-in shapes of the signal generator, in the order in which a shape position runs through them: 5 is
// "Sine", 5.25 is three quarters "Sine" and one quarter "Harmonics".
enum class ZSignalShape {
    Exponential,
    Triangle,
    SinePower8,
    SinePower4,
    SineSquare,
    Sine,
    Harmonics,
    MoreHarmonics,
    Disharmonics,
    SineSquareRoot,
    Sine4Root,
    Rectangle,
    Saw,
    FullSaw,
    Noise,
    Mess,
};
template <>
inline constexpr auto ZEnumNames<ZSignalShape> = std::array{
    "Exponential",    "Triangle",     "Sine power 8",     "Sine power 4", "Sine square", "Sine", "Harmonics",
    "More harmonics", "Disharmonics", "Sine square root", "Sine 4-root",  "Rectangle",   "Saw",  "Full saw",
    "Noise",          "Mess"};

inline constexpr int ZLastShape = ZEnum<ZSignalShape>::Count - 1;

// The two neighbours that a position lies between: shape `index` and, with the weight `fraction`, the next
// one.
struct ZShapeSplit {
    int index;
    double fraction;
};
constexpr ZShapeSplit ZSplitShape(double position) {
    if (position >= ZLastShape) return {ZLastShape - 1, 1};
    if (!(position > 0)) return {0, 0};
    const int index = static_cast<int>(position);
    return {index, position - index};
}
