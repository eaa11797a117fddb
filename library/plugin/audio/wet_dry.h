#pragma once

#include <algorithm>
#include <cmath>

#include "plugin/parameters/parameter_info.h"

// One parameter for two levels. From 0 to 1 the wet sound comes in, from there to 2 the dry one goes out;
// below 0 the wet sound is inverted.
inline double ZGetWetLevel(double mix) {
    return std::clamp(mix, -1.0, 1.0);
}
inline double ZGetDryLevel(double mix) {
    return std::min(2 - std::abs(mix), 1.0);
}
extern const ZParameterText ZDisplayWetDry;  // 1.5 = "100.00% wet, 50.00% dry"
