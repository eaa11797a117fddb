#pragma once

#include <algorithm>

#include "dsp/signal_generator.h"
#include "dsp/vector.h"

// Loads a shape that settings hold as an element of this name. States of former versions hold only the
// position among the built-in shapes, as an attribute of the same name.
void ZLoadShape(ZSignalGenerator& shape, ZXMLItem& settings, const ZString& name);

// Splits a block into step(start, length) of at most ZPieceSize samples: short enough that the waves and
// gains of a piece fit into local arrays, long enough for loops that the compiler turns into vector
// instructions.
constexpr int ZPieceSize = 64;

template <typename Step>
void ZForEachPiece(int count, Step step) {
    for (int start = 0; start < count; start += ZPieceSize) step(start, std::min(ZPieceSize, count - start));
}

// A feedback would keep a sample that is no number for ever: silences a piece that holds one.
inline void ZSilenceInvalid(float* samples, int count) {
    if (!std::isfinite(ZVectorSum(samples, count))) std::fill_n(samples, count, 0.0f);
}
