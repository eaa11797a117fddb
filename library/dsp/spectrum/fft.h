#pragma once

#include "core/list.h"

// The Fourier transform of real blocks, in place. A spectrum of N values is packed: element 0 is the real
// value at 0 Hz, element 1 the real one at half the sample rate, then follow the pairs (real, imaginary) of
// the bins 1 … N/2 − 1.
//
// SetSize allocates and plans: it belongs where an effect is prepared. The transforms do neither. One object
// serves one thread at a time.
class ZRealFFT {
public:
    // A power of two, at least 2. Nothing happens when it is already set.
    void SetSize(int newSize);
    int GetSize() const { return size; }

    // Unscaled.
    void Forward(float* data);
    // Scaled by the gain and, when normalising, by 1/size, so that a round trip gives the same block.
    void Inverse(float* data);

    bool normalise = true;
    float gain = 1;

private:
    int size = 0;
    const struct ZFFTPlans* plans = nullptr;
    ZList<float> work;
};

// spectrum *= factor, both packed. A convolution of both blocks, once it is transformed back.
void ZMultiplySpectrum(float* spectrum, const float* factor, int size);
