#pragma once

#include <algorithm>

#include "dsp/vector.h"

// Splits a block into step(start, length) of at most ZPieceSize samples: short enough that the waves and
// gains of a piece fit into local arrays, long enough for loops that the compiler turns into vector
// instructions.
constexpr int ZPieceSize = 64;

template <typename Step>
void ZForEachPiece(int count, Step step) {
    for (int start = 0; start < count; start += ZPieceSize) step(start, std::min(ZPieceSize, count - start));
}

// Multiplies a piece of a block, which begins at `start`, by a gain or parameter that moves along a line over
// the whole block.
template <typename Ramp>
void ZApplyRamp(const Ramp& ramp, float* samples, int start, int count) {
    ZVectorMultiplyRamp(samples, samples, count, static_cast<float>(ramp.start + start * ramp.step),
                        static_cast<float>(ramp.step));
}
