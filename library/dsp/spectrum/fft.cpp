#include "dsp/spectrum/fft.h"

#include <fftw3.h>

#include <bit>
#include <cassert>
#include <mutex>

#include "dsp/vector.h"

// The plans of one size, for aligned blocks and for others. They can be used by any number of threads at
// once.
struct ZFFTPlans {
    fftwf_plan forward[2];
    fftwf_plan inverse[2];
};

namespace {

int IsMisaligned(const float* data) {
    return fftwf_alignment_of(const_cast<float*>(data)) != 0;
}

fftwf_complex* AsComplex(ZList<float>& list) {
    return reinterpret_cast<fftwf_complex*>(list.data());
}

// Only estimated. Measured plans would save a tenth of a small transform and up to half of a large one, but
// take a third of a second for each size when a plug-in is loaded, and could sound a little different every
// time.
ZFFTPlans MakePlans(int size) {
    ZList<float> block(size), spectrum(size + 2);
    ZFFTPlans plans;
    for (int misaligned : {0, 1}) {
        const unsigned flags = FFTW_ESTIMATE | FFTW_DESTROY_INPUT | (misaligned ? FFTW_UNALIGNED : 0);
        plans.forward[misaligned] = fftwf_plan_dft_r2c_1d(size, block.data(), AsComplex(spectrum), flags);
        plans.inverse[misaligned] = fftwf_plan_dft_c2r_1d(size, AsComplex(spectrum), block.data(), flags);
    }
    return plans;
}

// Plans are made once and never destroyed, since a transform may still run while the process ends.
const ZFFTPlans* GetPlans(int size) {
    static std::mutex lock;      // also guards the planner, which serves one thread at a time
    static ZFFTPlans plans[33];  // by the width of the size
    const std::lock_guard guard(lock);
    ZFFTPlans& found = plans[std::bit_width(static_cast<unsigned>(size))];
    if (!found.forward[0]) found = MakePlans(size);
    return &found;
}

}  // namespace

void ZRealFFT::SetSize(int newSize) {
    assert(newSize >= 2 && std::has_single_bit(static_cast<unsigned>(newSize)));
    if (newSize == size) return;
    plans = GetPlans(newSize);
    work.SetCount(newSize + 2);
    size = newSize;
}

void ZRealFFT::Forward(float* data) {
    fftwf_execute_dft_r2c(plans->forward[IsMisaligned(data)], data, AsComplex(work));
    work[1] = work[size];
    std::copy_n(work.data(), size, data);
}

void ZRealFFT::Inverse(float* data) {
    const float factor = normalise ? gain / size : gain;
    ZVectorScaleCopy(work.data(), data, size, factor);
    work[size] = work[1];
    work[1] = work[size + 1] = 0;
    fftwf_execute_dft_c2r(plans->inverse[IsMisaligned(data)], AsComplex(work), data);
}

void ZMultiplySpectrum(float* spectrum, const float* factor, int size) {
    ZVectorAddConstant(spectrum, size, ZAntiDenormal);
    spectrum[0] *= factor[0];
    spectrum[1] *= factor[1];
    ZVectorComplexMultiply(spectrum + 2, spectrum + 2, factor + 2, size / 2 - 1);
}
