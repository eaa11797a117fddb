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
// High quality removes the images with a linear-phase filter, which causes latency (GetLatency); normal
// quality uses a steep recursive filter, and has none.
class ZUpsampler {
public:
    // Starts from silence. This allocates and belongs where the plug-in is prepared; blocks of up to
    // `longestBlock` host samples will not allocate.
    void Configure(int hostSampleRate, int newFactor, bool newHighQuality, int longestBlock);

    // In host samples, for upsampling and downsampling together.
    int GetLatency() const { return delay / factor; }

    void Upsample(const float* in, int count);
    // Writes to `out`, or adds to it.
    void Downsample(float* out, int count, bool add);

    float* GetInput() { return input.data(); }
    // Upsample fills it with silence.
    float* GetOutput() { return output.data(); }

private:
    enum Direction { Up, Down };
    void RemoveImages(ZList<float>& samples, int count, Direction direction);

    int factor = 1;
    bool highQuality = true;
    int delay = 0;  // of upsampling and downsampling together, in samples of the effect
    ZList<float> input;
    ZList<float> output;
    ZBlockConvolver convolvers[2];
    ZAudioFilters::Filter lowPass;
    ZAudioFilters::FilterState states[2];
};
