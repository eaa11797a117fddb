#include "dsp/spectrum/smoothing_filter.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "dsp/vector.h"

void ZSmoothingFilter::SetRadius(double radius) {
    if (halfWidth == radius || !(radius >= 0)) return;
    halfWidth = static_cast<int>(std::ceil(radius));
    spectrumSize = 0;

    taps.SetCount(2 * halfWidth + 1);
    taps[halfWidth] = 1;
    for (int k = 1; k <= halfWidth; ++k) {
        const double x = 2 * k / radius;
        taps[halfWidth - k] = taps[halfWidth + k] = static_cast<float>(std::exp(-x * x));
    }
    ZVectorScale(taps.data(), taps.Count(), 1 / ZVectorSum(taps.data(), taps.Count()));
}

int ZSmoothingFilter::PrepareWork(int count, bool useFFT) {
    int length = count + 2 * halfWidth;
    if (useFFT) length = static_cast<int>(std::bit_ceil(static_cast<unsigned>(length)));
    if (work.Count() < length) work.SetCount(length);
    if (useFFT) PrepareSpectrum(length);
    return length;
}

void ZSmoothingFilter::PrepareSpectrum(int length) {
    if (length == spectrumSize) return;
    kernelSpectrum.assign(length, 0);
    std::copy(taps.begin(), taps.end(), kernelSpectrum.begin());
    fft.SetSize(length);
    fft.Forward(kernelSpectrum.data());
    spectrumSize = length;
}

// Copies a block into `work` and repeats its first and its last value beyond the ends.
void ZSmoothingFilter::Extend(const float* in, int count, bool useFFT) {
    const int length = PrepareWork(count, useFFT);
    float* const block = std::fill_n(work.data(), halfWidth, in[0]);
    std::fill(std::copy_n(in, count, block), work.data() + length, in[count - 1]);
}

void ZSmoothingFilter::Process(float* out, const float* in, int count, bool allowFFT) {
    if (count <= 0) return;
    Extend(in, count, UsesFFT(allowFFT));
    Convolve(out, count, UsesFFT(allowFFT));
}

void ZSmoothingFilter::ProcessMaximum(float* out, const float* in, int count) {
    if (count <= 0) return;
    Extend(in, count, false);
    std::copy_n(work.data() + halfWidth, count, out);
    for (int k = 0; k < taps.Count(); ++k) {
        const float weight = taps[k] / taps[halfWidth];
        for (int i = 0; i < count; ++i) out[i] = std::max(out[i], weight * work[i + k]);
    }
}

void ZSmoothingFilter::ProcessCircular(float* out, const float* in, int count, bool allowFFT) {
    if (count <= 0) return;
    const bool useFFT = UsesFFT(allowFFT);
    if (useFFT && std::has_single_bit(static_cast<unsigned>(count)) && taps.Count() <= count) {
        // The transform is circular by itself, so the block need not be extended to twice its length.
        PrepareWork(count, false);
        PrepareSpectrum(count);
        std::rotate_copy(in, in + halfWidth, in + count, work.data());
        MultiplySpectrum();
        std::copy_n(work.data(), count, out);
        return;
    }
    const int length = PrepareWork(count, useFFT);
    // Repeats the period, beginning at the first sample that the smoothing kernel of sample 0 covers.
    int from = (count - halfWidth % count) % count;
    for (int filled = 0; filled < length; from = 0) {
        const int part = std::min(count - from, length - filled);
        std::copy_n(in + from, part, work.data() + filled);
        filled += part;
    }
    Convolve(out, count, useFFT);
}

void ZSmoothingFilter::MultiplySpectrum() {
    fft.Forward(work.data());
    ZMultiplySpectrum(work.data(), kernelSpectrum.data(), spectrumSize);
    fft.Inverse(work.data());
}

// Smooths the extended block in `work`.
void ZSmoothingFilter::Convolve(float* out, int count, bool useFFT) {
    if (useFFT) {
        MultiplySpectrum();
        std::copy_n(work.data() + 2 * halfWidth, count, out);
        return;
    }
    ZVectorConvolve(out, work.data(), count, taps.data(), taps.Count());
}
