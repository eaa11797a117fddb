#include "plugin/audio/latency_delay.h"

#include <algorithm>

void ZLatencyDelay::Reset(int length) {
    past.assign(std::max(length, 0), 0);
    position = 0;
}

// Calls exchange(past samples, offset in the block, count) for every contiguous part of the ring buffer.
template <typename Exchange>
void ZLatencyDelay::Walk(int count, Exchange exchange) {
    for (int offset = 0; offset < count;) {
        const int length = std::min(count - offset, past.Count() - position);
        exchange(&past[position], offset, length);
        offset += length;
        position = (position + length) % past.Count();
    }
}

void ZLatencyDelay::Process(const float* input, float* output, int count) {
    if (input != output) std::copy_n(input, count, output);
    if (past.IsEmpty()) return;
    Walk(count, [output](float* samples, int offset, int length) {
        std::swap_ranges(samples, samples + length, output + offset);
    });
}

void ZLatencyDelay::Feed(const float* input, int count) {
    if (past.IsEmpty()) return;
    Walk(count,
         [input](float* samples, int offset, int length) { std::copy_n(input + offset, length, samples); });
}
