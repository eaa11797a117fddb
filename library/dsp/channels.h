#pragma once

#include <algorithm>
#include <span>

#include "dsp/vector.h"

// The offset of a channel when all are spread over `width`: −width / 2 and width / 2 for two channels.
inline double ZSpreadChannel(int channel, int channelCount, double width) {
    if (channelCount < 2) return 0;
    const double lowest = -width / channelCount * (channelCount / 2);
    return lowest + width / (channelCount - 1) * channel;
}

// The channel in which to look for a pitch: the first one, unless another one is far louder, since an
// instrument may be connected to the second input only.
inline int ZFindHeardChannel(std::span<const float> levels) {
    const float least = 0.1f * *std::max_element(levels.begin(), levels.end());
    return static_cast<int>(
        std::find_if(levels.begin(), levels.end(), [=](float level) { return !(level < least); }) -
        levels.begin());
}

// Conversion between left/right and mid/side. An output may be the same buffer as an input.

// mid = (left + right) / 2, side = (left − right) / 2
inline void ZLeftRightToMidSide(float* outMid, float* outSide, const float* inLeft, const float* inRight,
                                int count) {
    ZVectorMatrix2x2(outMid, outSide, inLeft, inRight, count, 0.5f, 0.5f, 0.5f, -0.5f);
}

// left = mid + side, right = mid − side
inline void ZMidSideToLeftRight(float* outLeft, float* outRight, const float* inMid, const float* inSide,
                                int count) {
    ZVectorMatrix2x2(outLeft, outRight, inMid, inSide, count, 1, 1, 1, -1);
}
