#pragma once

#include "dsp/spectrum/fft.h"
#include "dsp/spectrum/windows.h"

// Cuts a stream of samples into frames that overlap, and hands the spectrum of each one to the deriving
// class. Allocates in UpdateSettings only.
class ZAudioFFTReader {
public:
    virtual ~ZAudioFFTReader() = default;

    // To be called first, and after every change of the size or the overlap.
    virtual void UpdateSettings();
    void Feed(const float* samples, int count);

    int size = 4096;     // of a frame; a power of two
    double overlap = 0;  // the part of a frame that the next one begins with, below 1

protected:
    // The spectrum is packed as ZRealFFT says, and may be changed.
    virtual void ProcessFrame(float* spectrum) = 0;
    int GetHop() const { return size - static_cast<int>(size * overlap); }

    ZSignalWindow window;
    ZRealFFT fft;
    ZList<float> frame;
    int fill = 0;
    // Whether the window is computed so that its two halves add up to 1.
    bool complementaryWindow = false;

private:
    ZList<float> spectrum;
};
