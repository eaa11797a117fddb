#include "plugins/modulation/block_join_smoother.h"

void ZBlockJoinSmoother::Apply(float* const* channels, int channelCount, int count) {
    if (count <= 0) return;
    // Shorter blocks have no room for it.
    const bool smooth = std::exchange(requested, false) && count >= 32;
    const int length = std::min(count / 2, 128);
    for (int channel = 0; channel < channelCount; ++channel) {
        float* const samples = channels[channel];
        History& history = histories[channel];
        if (smooth) {
            const double jump = 2 * history.last - history.beforeLast - samples[0];
            for (int i = 0; i < length; ++i)
                samples[i] += static_cast<float>(jump * (1 - static_cast<double>(i) / length));
        }
        history = {samples[count - 1], count > 1 ? samples[count - 2] : history.last};
    }
}
