#include "gui/graphs/spectrum/spectrum_levels.h"

#include <cmath>
#include <numbers>

namespace {

constexpr int LastPoint = ZSpectrum::PointCount - 1;
constexpr float Silence = 1e-10f;
constexpr float PeakRange = 20;  // dB

}  // namespace

ZSpectrumLevels::ZSpectrumLevels(const ZSpectrum& spectrum, int lowestdB)
    : range(static_cast<float>(-lowestdB)) {
    const float scale = 20 / std::numbers::ln10_v<float> / range;
    // With the arguments of max in this order, NaN counts as silence.
    for (int i = 0; i <= LastPoint; ++i) levels[i] = 1 + scale * std::log(std::max(Silence, spectrum[i]));
}

double ZSpectrumLevels::Read(double x, const ZGraphMapping& columns) const {
    const double pointsPerColumn = columns.visible.Width() * ZSpectrum::PointCount / (columns.length + 1);
    const double position = ZGraphRange().Clamp(x) * LastPoint;
    if (pointsPerColumn > 3) {
        const int point = static_cast<int>(position), reach = static_cast<int>(pointsPerColumn) / 2;
        return *std::max_element(levels.begin() + std::max(point - reach, 0),
                                 levels.begin() + std::min(point + reach, LastPoint) + 1);
    }
    const int left = std::min(static_cast<int>(position), LastPoint - 1);
    if (pointsPerColumn > 1) return std::max(levels[left], levels[left + 1]);
    return levels[left] + (levels[left + 1] - levels[left]) * (position - left);
}

ZList<ZSpectrumLevels::Peak> ZSpectrumLevels::FindPeaks() const {
    const float threshold = std::ranges::max(levels) - PeakRange / range;
    ZList<Peak> peaks;
    for (int i = 2; i <= LastPoint - 2; ++i) {
        if (levels[i] > std::max({threshold, levels[i - 2], levels[i - 1], levels[i + 1], levels[i + 2]}))
            peaks.Add({GetPeakFrequency(i), levels[i]});
    }
    std::ranges::stable_sort(peaks, std::greater(), &Peak::level);
    peaks.Truncate(MaxPeakCount);
    return peaks;
}

// The vertex of the parabola through the point and its neighbours.
double ZSpectrumLevels::GetPeakFrequency(int point) const {
    const double rise = levels[point] - levels[point - 1], fall = levels[point] - levels[point + 1];
    return ZSpectrum::GetFrequency(point + (rise - fall) / (2 * (rise + fall)));
}
