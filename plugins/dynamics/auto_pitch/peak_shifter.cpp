#include "plugins/dynamics/auto_pitch/peak_shifter.h"

#include <cmath>
#include <complex>
#include <numbers>

#include "dsp/turns.h"
#include "dsp/vector.h"

// The loops over the bins are worth the compiler's full effort.
#pragma GCC optimize("O3")

namespace {

using Complex = std::complex<double>;

// The phase of a value, as a number of length 1.
Complex GetPhasor(Complex value) {
    return value / std::sqrt(value.real() * value.real() + value.imag() * value.imag());
}

// level = gain · value + memory · level. Four values at a time, so that only every fourth waits for the
// level.
template <typename Iterator>
void Smooth(Iterator values, int count, float gain, float memory) {
    const auto input = [&](int i) { return gain * values[i] + static_cast<float>(ZAntiDenormal); };
    const float memory2 = memory * memory, memory3 = memory2 * memory, memory4 = memory2 * memory2;
    float level = 0;
    int i = 0;
    for (; i + 4 <= count; i += 4) {
        const float first = input(i);
        const float second = input(i + 1) + memory * first;
        const float third = input(i + 2) + memory * second;
        const float fourth = input(i + 3) + memory * third;
        values[i] = first + memory * level;
        values[i + 1] = second + memory2 * level;
        values[i + 2] = third + memory3 * level;
        values[i + 3] = level = fourth + memory4 * level;
    }
    for (; i < count; ++i) values[i] = level = input(i) + memory * level;
}

}  // namespace

void ZPitchFFTPeak::Initialize(double newOverlapFactor, double sampleRate, int size) {
    ZPitchFFTBase::Initialize(newOverlapFactor, sampleRate, size);
    const int binCount = size / 2;
    peakBins.reserve(binCount);
    moves.reserve(binCount);
    envelope.assign(binCount, 0);
    // With a place behind the bins for whatever is not the loudest.
    for (ZList<float>* list : {&levels, &formantGains}) list->assign(binCount + 1, 0);
    moved.SetCount(binCount + 1);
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
    PlanMoves(ratio);
    std::fill(levels.begin(), levels.end(), 0.0f);
    std::fill(formantGains.begin(), formantGains.end(), 0.0f);
    int begin = 1;
    for (int i = 0; i < peakBins.Count(); ++i) {
        const bool isLast = i + 1 == peakBins.Count();
        const int end = isLast ? magnitudes.Count() : FindBorder(peakBins[i], peakBins[i + 1]);
        if (end + moves[i].way > magnitudes.Count()) break;
        MoveRegion(begin, end, moves[i], formants);
        begin = end;
    }
    for (int bin = 1; bin < magnitudes.Count(); ++bin) {
        const float level = gain * formantGains[bin];
        spectrum[2 * bin] += level * moved[bin].real;
        spectrum[2 * bin + 1] += level * moved[bin].imaginary;
    }
}

void ZPitchFFTPeak::FindPeaks() {
    // Without a branch, which noise would make a guess.
    peakBins.resize(magnitudes.size());
    const float* const magnitude = magnitudes.data();
    int count = 0;
    for (int bin = 2; bin < magnitudes.Count() - 2; ++bin) {
        const float around = std::max(std::max(magnitude[bin - 2], magnitude[bin - 1]),
                                      std::max(magnitude[bin + 1], magnitude[bin + 2]));
        peakBins[count] = bin;
        count += magnitude[bin] > around;
    }
    peakBins.Truncate(count);
}

int ZPitchFFTPeak::FindBorder(int peak, int nextPeak) const {
    const auto begin = magnitudes.begin();
    return static_cast<int>(std::min_element(begin + peak + 1, begin + nextPeak) - begin);
}

void ZPitchFFTPeak::ComputeEnvelope() {
    std::copy(magnitudes.begin(), magnitudes.end(), envelope.begin());
    // Down and up again, so that nothing moves sideways.
    for (const float memory : {0.7f, 0.5f, 0.3f}) {
        Smooth(envelope.rbegin(), envelope.Count(), 1 - memory, memory);
        Smooth(envelope.begin(), envelope.Count(), memory, memory);
    }
}

// In short loops of their own, in which the processor works on several peaks at once.
void ZPitchFFTPeak::PlanMoves(double ratio) {
    moves.resize(peakBins.size());
    const double turnPerHertz = ratio / binWidth / overlapFactor;
    for (int i = 0; i < peakBins.Count(); ++i)
        moves[i].turn = ZWrapTurn(turnPerHertz * GetFrequency(peakBins[i]));
    for (int i = 0; i < peakBins.Count(); ++i) {
        const int peak = peakBins[i], target = static_cast<int>(ratio * peak + 0.5);
        const Bin former = moved[std::min(target, magnitudes.Count() - 1)];
        const Complex rotation =
            Complex(std::polar(1.0f, static_cast<float>(2 * std::numbers::pi * moves[i].turn))) *
            GetPhasor(Complex(former.real, former.imaginary) *
                      Complex(current[2 * peak], -current[2 * peak + 1]));
        moves[i].way = target - peak;
        moves[i].rotation = {static_cast<float>(rotation.real()), static_cast<float>(rotation.imag())};
    }
}

void ZPitchFFTPeak::MoveRegion(int begin, int end, const Move& move, const Formants& formants) {
    const int binCount = magnitudes.Count(), way = move.way;
    const auto [real, imaginary] = move.rotation;
    for (int bin = std::max(begin, 1 - way); bin < end; ++bin) {
        const int to = bin + way;
        const double source = formants.factor * (formants.keep * to + (1 - formants.keep) * bin);
        const float wanted = envelope[std::min(static_cast<int>(source), binCount - 1)];
        const float formantGain = std::min(wanted / envelope[bin], 4.0f);
        const float level = magnitudes[bin] * formantGain;
        // Without a branch, which would be a guess.
        const int place = level > levels[to] ? to : binCount;
        levels[place] = level;
        formantGains[place] = formantGain;
        const float sourceReal = current[2 * bin], sourceImaginary = current[2 * bin + 1];
        moved[place] = {sourceReal * real - sourceImaginary * imaginary,
                        sourceReal * imaginary + sourceImaginary * real};
    }
}
