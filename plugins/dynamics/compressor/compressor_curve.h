#pragma once

#include "dsp/curves/envelope_computer.h"

// How loud a steady sound leaves a compressor: unchanged up to the threshold, along a flatter line above it,
// with a knee between them; or as the user drew it. Levels are linear amplitudes.
class ZCompressorCurve {
public:
    enum class Knee { Hard, Linear, Soft };

    // The knee size is 0 … 1. With `maximize`, full scale stays where it is and all the rest gets louder.
    void Set(double newThreshold, double ratio, Knee kneeType, double kneeSize, bool maximize);
    // The user's drawing, whose axes are square roots of levels. If used, it replaces the computed curve.
    void SetDrawing(const ZEnvelope& envelope, bool isUsed);

    // The curve without its knee, as a drawing from which the user can start.
    struct Corners {
        void Draw(ZEnvelope& envelope) const;
        // Whether an envelope still is this drawing.
        bool AreIn(const ZEnvelope& envelope) const;

        double x = 0.5, y = 0.5, end = 1;  // a straight line
    };
    Corners GetCorners() const;

    bool IsDrawn() const { return isDrawn; }
    // Whether quiet sounds can get much louder.
    bool CanLift() const { return isDrawn || makeUp > 1; }
    // The output level for an input level, by the computed curve.
    double GetOutput(double level) const;
    // The gain for a sound of each level.
    void ComputeGains(const double* levels, float* gains, int count);
    double GetGainAt(double level);
    // The gain without the make-up gain.
    double GetReduction(double level);

private:
    // level → slope · level + offset
    struct Line {
        double slope = 1, offset = 0;
    };
    double GetGain(double level) const;

    double threshold = 1;
    double makeUp = 1;
    Line above;

    double kneeStart = 1, kneeEnd = 1;
    bool isRound = false;
    Line knee;  // unless it is round
    double centreX = 0, centreY = 0, squaredRadius = 0;

    bool isDrawn = false;
    ZEnvelopeComputer drawing;
};
