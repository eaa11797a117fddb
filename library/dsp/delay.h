#pragma once

#include "dsp/pieces.h"
#include "dsp/sample_queue.h"

// Delay lines for one channel each: ring buffers whose length is the delay.
namespace ZAudioFilters {

//     delay.Reserve(longest);  // where the effect is prepared, so that SetLength does not allocate
//     delay.SetLength(length);
//     out[i] = delay.Tick(in[i]);
//
// Positions count from the start of the ring. `start` is where the oldest sample lies, which the next one
// replaces.
class Delay : public ZArrayQueue<float> {
public:
    static constexpr int SincTapCount = 37;

    // At least 1. The samples in the line are stretched to the new length, as if a tape changed its speed.
    // That takes time in proportion to the length: for long lines there is ZTapeDelay.
    void SetLength(int length);
    void Clear() { std::fill(samples.begin(), samples.end(), 0.0f); }
    bool IsSilent() const;

    // Takes a sample and gives the one that went in `Count()` samples ago.
    float Tick(float sample) {
        const float oldest = samples[start];
        Write(sample);
        return oldest;
    }
    void Write(float sample) {
        samples[start] = sample;
        start = start + 1 < Count() ? start + 1 : 0;
    }

    // Interpolates between the sample at `position` (0 or more, wrapped into the ring) and the next one;
    // fraction 0 … 1. The cubic read needs a line of at least 4 samples, the sinc read one of SincTapCount.
    float ReadCubic(int position, float fraction) const {
        const int i = Wrap(position);
        const int count = Count();
        // Usually the four samples lie next to each other.
        if (i > 0 && i + 2 < count) [[likely]]
            return Interpolate(samples[i - 1], samples[i], samples[i + 1], samples[i + 2], fraction);
        return Interpolate(samples[(i + count - 1) % count], samples[i], samples[(i + 1) % count],
                           samples[(i + 2) % count], fraction);
    }
    float ReadSinc(int position, double fraction) const;

private:
    static float Interpolate(float before, float y0, float y1, float y2, float fraction) {
        const float c1 = (y1 - before) * 0.5f;
        const float c2 = 2 * y1 + before - (5 * y0 + y2) * 0.5f;
        const float c3 = (y2 + 3 * (y0 - y1) - before) * 0.5f;
        return y0 + fraction * (c1 + fraction * (c2 + fraction * c3));
    }
    int Wrap(int position) const {
        // Usually one subtraction is enough, and the division would take longer than all the rest.
        const int count = Count();
        if (position >= count) position -= count;
        return position < count ? position : position % count;
    }
};

// A modulated delay line: the read point moves back by up to 2 · reach samples.
class Vibrato : public Delay {
public:
    // The samples that cubic and sinc reads need beyond the swept range. Half of them add to the delay.
    static constexpr int CubicWidth = 5;
    static constexpr int SincWidth = 39;

    void SetReach(int newReach, int newKernelWidth) {
        reach = newReach;
        kernelWidth = newKernelWidth;
        SetLength(GetLength(reach, kernelWidth));
    }
    // The length of the line, for Reserve.
    static int GetLength(int reach, int kernelWidth) { return 2 * reach + kernelWidth; }

    // Reads and writes up to ZPieceSize samples: next(i, swept) gets the delayed sample i and returns the one
    // to write into the line. Offsets are −2 · reach … 0; the delay is kernelWidth / 2 + 1 − offset samples.
    template <typename Next>
    void Sweep(const double* offsets, int count, bool readsSinc, Next next) {
        // The read positions do not depend on the samples, so this loop can be vectorised.
        int distances[ZPieceSize];
        float fractions[ZPieceSize];
        const double atZero = kernelWidth / 2 + 2 * reach;
        for (int i = 0; i < count; ++i) {
            const double distance = atZero + offsets[i];
            distances[i] = static_cast<int>(distance);
            fractions[i] = static_cast<float>(distance - distances[i]);
        }
        for (int i = 0; i < count; ++i) {
            const int position = start + distances[i];
            Write(next(i, readsSinc ? ReadSinc(position, fractions[i]) : ReadCubic(position, fractions[i])));
        }
    }

private:
    int reach = 0;
    int kernelWidth = CubicWidth;
};

}  // namespace ZAudioFilters

// Interpolates between the samples 18 and 19 of 37 with a windowed sinc, for a fraction 0 … 1. That also
// removes frequencies close to half the sample rate.
float ZSincInterpolate(const float* samples, double fraction);

// Resamples the first `oldCount` samples to `newCount` by linear interpolation, in place; both ends stay.
void ZStretchSamples(float* samples, int oldCount, int newCount);
