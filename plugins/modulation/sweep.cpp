#include "plugins/modulation/sweep.h"

void ZSweepRange::SetTarget(double samples) {
    constexpr double fastest = 0.01;
    target = std::max(samples, 1.0);
    if (!hasPlayed) current = target;
    step = std::clamp(target - current, -fastest, fastest);
}

void ZSweepRange::GetOffsets(double* offsets, const float* wave, int start, int count) const {
    const ZSweepRange range = *this;  // a copy that `offsets` cannot alias
    for (int i = 0; i < count; ++i) offsets[i] = (wave[i] - 1.0) * range.GetAt(start + i);
}

void ZSweepTremolo::Render(float* gains, const ZLFOEffectPlugin& effect, const ZSignalGenerator& shape,
                           const ZLFOEffectPlugin::Reading& here, int start, int count) const {
    // The tremolo is one sample ahead of the sweep.
    const double firstPhase = here.phase + here.increment + phase.start + start * phase.step;
    effect.RenderLevels(gains, shape, {firstPhase, here.increment + phase.step}, start, count);
    for (int i = 0; i < count; ++i) {
        const auto depthHere = static_cast<float>(depth.start + (start + i) * depth.step);
        gains[i] = 1 + 0.5f * (depthHere * gains[i] - std::abs(depthHere));
    }
}
