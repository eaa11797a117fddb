#pragma once

#include "dsp/pieces.h"
#include "dsp/vector.h"

// Multiplies a piece of a block, which begins at `start`, by a gain or parameter that moves along a line over
// the whole block.
template <typename Ramp>
void ZApplyRamp(const Ramp& ramp, float* samples, int start, int count) {
    ZVectorMultiplyRamp(samples, samples, count, static_cast<float>(ramp.start + start * ramp.step),
                        static_cast<float>(ramp.step));
}
