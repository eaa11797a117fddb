#pragma once

#include <algorithm>

// Splits a block into step(start, length) of at most ZPieceSize samples: short enough that the waves and
// gains of a piece fit into local arrays, long enough for loops that the compiler turns into vector
// instructions.
constexpr int ZPieceSize = 64;

template <typename Step>
void ZForEachPiece(int count, Step step) {
    for (int start = 0; start < count; start += ZPieceSize) step(start, std::min(ZPieceSize, count - start));
}
