#pragma once

#include "dsp/spectrum/fft_reader.h"

// Lets the deriving class change the spectrum of a stream, frame by frame, and puts the frames together
// again. The stream comes out later by exactly one frame.
//
//     void ProcessFrame(float* spectrum) override {
//         ZVectorScale(spectrum, size, 0.5f);
//         PutBack(spectrum);
//     }
class ZAudioFFTProcessor : protected ZAudioFFTReader {
public:
    ZAudioFFTProcessor();

    // The overlap is the number of frames that cover each sample: at least 2, or 3 with the synthesis window.
    void Prepare(int newSize, int newOverlapCount);
    // Forgets the stream.
    void Reset();
    // In place.
    void Process(float* samples, int count);

    // For two streams that change their meaning, such as from left/right to mid/side: converts the samples
    // that are still being processed.
    using StereoCoder = void (*)(float* outA, float* outB, const float* inA, const float* inB, int count);
    void Recode(ZAudioFFTProcessor& other, StereoCoder code);

    int GetLatency() const { return size; }
    // How many samples complete the next frame.
    int GetMissingCount() const { return GetHop() - position % GetHop(); }

    // Applies the window again after the change of the spectrum, which hides steps at the ends of the frames.
    // To be set before Prepare.
    bool synthesisWindow = false;

protected:
    // Adds the changed frame to the output. To change the frames of several streams together, ProcessFrame
    // may keep the pointers; each frame then has to be put back before its stream goes on.
    void PutBack(float* spectrum);

private:
    ZList<float> sums;  // of the frames so far, from the present hop on
    int position = 0;   // in the present hop
};
