#pragma once

#include "core/list.h"

// Gives back one channel's audio a fixed number of samples later.
class ZLatencyDelay {
public:
    // Starts from silence; allocates.
    void Reset(int length);
    // The output may be the input.
    void Process(const float* input, float* output, int count);
    // Remembers the input without giving anything back.
    void Feed(const float* input, int count);

private:
    template <typename Exchange>
    void Walk(int count, Exchange exchange);

    ZList<float> past;
    int position = 0;  // of the oldest sample
};
