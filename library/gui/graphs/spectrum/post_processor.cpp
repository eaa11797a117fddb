#include "gui/graphs/spectrum/post_processor.h"

#include <cmath>

#include "dsp/vector.h"
#include "values/rounding.h"

namespace {

constexpr double OctavesPerPoint = 0.0097322265625;
constexpr double SmallestRadius = 3;

}  // namespace

void ZSpectrumPostProcessor::SetSettings(const Settings& newSettings) {
    if (newSettings == settings) return;
    settings = newSettings;
    for (int i = 0; i < ZSpectrum::PointCount; ++i) {
        const double decibels = settings.gain + settings.slope * OctavesPerPoint * i;
        factors[i] = static_cast<float>(std::pow(10, decibels / 20));
    }
    const double radius = ZRoundHalfUp(settings.smoothness * ZSpectrum::PointCount);
    smoother.SetRadius(radius < SmallestRadius ? 0 : radius);
}

void ZSpectrumPostProcessor::Process(ZSpectrum& spectrum) {
    float* const values = spectrum.data();
    analyzer.ApplyPrefilter(spectrum);
    ZVectorMultiply(values, values, factors.data(), ZSpectrum::PointCount);
    if (settings.maximizedSmoothing)
        smoother.ProcessMaximum(values, values, ZSpectrum::PointCount);
    else
        smoother.Process(values, values, ZSpectrum::PointCount, true);
}
