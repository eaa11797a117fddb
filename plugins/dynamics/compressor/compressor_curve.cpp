#include "plugins/dynamics/compressor/compressor_curve.h"

#include <cmath>
#include <numbers>

void ZCompressorCurve::Set(double newThreshold, double ratio, Knee kneeType, double kneeSize, bool maximize) {
    threshold = newThreshold;
    // At the threshold and at full scale the line meets a curve that is straight in decibels.
    const double fullScale = std::pow(threshold, 1 - 1 / ratio);
    const double slope = threshold < 1 ? (fullScale - threshold) / (1 - threshold) : 1;
    above = {slope, threshold - slope * threshold};
    makeUp = maximize ? 1 / fullScale : 1;

    kneeStart = kneeEnd = threshold;
    isRound = false;
    // The knee of lines that hardly differ cannot be heard, and its circle would be too large to compute
    // with.
    if (kneeType == Knee::Hard || kneeSize <= 0 || 1 - slope < 1e-9) return;

    // The knee reaches equally far along both lines.
    kneeStart = std::max(threshold - kneeSize / 4 / std::numbers::sqrt2, 1e-20);
    kneeEnd = threshold + (threshold - kneeStart) * std::numbers::sqrt2 / std::sqrt(1 + slope * slope);
    const double width = kneeEnd - kneeStart;
    const double height = above.slope * kneeEnd + above.offset - kneeStart;
    knee = {height / width, kneeStart - height / width * kneeStart};
    if (kneeType == Knee::Linear) return;

    // The lines below and above the knee are tangents of its circle, whose centre therefore lies where the
    // perpendiculars to them meet.
    isRound = true;
    const double distance = (width + slope * height) / (1 - slope);
    centreX = kneeStart + distance;
    centreY = kneeStart - distance;
    squaredRadius = 2 * distance * distance;
}

// Builds even a drawing that is not used, so that automation can switch it on in a block without allocating.
void ZCompressorCurve::SetDrawing(const ZEnvelope& envelope, bool isUsed) {
    isDrawn = isUsed;
    drawing.Build(envelope);
}

ZCompressorCurve::Corners ZCompressorCurve::GetCorners() const {
    return {std::sqrt(threshold), std::sqrt(makeUp * threshold),
            std::sqrt(makeUp * (above.slope + above.offset))};
}

void ZCompressorCurve::Corners::Draw(ZEnvelope& envelope) const {
    envelope.points.clear();
    envelope.AddEndPoints(0, end);
    envelope.points[0].flags |= ZEnvelope::Point::FixedY;
    envelope.points.InsertAt(1, {.x = x, .y = y});
}

bool ZCompressorCurve::Corners::AreIn(const ZEnvelope& envelope) const {
    const ZList<ZEnvelope::Point>& points = envelope.points;
    const auto isAt = [](const ZEnvelope::Point& point, double pointX, double pointY) {
        return std::abs(point.x - pointX) < 1e-9 && std::abs(point.y - pointY) < 1e-9 && point.c == 0 &&
               point.SmoothX1 == 0 && point.SmoothX2 == 0 && point.Type == ZControlPointType::Mode2;
    };
    return points.Count() == 3 && isAt(points[0], 0, 0) && isAt(points[1], x, y) && isAt(points[2], 1, end);
}

// Computes all alternatives and then selects one, so that the compiler can vectorise the loop.
inline double ZCompressorCurve::GetGain(double level) const {
    const double x = level - centreX;
    const double circle = centreY + std::sqrt(std::abs(squaredRadius - x * x));
    const double line = above.slope + above.offset / level;
    const double bend = isRound ? circle / level : knee.slope + knee.offset / level;
    return makeUp * (level >= kneeEnd ? line : level > kneeStart ? bend : 1);
}

double ZCompressorCurve::GetOutput(double level) const {
    return level * GetGain(level);
}

void ZCompressorCurve::ComputeGains(const double* levels, float* gains, int count) {
    if (!isDrawn) {
        for (int i = 0; i < count; ++i) gains[i] = static_cast<float>(GetGain(levels[i]));
        return;
    }
    for (int i = 0; i < count; ++i) gains[i] = static_cast<float>(std::sqrt(levels[i]));
    drawing.Map(gains, count);
    for (int i = 0; i < count; ++i)
        gains[i] = levels[i] > 1e-20 ? static_cast<float>(gains[i] * gains[i] / levels[i]) : 1;
}

double ZCompressorCurve::GetGainAt(double level) {
    float gain;
    ComputeGains(&level, &gain, 1);
    return gain;
}

double ZCompressorCurve::GetReduction(double level) {
    return isDrawn ? GetGainAt(level) : GetGainAt(level) / makeUp;
}
