#include "dsp/saturator.h"

#include <cmath>
#include <numbers>

namespace {

using std::numbers::pi;

// The slope of every curve is 1 where it leaves the straight line.
constexpr struct {
    double drive, scale;
} Knees[ZSoftSaturator::ShapeCount] = {
    {pi / 2, 2 / pi},   {1.1941918983186133, 0.837386354243376}, {1, 0.5}, {1, 1}, {pi, 1 / pi}, {3, 1.0 / 3},
    {2 * pi, 0.5 / pi},
};

}  // namespace

void ZSoftSaturator::SetShape(int newShape, double newThreshold) {
    shape = std::clamp(newShape, 0, ShapeCount - 1);
    threshold = std::clamp(newThreshold, 0.0, 1.0);
    const double range = 1 - threshold;
    drive = Knees[shape].drive / (range > 0 ? range : 1);
    scale = Knees[shape].scale * range;
    normaliser = 1 / (Curve(range) + threshold);
}

double ZSoftSaturator::Bend(double x) const {
    const double level = std::abs(x);
    if (level >= 1) return std::copysign(1, x);
    return std::copysign((Curve(level - threshold) + threshold) * normaliser, x);
}

void ZSoftSaturator::Blend(float* samples, int count, double amount, double step,
                           double evenHarmonics) const {
    for (int i = 0; i < count; ++i) {
        const double x = samples[i];
        samples[i] = static_cast<float>(x + (amount + i * step) * GetBend(x, evenHarmonics));
    }
}

double ZSoftSaturator::Curve(double excess) const {
    const double x = drive * excess;
    switch (shape) {
        case 0:
            return scale * std::sin(x);
        case 1:
            return scale * (x - 0.15 * x * x - 0.15 * x * x * x);
        case 2:
            return scale * (1 - (x - 1) * (x - 1));
        case 3:
            return excess / (x * x + 1);
        case 4:
            return scale * std::tanh(x);
        case 5:
            return scale * x * (x * x + 27) / (9 * x * x + 27);
        default:
            return scale * std::atan(x);
    }
}
