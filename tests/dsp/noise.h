#pragma once

#include <vector>

// White noise from -1 to 1, the same in every run.
inline std::vector<float> MakeNoise(int count) {
    std::vector<float> noise(count);
    unsigned state = 1;
    for (float& sample : noise) sample = int(state = state * 1664525 + 1013904223) * 0x1p-31f;
    return noise;
}
