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

    // The overlap is the number of frames that cover each sample: at least 2, with the synthesis window 3.
    void Prepare(int newSize, int newOverlapCount);
    // Forgets the stream.
    void Reset();
    // In place.
    void Process(float* samples, int count);

    // Two streams that begin to carry something else, such as mid and side: what is still on its way changes,
    // too.
    using StereoCoder = void (*)(float* outA, float* outB, const float* inA, const float* inB, int count);
    void Recode(ZAudioFFTProcessor& other, StereoCoder code);

    int GetLatency() const { return size; }
    // How many samples complete the next frame.
    int GetMissingCount() const { return GetHop() - position % GetHop(); }

    // Frames fade in and out once more after the change, which hides the edges that it gave them. To be set
    // before Prepare.
    bool synthesisWindow = false;

protected:
    // Ends each frame. Who needs those of several streams at once keeps them in ProcessFrame, and puts them
    // back before the streams go on.
    void PutBack(float* spectrum);

private:
    ZList<float> sums;  // of the frames so far, from the present hop on
    int position = 0;   // in the present hop
};
