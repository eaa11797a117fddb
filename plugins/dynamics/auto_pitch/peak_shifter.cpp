#include "plugins/dynamics/auto_pitch/peak_shifter.h"

#include <cmath>
#include <complex>
#include <cstring>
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

// level = gain · value + memory · level, from one end to the other. Eight values at a time: within them a sum
// runs over all before, so that only every eighth waits for the level.
template <bool isDown>
void Smooth(float* values, int count, float gain, float memory) {
    using Floats = float __attribute__((vector_size(16)));
    using Order = int __attribute__((vector_size(16)));
    const Floats powers = {memory, memory * memory, memory * memory * memory,
                           memory * memory * memory * memory};
    const auto inOrder = [](Floats four) {
        return isDown ? __builtin_shuffle(four, Order{3, 2, 1, 0}) : four;
    };
    const auto getPlace = [=](int i) { return values + (isDown ? count - 4 - i : i); };
    const auto read = [&](int i) {
        Floats sum;
        memcpy(&sum, getPlace(i), sizeof sum);
        sum = gain * inOrder(sum) + static_cast<float>(ZAntiDenormal);
        sum += powers[0] * __builtin_shuffle(sum, Floats{}, Order{4, 0, 1, 2});
        return sum + powers[1] * __builtin_shuffle(sum, Floats{}, Order{4, 4, 0, 1});
    };
    const auto write = [&](int i, Floats sum) {
        sum = inOrder(sum);
        memcpy(getPlace(i), &sum, sizeof sum);
    };

    const float memory8 = powers[3] * powers[3];
    float level = 0;
    int i = 0;
    for (; i + 8 <= count; i += 8) {
        const Floats first = read(i);
        const Floats second = read(i + 4) + powers * first[3];
        write(i, first + powers * level);
        write(i + 4, second + powers * (powers[3] * level));
        level = second[3] + memory8 * level;
    }
    for (; i < count; ++i) {
        float& value = values[isDown ? count - 1 - i : i];
        value = level = gain * value + static_cast<float>(ZAntiDenormal) + memory * level;
    }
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
        Smooth<true>(envelope.data(), envelope.Count(), 1 - memory, memory);
        Smooth<false>(envelope.data(), envelope.Count(), memory, memory);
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
