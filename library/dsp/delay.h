#pragma once

#include "dsp/pieces.h"
#include "dsp/sample_queue.h"

// Delay lines: rings of samples whose length is the delay, for one channel each.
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

    // At least 1. What is in the line is stretched to the new length, as if a tape changed its speed.
    // That is done at once: for long lines there is ZTapeDelay.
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

    // Between the sample at a position, which may lie any number of rounds further, and the next one;
    // fraction 0 … 1. The cubic read wants a line of 4 samples, the sinc read one of SincTapCount.
    float ReadCubic(int position, float fraction) const {
        const int i = Wrap(position);
        const int count = Count();
        // Mostly all four lie in one piece.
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
        // Mostly it lies in the first or second round, and a division takes longer than all the rest.
        const int count = Count();
        if (position >= count) position -= count;
        return position < count ? position : position % count;
    }
};

// A delay whose length swings while it plays: the read point is moved back by up to 2 · reach samples.
class Vibrato : public Delay {
public:
    // How many samples the two reads want around their point. The delay grows by half of it.
    static constexpr int CubicWidth = 5;
    static constexpr int SincWidth = 39;

    void SetReach(int newReach, int newKernelWidth) {
        reach = newReach;
        kernelWidth = newKernelWidth;
        SetLength(GetLength(reach, kernelWidth));
    }
    // For Reserve.
    static int GetLength(int reach, int kernelWidth) { return 2 * reach + kernelWidth; }

    // Reads a piece of at most ZPieceSize samples. next(i, swept) gets what sample i has read and answers
    // what is written in its place. An offset is −2 · reach … 0, and the delay kernelWidth / 2 + 1 − offset
    // samples.
    template <typename Next>
    void Sweep(const double* offsets, int count, bool readsSinc, Next next) {
        // What needs no sample is computed for several at once.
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

// The value between the samples 18 and 19 out of 37, for a fraction 0 … 1. The windowed sinc also removes
// what lies close to half the sample rate.
float ZSincInterpolate(const float* samples, double fraction);

// Spreads the first `oldCount` samples evenly over `newCount`, in place; both ends stay.
void ZStretchSamples(float* samples, int oldCount, int newCount);
