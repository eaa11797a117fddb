#pragma once

#include "core/list.h"
#include "dsp/spectrum/fft.h"

// Smooths a curve with a Gaussian bell that is symmetric, so nothing moves sideways. Wide bells can run
// through the Fourier transform. Processing a length again, with the same bell or a narrower one, allocates
// nothing.
class ZSmoothingFilter {
public:
    // In samples; 0 lets everything through. A radius that equals the former one rounded up (3 after 2.5)
    // changes nothing.
    void SetRadius(double radius);

    // Makes room for a block and answers the length it is extended to.
    int PrepareWork(int count, bool useFFT);

    // Beyond its ends the block counts as constant. `out` may be `in`.
    void Process(float* out, const float* in, int count, bool allowFFT);
    // Takes the largest of the weighted neighbours in place of their sum: a peak keeps its height.
    void ProcessMaximum(float* out, const float* in, int count);
    // Treats the block as one period of a periodic signal.
    void ProcessCircular(float* out, const float* in, int count, bool allowFFT);

private:
    bool UsesFFT(bool allowed) const { return allowed && halfWidth > 30; }
    void Extend(const float* in, int count, bool useFFT);
    void PrepareSpectrum(int length);
    void MultiplySpectrum();
    void Convolve(float* out, int count, bool useFFT);

    int halfWidth = 0;
    ZList<float> taps = {1};
    ZList<float> work;
    ZRealFFT fft;
    ZList<float> kernelSpectrum;
    int spectrumSize = 0;  // the length the spectrum is for, 0 = none
};
