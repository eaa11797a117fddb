#include "plugins/dynamics/auto_pitch/peak_shifter.h"

#include <cmath>
#include <cstring>

#include "dsp/turns.h"
#include "dsp/vector.h"

namespace {

constexpr float Silence = 1e-5f;

// Peaks that are hardly shifted are pulled back to their own phase, or they could cancel the dry sound for a
// whole note. With a larger shift the pull vanishes.
double GetHold(double ratio) {
    const double cents = 1200 * std::log2(ratio);
    return 0.02 / std::pow(1 + 4 * cents * cents, 2);
}

// A first-order low-pass from one end to the other: level = gain · value + memory · level. Eight values at a
// time: each gets the sum over the ones before it, so that only every eighth has to wait for the level.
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
    turns.reserve(binCount);
    holds.reserve(binCount);
    ways.reserve(binCount);
    rotations.reserve(binCount);
    envelope.assign(binCount, 0);
    peakMarks.assign(binCount, 0);
    // One more element than there are bins: MoveRegion writes there the bins that it discards.
    for (ZList<float>* list : {&levels, &formantGains}) list->assign(binCount + 1, 0);
    moved.SetCount(binCount + 1);
    ResetPhases();
}

void ZPitchFFTPeak::ResetPhases() {
    std::fill(moved.begin(), moved.end(), Bin());
}

template <bool isPair>
void ZPitchFFTPeak::Move(ZPitchFFTPeak* partner, double ratio, const Formants& formants) {
    FindPeaks();
    ComputeEnvelope();
    PlanMoves<isPair>(partner, ratio);
    ResetPhases();
    if (isPair) partner->ResetPhases();
    std::fill(levels.begin(), levels.end(), 0.0f);
    std::fill(formantGains.begin(), formantGains.end(), 0.0f);
    int begin = 1;
    for (int i = 0; i < peakBins.Count(); ++i) {
        const bool isLast = i + 1 == peakBins.Count();
        const int end = isLast ? magnitudes.Count() : FindBorder(peakBins[i], peakBins[i + 1]);
        if (end + ways[i] > magnitudes.Count()) break;
        MoveRegion<isPair>(partner, begin, end, ways[i], rotations[i], formants);
        begin = end;
    }
}

void ZPitchFFTPeak::AddMoved(const ZPitchFFTPeak& source, float* spectrum, float gain) const {
    for (int bin = 1; bin < magnitudes.Count(); ++bin) {
        const float level = gain * formantGains[bin];
        spectrum[2 * bin] += level * source.moved[bin].real;
        spectrum[2 * bin + 1] += level * source.moved[bin].imaginary;
    }
}

// In two loops: the first one is vectorised, and neither has a branch, which noise would make unpredictable.
void ZPitchFFTPeak::FindPeaks() {
    const float* const magnitude = magnitudes.data();
    const int end = magnitudes.Count() - 2;
    for (int bin = 2; bin < end; ++bin) {
        const float around = std::max(std::max(magnitude[bin - 2], magnitude[bin - 1]),
                                      std::max(magnitude[bin + 1], magnitude[bin + 2]));
        peakMarks[bin] = magnitude[bin] > around;
    }
    peakBins.resize(magnitudes.size());
    int count = 0;
    for (int bin = 2; bin < end; ++bin) {
        peakBins[count] = bin;
        count += peakMarks[bin];
    }
    peakBins.Truncate(count);
}

int ZPitchFFTPeak::FindBorder(int peak, int nextPeak) const {
    const auto begin = magnitudes.begin();
    return static_cast<int>(std::min_element(begin + peak + 1, begin + nextPeak) - begin);
}

void ZPitchFFTPeak::ComputeEnvelope() {
    std::copy(magnitudes.begin(), magnitudes.end(), envelope.begin());
    // In both directions, so that the envelope is not shifted sideways.
    for (const float memory : {0.7f, 0.5f, 0.3f}) {
        Smooth<true>(envelope.data(), envelope.Count(), 1 - memory, memory);
        Smooth<false>(envelope.data(), envelope.Count(), memory, memory);
    }
}

