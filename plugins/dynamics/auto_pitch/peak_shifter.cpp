#include "plugins/dynamics/auto_pitch/peak_shifter.h"

#include <cmath>
#include <complex>
#include <numbers>

#include "dsp/vector.h"
#include "values/rounding.h"

// The loops over the bins are worth the compiler's full effort.
#pragma GCC optimize("O3")

namespace {

using Complex = std::complex<double>;

// Only the phase is left.
Complex GetPhasor(double real, double imaginary) {
    const double length = std::sqrt(real * real + imaginary * imaginary);
    return {real / length, imaginary / length};
}

}  // namespace

void ZPitchFFTPeak::Initialize(double newOverlapFactor, double sampleRate, int size) {
    ZPitchFFTBase::Initialize(newOverlapFactor, sampleRate, size);
    const int binCount = size / 2;
    peakBins.reserve(binCount);
    for (ZList<float>* list : {&envelope, &levels, &formantGains}) list->assign(binCount, 0);
    moved.SetCount(binCount);
    formerMoved.SetCount(binCount);
    ResetPhases();
}

void ZPitchFFTPeak::ResetPhases() {
    std::fill(moved.begin(), moved.end(), Bin());
    wasSilent = false;
}

void ZPitchFFTPeak::AddShifted(float* spectrum, double ratio, const Formants& formants, float gain) {
    const bool isSilent = GetLargestMagnitude() < 1;
    if (wasSilent && !isSilent) ResetPhases();
    wasSilent = isSilent;

    FindPeaks();
    ComputeEnvelope();
    std::copy(moved.begin(), moved.end(), formerMoved.begin());
    std::fill(levels.begin(), levels.end(), 0.0f);
    std::fill(formantGains.begin(), formantGains.end(), 0.0f);
    int begin = 1;
    for (int i = 0; i < peakBins.Count(); ++i) {
        const bool isLast = i + 1 == peakBins.Count();
        const int end = isLast ? magnitudes.Count() : FindBorder(peakBins[i], peakBins[i + 1]);
        if (!MoveRegion(peakBins[i], begin, end, ratio, formants)) break;
        begin = end;
    }
    for (int bin = 1; bin < magnitudes.Count(); ++bin) {
        const float level = gain * formantGains[bin];
        spectrum[2 * bin] += level * moved[bin].real;
        spectrum[2 * bin + 1] += level * moved[bin].imaginary;
    }
}

void ZPitchFFTPeak::FindPeaks() {
    peakBins.Truncate(0);
    const float* const magnitude = magnitudes.data();
    for (int bin = 2; bin < magnitudes.Count() - 2; ++bin) {
        const float level = magnitude[bin];
        if (level > magnitude[bin - 1] && level > magnitude[bin + 1] && level > magnitude[bin - 2] &&
            level > magnitude[bin + 2])
            peakBins.push_back(bin);
    }
}

int ZPitchFFTPeak::FindBorder(int peak, int nextPeak) const {
    const auto begin = magnitudes.begin();
    return static_cast<int>(std::min_element(begin + peak + 1, begin + nextPeak) - begin);
}

void ZPitchFFTPeak::ComputeEnvelope() {
    std::copy(magnitudes.begin(), magnitudes.end(), envelope.begin());
    constexpr auto tiny = static_cast<float>(ZAntiDenormal);
    // Down and up again, so that nothing moves sideways.
    for (const float memory : {0.7f, 0.5f, 0.3f}) {
        float level = 0;
        for (int bin = envelope.Count() - 1; bin >= 0; --bin)
            envelope[bin] = level = (1 - memory) * envelope[bin] + tiny + memory * level;
        level = 0;
        for (float& value : envelope) value = level = memory * value + tiny + memory * level;
    }
}

bool ZPitchFFTPeak::MoveRegion(int peak, int begin, int end, double ratio, const Formants& formants) {
    const int binCount = magnitudes.Count();
    const int target = static_cast<int>(ZRoundHalfUp(ratio * peak));
    const int way = target - peak;
    if (end + way > binCount) return false;

    const double turn = ratio * GetFrequency(peak) / binWidth / overlapFactor;
    const Complex rotation = std::polar(1.0, 2 * std::numbers::pi * (turn - std::round(turn))) *
                             GetPhasor(formerMoved[target].real, formerMoved[target].imaginary) *
                             GetPhasor(current[2 * peak], -current[2 * peak + 1]);
    const auto real = static_cast<float>(rotation.real()), imaginary = static_cast<float>(rotation.imag());
    for (int bin = std::max(begin, 1 - way); bin < end; ++bin) {
        const int to = bin + way;
        const double place = formants.factor * (formants.keep * to + (1 - formants.keep) * bin);
        const float wanted = envelope[std::min(static_cast<int>(place), binCount - 1)];
        const float formantGain = std::min(wanted / envelope[bin], 4.0f);
        const float level = magnitudes[bin] * formantGain;
        if (!(level > levels[to])) continue;
        levels[to] = level;
        formantGains[to] = formantGain;
        const float sourceReal = current[2 * bin], sourceImaginary = current[2 * bin + 1];
        moved[to] = {sourceReal * real - sourceImaginary * imaginary,
                     sourceReal * imaginary + sourceImaginary * real};
    }
    return true;
}
