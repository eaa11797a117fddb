#include "dsp/pitch/pitch_detector.h"

#include <cmath>

#include "dsp/turns.h"
#include "dsp/vector.h"
#include "values/rounding.h"

namespace {

constexpr double LowestPitch = 50;
constexpr double HighestPitch = 2000;

// Low notes need bins that lie close together, at any sample rate.
constexpr int SmallestSize = 4096;
constexpr double WidestBin = 12;  // Hz

}  // namespace

void ZPitchFFTBase::Initialize(double newOverlapFactor, double sampleRate, int size) {
    overlapFactor = newOverlapFactor;
    binWidth = sampleRate / size;
    firstBin = std::max(static_cast<int>(LowestPitch / binWidth), 1);
    endBin = std::min(size / 2 - 1, static_cast<int>(HighestPitch / binWidth));
    frameCount = 0;
    current.assign(size, 0);
    previous.assign(size, 0);
    magnitudes.assign(size / 2, 0);
    peaks.assign(size / 2, 0);
}

void ZPitchFFTBase::Analyze(const float* spectrum) {
    current.swap(previous);
    std::copy_n(spectrum, current.Count(), current.begin());
    current[1] = 0;  // the bin at half the sample rate, where the imaginary part of the first one would be
    ZVectorMagnitude(magnitudes.data(), current.data(), magnitudes.Count());
    largest = ZVectorMaxAbs(magnitudes.data(), magnitudes.Count());
    frameCount = std::min(frameCount + 1, 2);
}

int ZPitchFFTBase::FindPeakBin() {
    // The exact frequency needs two frames.
    if (frameCount < 2 || !(largest >= 1) || endBin <= firstBin) return -1;

    // Keeps only the bin at the top of each peak and lowers all others to the minimum.
    const int binCount = magnitudes.Count();
    const float* const magnitude = magnitudes.data();
    float floor = 0, ceiling = 0;
    ZVectorMinMax(magnitude, binCount, &floor, &ceiling);
    peaks[0] = floor;
    for (int i = 1; i <= endBin && i < binCount - 1; ++i) {
        const bool isPeak = magnitude[i] > magnitude[i - 1] && magnitude[i] >= magnitude[i + 1];
        peaks[i] = isPeak ? magnitude[i] : floor;
    }

    // If there are other peaks below the strongest partial, a harmonic product spectrum finds the one that
    // has overtones: the fundamental.
    const int strongest = FindLargestPeak();
    strongestPeak = magnitude[strongest];
    const auto below = peaks.begin() + std::max(strongest - 1, firstBin);
    if (std::any_of(peaks.begin() + firstBin, below,
                    [&](float peak) { return peak >= 0.1f * peaks[strongest]; })) {
        for (int overtone : {2, 3})
            for (int i = 0; i <= endBin && i * overtone < binCount; ++i) peaks[i] *= magnitude[i * overtone];
    }

    const int found = FindLargestPeak();
    if (found < 2 * firstBin) return found;
    // The peak that was found may still be an octave too high.
    const float mean = ZVectorSum(peaks.data() + firstBin, endBin - firstBin) / (endBin - firstBin);
    const int half = found / 2;
    // Near the octave below a guitar string there may be mains hum. So a quiet peak only counts if its exact
    // frequency fits.
    const auto isOctaveBelow = [&](int bin) {
        return magnitude[bin] >= 0.1f * magnitude[found] ||
               std::abs(2 * GetFrequency(bin) / GetFrequency(found) - 1) < 0.01;
    };
    for (int bin : {half, half + 1, half - 1})
        if (peaks[bin] >= mean && isOctaveBelow(bin)) return bin < firstBin ? -1 : bin;
    return found;
}

int ZPitchFFTBase::FindLargestPeak() const {
    return static_cast<int>(std::max_element(peaks.begin() + firstBin, peaks.begin() + endBin) -
                            peaks.begin());
}

void ZPitchDetectorFFT::SetSampleRate(double newRate) {
    sampleRate = static_cast<int>(newRate);
    size = SmallestSize;
    while (sampleRate > WidestBin * size) size *= 2;
    UpdateSettings();
}

void ZPitchDetectorFFT::UpdateSettings() {
    pitch = candidate = 0;
    framesLeft = 0;
    if (sampleRate <= 0) return;
    ZAudioFFTReader::UpdateSettings();
    analysis.Initialize(static_cast<double>(size) / GetHop(), sampleRate, size);
    UpdateStabilityCount();
}

void ZPitchDetectorFFT::UpdateStabilityCount() {
    const int framesPerSecond = sampleRate / GetHop();
    stabilityCount = static_cast<int>(ZRoundHalfUp(framesPerSecond * stabilizationTime));
}

void ZPitchDetectorFFT::ProcessFrame(float* spectrum) {
    analysis.Analyze(spectrum);
    if (threshold > 0 && analysis.GetLargestMagnitude() < size / 2 * threshold) return;
    const int bin = analysis.FindPeakBin();
    if (bin < 1 || analysis.HasOnlyTraces()) return;
    const double frequency = analysis.GetFrequency(bin);
    if (frequency >= minFrequency && frequency <= maxFrequency && IsStable(frequency)) pitch = frequency;
}

bool ZPitchDetectorFFT::IsStable(double frequency) {
    if (stabilityCount <= 0) return true;
    const bool isSame = frequency >= 0.8 * candidate && frequency <= 1.25 * candidate;
    candidate = frequency;
    framesLeft = isSame ? framesLeft - 1 : stabilityCount;
    if (framesLeft > 0) return false;
    framesLeft = stabilityCount;
    return true;
}