// One short loop after the other, so that most of it is computed with vectors.
template <bool isPair>
void ZPitchFFTPeak::PlanMoves(const ZPitchFFTPeak* partner, double ratio) {
    const int count = peakBins.Count(), last = magnitudes.Count() - 1;
    const double turnPerHertz = ratio / binWidth / overlapFactor;
    turns.resize(count);
    holds.resize(count);
    ways.resize(count);
    rotations.resize(count);
    for (int i = 0; i < count; ++i) {
        Turn turn = GetTurn(peakBins[i]);
        if (isPair) {
            const Turn other = partner->GetTurn(peakBins[i]);
            turn = {turn.real + other.real, turn.imaginary + other.imaginary};
        }
        turns[i] = ZWrapTurn(turnPerHertz * GetFrequency(peakBins[i], turn));
    }
    // The rotation from a peak's own phase to the one that the previous frame had at its new place. If there
    // was hardly anything, the peak is new and keeps its own phase.
    const double hold = GetHold(ratio);
    for (int i = 0; i < count; ++i) {
        const int peak = peakBins[i], target = static_cast<int>(ratio * peak + 0.5);
        ways[i] = target - peak;
        double formerEnergy = 0;
        rotations[i] = {};
        const auto follow = [&](const ZPitchFFTPeak& source) {
            const Bin former = source.moved[std::min(target, last)];
            const double real = source.current[2 * peak], imaginary = source.current[2 * peak + 1];
            rotations[i].real += former.real * real + former.imaginary * imaginary;
            rotations[i].imaginary += former.imaginary * real - former.real * imaginary;
            formerEnergy += former.real * former.real + former.imaginary * former.imaginary;
        };
        follow(*this);
        if (isPair) follow(*partner);
        const double energy = magnitudes[peak] * magnitudes[peak];
        const bool isNew = formerEnergy < 0.03 * energy;
        holds[i] = energy * (isNew ? 1e6 : hold) + 1e-150;
    }
    // Adds the phase change of the shifted tone in one frame, and the pull to the peak's own phase.
    for (int i = 0; i < count; ++i) {
        const ZPhasor turn = ZGetPhasor(turns[i]);
        const double real =
            rotations[i].real * turn.real - rotations[i].imaginary * turn.imaginary + holds[i];
        const double imaginary = rotations[i].real * turn.imaginary + rotations[i].imaginary * turn.real;
        const double scale = 1 / std::sqrt(real * real + imaginary * imaginary);
        rotations[i] = {scale * real, scale * imaginary};
    }
}

template <bool isPair>
void ZPitchFFTPeak::MoveRegion(ZPitchFFTPeak* partner, int begin, int end, int way, const Rotation& rotation,
                               const Formants& formants) {
    const int binCount = magnitudes.Count();
    const auto real = static_cast<float>(rotation.real), imaginary = static_cast<float>(rotation.imaginary);
    // Most of the time the formants simply stay where they are.
    const bool areKept = formants.keep == 1 && formants.factor == 1;
    for (int bin = std::max(begin, 1 - way); bin < end; ++bin) {
        const int to = bin + way;
        const double source =
            areKept ? to : formants.factor * (formants.keep * to + (1 - formants.keep) * bin);
        const float wanted = envelope[std::min(static_cast<int>(source), binCount - 1)];
        const float formantGain = std::min(wanted / envelope[bin], 4.0f);
        const float level = magnitudes[bin] * formantGain;
        // Of several bins that move to one place the loudest wins. The others are written to an unused
        // element behind the last bin, since a branch would take longer.
        const int place = level > levels[to] ? to : binCount;
        levels[place] = level;
        formantGains[place] = formantGain;
        const auto turn = [=](ZPitchFFTPeak& part) {
            const float sourceReal = part.current[2 * bin], sourceImaginary = part.current[2 * bin + 1];
            part.moved[place] = {sourceReal * real - sourceImaginary * imaginary,
                                 sourceReal * imaginary + sourceImaginary * real};
        };
        turn(*this);
        if (isPair) turn(*partner);
    }
}

void ZPitchFFTPeak::AddShifted(float* spectrum, double ratio, const Formants& formants, float gain) {
    if (GetLargestMagnitude() < Silence) return ResetPhases();
    Move<false>(nullptr, ratio, formants);
    AddMoved(*this, spectrum, gain);
}

void ZPitchFFTPeak::AddShiftedWith(ZPitchFFTPeak& partner, float* spectrum, float* partnerSpectrum,
                                   double ratio, const Formants& formants, float gain) {
    // The side channel of a mono track is silent.
    if (partner.GetLargestMagnitude() < Silence) {
        partner.ResetPhases();
        return AddShifted(spectrum, ratio, formants, gain);
    }
    for (int bin = 0; bin < magnitudes.Count(); ++bin) {
        const float own = magnitudes[bin], other = partner.magnitudes[bin];
        magnitudes[bin] = std::sqrt(own * own + other * other);
    }
    Move<true>(&partner, ratio, formants);
    AddMoved(*this, spectrum, gain);
    AddMoved(partner, partnerSpectrum, gain);
}
