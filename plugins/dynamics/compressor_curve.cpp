#include "plugins/dynamics/compressor_curve.h"

#include <cmath>
#include <numbers>

// The loops over the levels are worth the compiler's full effort.
#pragma GCC optimize("O3")

void ZCompressorCurve::Set(double threshold, double ratio, Knee kneeType, double kneeSize, bool maximize) {
    isDrawn = false;
    // The line meets a compressor that works in decibels at the threshold and at full scale.
    const double fullScale = std::pow(threshold, 1 - 1 / ratio);
    const double slope = threshold < 1 ? (fullScale - threshold) / (1 - threshold) : 1;
    above = {slope, threshold - slope * threshold};
    makeUp = maximize ? 1 / fullScale : 1;

    kneeStart = kneeEnd = threshold;
    isRound = false;
    knee = above;
    // So small a bend is inaudible, and its circle larger than what numbers can tell apart.
    if (kneeType == Knee::Hard || kneeSize <= 0 || 1 - slope < 1e-9) return;

    // As far along the one line as along the other.
    kneeStart = std::max(threshold - kneeSize / 4 * std::numbers::sqrt2 / 2, 1e-20);
    kneeEnd = threshold + (threshold - kneeStart) * std::numbers::sqrt2 / std::sqrt(1 + slope * slope);
    const double endLevel = slope * kneeEnd + above.offset;
    const double kneeSlope = (endLevel - kneeStart) / (kneeEnd - kneeStart);
    knee = {kneeSlope, kneeStart - kneeSlope * kneeStart};
    if (kneeType == Knee::Linear) return;

    // The circle that touches both lines: its centre lies where the verticals on their ends meet.
    isRound = true;
    centreX = (slope * (endLevel - 2 * kneeStart) + kneeEnd) / (1 - slope);
    centreY = 2 * kneeStart - centreX;
    squaredRadius = 2 * (centreX - kneeStart) * (centreX - kneeStart);
}

void ZCompressorCurve::SetDrawn(const ZEnvelope& envelope) {
    isDrawn = true;
    makeUp = 1;
    drawing.Build(envelope);
}

void ZCompressorCurve::ComputeGains(const double* levels, float* gains, int count) {
    if (isDrawn) {
        for (int i = 0; i < count; ++i) {
            const double root = std::sqrt(levels[i]);
            drawing.Rewind(root);
            const double drawn = drawing.GetValue(root);
            gains[i] = levels[i] > 1e-20 ? static_cast<float>(drawn * drawn / levels[i]) : 1;
        }
        return;
    }
    // Everything is computed and then chosen from, which the compiler can do for several levels at once.
    const ZCompressorCurve curve = *this;
}
