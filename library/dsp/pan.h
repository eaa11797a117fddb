#pragma once

// Moves a stereo sound to a position from −1 (left) to 1 (right). The side that it moves to keeps its own
// sound and gets what the other side loses. An output may be one of the inputs.

void ZApplyPanConstant(float* outLeft, float* outRight, const float* inLeft, const float* inRight, int count,
                       float gain, float position);
// Adds the moved sound to the outputs.
void ZApplyPanConstantAdd(float* outLeft, float* outRight, const float* inLeft, const float* inRight,
                          int count, float gain, float position);

// Gain and position run along lines: sample i gets start + i · step.
struct ZPanRamp {
    float gain, gainStep;
    float position, positionStep;
};
void ZApplyPanRamp(float* outLeft, float* outRight, const float* inLeft, const float* inRight, int count,
                   ZPanRamp ramp);
void ZApplyPanRampAdd(float* outLeft, float* outRight, const float* inLeft, const float* inRight, int count,
                      ZPanRamp ramp);
