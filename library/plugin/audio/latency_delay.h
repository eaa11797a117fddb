#pragma once

#include "core/list.h"

// Delays one channel's audio by a fixed number of samples.
class ZLatencyDelay {
public:
    // Starts from silence; allocates.
    void Reset(int length);
    // The output may be the input.
    void Process(const float* input, float* output, int count);
    // Only stores the input, without any output.
    void Feed(const float* input, int count);

private:
    template <typename Exchange>
    void Walk(int count, Exchange exchange);

    ZList<float> past;
    int position = 0;  // of the oldest sample
};
