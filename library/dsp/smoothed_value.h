#pragma once

#include <cmath>

// A number that the audio follows without a jump: each block moves along a straight line from where the last
// one ended to the present target.
struct ZSmoothedValue {
    double target = 0;
    double last = 0;  // where the previous block ended

    // Sample i of the block gets start + i · step. False when nothing moves: start is then the value of the
    // whole block.
    bool PrepareRamp(int count, double* start, double* step) {
        const bool moves = count > 0 && std::abs(target - last) >= 1e-50;
        *start = last;
        *step = moves ? (target - last) / count : 0;
        if (moves) last = target;
        return moves;
    }
};
