#pragma once

#include "core/list.h"
#include "dsp/spectrum/fft.h"

// Filters a running signal with a long impulse response by FFT convolution (overlap-add). The output is one
// block late.
class ZBlockConvolver {
public:
    // The block size is a power of two, and the kernel at most one sample longer. Starts from silence.
    void SetKernel(const ZList<float>& kernel, int blockSize);

    // Any number of samples, in place.
    void Process(float* data, int count);

private:
    void ProcessBlock();

    ZRealFFT fft;
    ZList<float> kernelSpectrum;
    ZList<float> block;  // finished samples, which new ones replace from the front
    int position = 0;
    ZList<float> overlap;  // what the present block adds to the next one
    ZList<float> work;
};
