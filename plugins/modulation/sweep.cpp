#include "plugins/modulation/sweep.h"

void ZSweepRange::SetTarget(double samples) {
    constexpr double fastest = 0.01;
    target = std::max(samples, 1.0);
    if (current == 0) current = target;
    step = std::clamp(target - current, -fastest, fastest);
}

void ZSweepTremolo::Render(float* gains, const ZSignalGenerator& shape, double sweepPhase, double increment,
                           int start, int count) const {
    // The sweep is one sample ahead.
    const double firstPhase = sweepPhase + increment + phase.start + start * phase.step;
    shape.Render(gains, firstPhase, increment + phase.step, count);
    for (int i = 0; i < count; ++i) {
        const auto depthHere = static_cast<float>(depth.start + (start + i) * depth.step);
        gains[i] = 1 + 0.5f * (depthHere * gains[i] - std::abs(depthHere));
    }
}
