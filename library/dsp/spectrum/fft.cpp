#include "dsp/spectrum/fft.h"

#include <fftw3.h>

#include <bit>
#include <cassert>
#include <cmath>
#include <cstring>
#include <mutex>
#include <numbers>

#include "dsp/vector.h"

// A block of real samples is transformed as half as many complex ones: each has an even sample as its real
// part and the next one as its imaginary part. Their spectrum is then taken apart. At most sizes that is
// faster than FFTW's own transforms of real blocks.

// The plans of one size, for aligned blocks and for others. They can be used by any number of threads at
// once.
struct ZFFTPlans {
    fftwf_plan forward[2];
    fftwf_plan inverse[2];
    float* turns;  // −i/2 · e^(−2πi · bin / size), for the bins of the lower half
};

namespace {

using Lanes = float __attribute__((vector_size(16)));
using Order = int __attribute__((vector_size(16)));
constexpr Lanes Conjugate = {1, -1, 1, -1};

Lanes Read(const float* values) {
    Lanes lanes;
    std::memcpy(&lanes, values, sizeof lanes);
    return lanes;
}

int IsMisaligned(const float* data) {
    return fftwf_alignment_of(const_cast<float*>(data)) != 0;
}

fftwf_complex* AsComplex(float* data) {
    return reinterpret_cast<fftwf_complex*>(data);
}

// Only estimated. Measured plans would save a sixth of a small transform and a third of a large one, but take
// some tenths of a second for each size when a plug-in is loaded, and could sound a little different every
// time.
ZFFTPlans MakePlans(int size) {
    ZList<float> block(size), spectrum(size);
    ZFFTPlans plans;
    for (int misaligned : {0, 1}) {
        const auto plan = [&](ZList<float>& from, ZList<float>& to, int direction) {
            return fftwf_plan_dft_1d(size / 2, AsComplex(from.data()), AsComplex(to.data()), direction,
                                     FFTW_ESTIMATE | FFTW_DESTROY_INPUT | (misaligned ? FFTW_UNALIGNED : 0));
        };
        plans.forward[misaligned] = plan(block, spectrum, FFTW_FORWARD);
        plans.inverse[misaligned] = plan(spectrum, block, FFTW_BACKWARD);
    }
    plans.turns = fftwf_alloc_real(size / 2 + 2);
    for (int bin = 0; bin <= size / 4; ++bin) {
        const double angle = 2 * std::numbers::pi * bin / size;
        plans.turns[2 * bin] = static_cast<float>(-std::sin(angle) / 2);
        plans.turns[2 * bin + 1] = static_cast<float>(-std::cos(angle) / 2);
    }
    return plans;
}

// Plans are made once and never destroyed, since a transform may still run while the process ends.
const ZFFTPlans* GetPlans(int size) {
    static std::mutex lock;      // also guards the planner, which serves one thread at a time
    static ZFFTPlans plans[33];  // indexed by the bit width of the size
    const std::lock_guard guard(lock);
    ZFFTPlans& found = plans[std::bit_width(static_cast<unsigned>(size))];
    if (!found.forward[0]) found = MakePlans(size);
    return &found;
}

// Converts the spectrum of the complex samples to that of the real block, or back with the direction −1. Each
// bin and its mirror image yield the same two bins of the result. Two such pairs are computed at a time, from
// both ends towards the middle; the first bin is left to the caller.
void Convert(const float* in, float* out, int size, const float* turns, float scale, float direction) {
    const int count = size / 2;
    if (count == 2) {
        out[2] = scale * in[2];
        out[3] = -scale * in[3];
    }
    for (int bin = 1; bin < count / 2; bin += 2) {
        const int mirrored = count - bin - 1;
        const Lanes one = Read(in + 2 * bin);
        const Lanes other = __builtin_shuffle(Read(in + 2 * mirrored), Order{2, 3, 0, 1}) * Conjugate;
        const Lanes mean = 0.5f * (one + other), difference = one - other, turn = Read(turns + 2 * bin);
        const Lanes turned = difference * __builtin_shuffle(turn, Order{0, 0, 2, 2}) -
                             direction * Conjugate * __builtin_shuffle(turn, Order{1, 1, 3, 3}) *
                                 __builtin_shuffle(difference, Order{1, 0, 3, 2});
        const Lanes low = scale * (mean + turned), high = scale * Conjugate * (mean - turned);
        std::memcpy(out + 2 * bin, &low, sizeof low);
        const Lanes inOrder = __builtin_shuffle(high, Order{2, 3, 0, 1});
        std::memcpy(out + 2 * mirrored, &inOrder, sizeof inOrder);
    }
}

}  // namespace

void ZRealFFT::SetSize(int newSize) {
    assert(newSize >= 2 && std::has_single_bit(static_cast<unsigned>(newSize)));
    if (newSize == size) return;
    plans = GetPlans(newSize);
    work.SetCount(newSize);
    size = newSize;
}

void ZRealFFT::Forward(float* data) {
    fftwf_execute_dft(plans->forward[IsMisaligned(data)], AsComplex(data), AsComplex(work.data()));
    Convert(work.data(), data, size, plans->turns, 1, 1);
    data[0] = work[0] + work[1];
    data[1] = work[0] - work[1];
}

void ZRealFFT::Inverse(float* data) {
    const float factor = normalise ? gain / size : gain;
    Convert(data, work.data(), size, plans->turns, 2 * factor, -1);
    work[0] = factor * (data[0] + data[1]);
    work[1] = factor * (data[0] - data[1]);
    fftwf_execute_dft(plans->inverse[IsMisaligned(data)], AsComplex(work.data()), AsComplex(data));
}

void ZMultiplySpectrum(float* spectrum, const float* factor, int size) {
    ZVectorAddConstant(spectrum, size, ZAntiDenormal);
    spectrum[0] *= factor[0];
    spectrum[1] *= factor[1];
    ZVectorComplexMultiply(spectrum + 2, spectrum + 2, factor + 2, size / 2 - 1);
}
