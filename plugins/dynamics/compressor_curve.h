#pragma once

#include "dsp/envelope_computer.h"

// How loud a steady sound leaves a compressor: unchanged up to the threshold, along a flatter line above it,
// with a knee between them; or as the user drew it. Levels are linear amplitudes.
class ZCompressorCurve {
public:
    enum class Knee { Hard, Linear, Soft };

    // With `maximize`, full scale stays where it is, and everything below gets louder.
    void Set(double newThreshold, double ratio, Knee newKnee, double kneeSize, bool maximize);
    // Both axes of the drawing hold the root of the level.
    void SetDrawn(const ZEnvelope& envelope);

    // By what to multiply a sound of each level.
    void ComputeGains(const double* levels, float* gains, int count);
    // What becomes of a level.
    double GetLevel(double level);
    // The gain without what makes everything louder.
    double GetReduction(double level);

private:
    // Above the threshold a sound follows slope · level + offset.
    struct Line {
        double slope = 1, offset = 0;
    };

    bool isDrawn = false;
    ZEnvelopeComputer drawing;

    double makeUp = 1;
    double kneeStart = 1, kneeEnd = 1;
    Line above;
    bool isRound = false;
    Line knee;  // unless it is round
    double centreX = 0, centreY = 0, squaredRadius = 0;
};
