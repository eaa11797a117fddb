#include "dsp/meter_levels.h"

#include <cmath>

#include "dsp/vector.h"
#include "values/rounding.h"

namespace {

constexpr double ReleaseSeconds = 0.3;  // of the energy
constexpr double HoldSeconds = 2;

}  // namespace

void ZMeterLevels::SetSampleRate(double rate) {
    releaseLength = ReleaseSeconds * rate;
    holdLength = ZTruncate<int>(HoldSeconds * rate);
    releasedCount = 0;
    release = 1;
}

void ZMeterLevels::Reset() {
    ResetBars();
    maximum = 0;
}

double ZMeterLevels::GetRelease(int count) {
    if (count != releasedCount) {
        releasedCount = count;
        release = releaseLength > 0 ? std::exp(-count / releaseLength) : 0;
    }
    return release;
}

void ZMeterLevels::AddPeak(int index, double peak, int count) {
    if (!(peak > 0 && std::isfinite(peak * peak))) peak = 0;

    Bar& bar = bars[index];
    bar.energy = std::max(peak * peak, GetRelease(count) * bar.energy) + 1e-15;
    bar.heldFor += count;
    if (peak > bar.heldPeak || bar.heldFor >= holdLength) {
        bar.heldPeak = peak;
        bar.heldFor = 0;
    }

    if (maximumOutdated) {
        maximum = 0;
        maximumOutdated = false;
    }
    if (peak > maximum) maximum = peak;
}

void ZMeterLevels::AddSamples(int bar, const float* samples, int count) {
    AddPeak(bar, ZVectorMaxAbs(samples, count), count);
}

double ZMeterLevels::GetLevel(int bar) const {
    return std::sqrt(bars[bar].energy.Get());
}
