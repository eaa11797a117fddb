#include "dsp/pan.h"

#include <algorithm>

#include "dsp/vector.h"

namespace {

// In the order of the parameters of ZVectorMatrix2x2.
struct Weights {
    float leftToLeft, rightToLeft, leftToRight, rightToRight;
};

inline Weights GetWeights(float gain, float position) {
    const float toLeft = std::max(-position, 0.0f), toRight = std::max(position, 0.0f);
    return {gain * (1 - toRight), gain * toLeft, gain * toRight, gain * (1 - toLeft)};
}

template <bool add>
void Pan(float* outLeft, float* outRight, const float* inLeft, const float* inRight, int count,
         ZPanRamp ramp) {
#pragma GCC ivdep
    for (int i = 0; i < count; ++i) {
        const auto time = static_cast<float>(i);
        const auto [a, b, c, d] =
            GetWeights(ramp.gain + time * ramp.gainStep, ramp.position + time * ramp.positionStep);
        const float left = inLeft[i] * a + inRight[i] * b, right = inLeft[i] * c + inRight[i] * d;
        outLeft[i] = add ? outLeft[i] + left : left;
        outRight[i] = add ? outRight[i] + right : right;
    }
}

}  // namespace

void ZApplyPanConstant(float* outLeft, float* outRight, const float* inLeft, const float* inRight, int count,
                       float gain, float position) {
    const auto [a, b, c, d] = GetWeights(gain, position);
    ZVectorMatrix2x2(outLeft, outRight, inLeft, inRight, count, a, b, c, d);
}

void ZApplyPanConstantAdd(float* outLeft, float* outRight, const float* inLeft, const float* inRight,
                          int count, float gain, float position) {
    const auto [a, b, c, d] = GetWeights(gain, position);
    ZVectorMatrix2x2Accumulate(outLeft, outRight, inLeft, inRight, count, a, b, c, d);
}

void ZApplyPanRamp(float* outLeft, float* outRight, const float* inLeft, const float* inRight, int count,
                   ZPanRamp ramp) {
    Pan<false>(outLeft, outRight, inLeft, inRight, count, ramp);
}

void ZApplyPanRampAdd(float* outLeft, float* outRight, const float* inLeft, const float* inRight, int count,
                      ZPanRamp ramp) {
    Pan<true>(outLeft, outRight, inLeft, inRight, count, ramp);
}
