#pragma once

#include "core/list.h"
#include "dsp/filters.h"
#include "dsp/spectrum/block_convolver.h"

// Lets an effect run at a multiple of the host's sample rate, for one channel:
//
//     upsampler.Upsample(in, count);
//     // the effect works from GetInput() to GetOutput(), count · factor samples
//     upsampler.Downsample(out, count, false);
//
// In high quality the images are removed without changing the phase, which takes time (GetLatency). In normal
// quality a steep recursive filter does it at once.
class ZUpsampler {
public:
    // Starts from silence. This allocates and belongs where the plug-in is prepared; blocks of up to
    // `longestBlock` host samples will not allocate.
    void Configure(int hostSampleRate, int newFactor, bool newHighQuality, int longestBlock);

    // In host samples, for both ways together.
    int GetLatency() const { return delay / factor; }

    void Upsample(const float* in, int count);
    // Writes to `out`, or adds to it.
    void Downsample(float* out, int count, bool add);

    float* GetInput() { return input.data(); }
    // Silent after Upsample.
    float* GetOutput() { return output.data(); }

private:
    enum Direction { Up, Down };
    void RemoveImages(ZList<float>& samples, int count, Direction direction);

    int factor = 1;
    bool highQuality = true;
    int delay = 0;  // of both ways, in samples of the effect
    ZList<float> input;
    ZList<float> output;
    ZBlockConvolver convolvers[2];
    ZAudioFilters::Filter lowPass;
    ZAudioFilters::FilterState states[2];
};
