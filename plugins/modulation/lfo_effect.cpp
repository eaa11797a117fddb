#include "plugins/modulation/lfo_effect.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "dsp/fade.h"
#include "dsp/pieces.h"
#include "dsp/turns.h"
#include "plugin/audio/song_clock.h"
#include "plugins/modulation/stored_shape.h"

namespace {

// In quarter notes. Shorter steps back do not come from a loop, but from a host whose song runs more slowly
// than its tempo says: there the levels glide, too.
constexpr double ShortestLoop = 0.2;

}  // namespace

void ZLFOEffectPlugin::AddPhaseDifference(ZPluginParameterInfo& row, double defaultPeriods) {
    Add(row)
        .SetFloat("Phase difference", "phasediff",
                  "<name>Phase difference</name> defines phase difference between particular channels. This "
                  "is a very simple and often practical way to accomplish some kind of stereo expansion.",
                  -1, 1, defaultPeriods, "", &ZDisplayDegrees)
        .With(ZPluginParameterInfo::Interpolated);
}

void ZLFOEffectPlugin::AddShapeAndSync() {
    for (ZPluginParameterInfo* row : sync.GetRows()) Add(*row);
    info.specialParameters.Add({.object = &shape, .name = "Shape"});
    info.flags.SetBits(ZPluginInfo::NoScrolling | ZPluginInfo::NeedsHostTime);
}

void ZLFOEffectPlugin::Prepare(int newChannelCount, int newSampleRate) {
    ZAudioEffectPlugin::Prepare(newChannelCount, newSampleRate);
    nextPosition = NAN;
    sinceLoop = INFINITY;
    offsets.fill(NAN);
}

// Nothing is heard, so the LFO may jump afterwards.
void ZLFOEffectPlugin::ProcessSilence(int count) {
    Advance(count);
    nextPosition = NAN;
}

void ZLFOEffectPlugin::Update() {
    ZLockGuard guard(lock);
    if (sampleRate <= 0) return;
    UpdateRate();
}

void ZLFOEffectPlugin::UpdateRate() {
    isUpdated = true;
    increment = std::pow(10, rate.Get()) / sampleRate;
    sync.UpdateRateFactor();
    SetParameterEnabled(rate, !sync.enabled);
}

void ZLFOEffectPlugin::FollowHost(const ZHostTimeInfo& time, int count) {
    const double before = phase;
    sync.ComputePhase(time, phase, increment, sampleRate);
    const double jump = time.position - nextPosition;
    nextPosition = time.position + count * time.tempo / (sampleRate * 60.0);
    // Where a loop begins again, a jump would be heard. A jump ahead is no loop, since some hosts leave out
    // silent effects for a while. Nor is a start after a pause: some hosts process nothing while they are
    // stopped, and tell with each block that they play.
    const Clock::time_point now = Clock::now();
    const bool hasPaused = now - std::exchange(latestBlock, now) > std::chrono::milliseconds(500);
    const bool wasPlaying = time.transport.isPlaying && !time.transport.hasChanged && !hasPaused;
    const bool isLoop = wasPlaying && jump <= -ZSongClock::SmallestJump;
    if (std::exchange(isUpdated, false) || isLoop) lead = ZWrapTurn(before - phase);
    // Half a period is equally far either way, and rounding must not choose a different way in each pass.
    if (isLoop && lead > 0.49) lead -= 1;
    // Where the song begins, the LFO jumps to its place, so that the song sounds the same each time. There
    // is no glide either when the host does not set the phase, or when the LFO is in its place already.
    const bool goesOn = isLoop || std::abs(jump) < ZSongClock::SmallestJump;
    if (!goesOn || phase == before || std::abs(lead) < 1e-9) lead = 0;
    if (!goesOn) {
        loopLead = 0;
        sinceLoop = INFINITY;
    }
    if (isLoop && jump < -ShortestLoop) {
        leap = lead - std::exchange(loopLead, lead);
        sinceLoop = 0;
    }
    Glide(count);
}

void ZLFOEffectPlugin::Glide(int count) {
    const auto getStep = [&](double way) {
        const double fastest = ZFastestGlide / sampleRate;
        return std::clamp(-way / count, -fastest, fastest);
    };
    const double step = getStep(lead);
    // The levels take the shorter way to their place, even if new settings have turned `lead` the other way.
    const double levelLead = ZWrapTurn(lead - loopLead);
    loopLead = lead - levelLead;
    loopLeadStep = step - getStep(levelLead);
    phase += lead;
    increment += step;
    lead += count * step;
}

void ZLFOEffectPlugin::RenderLevels(float* levels, const ZSignalGenerator& levelShape, const Reading& here,
                                    int start, int count) const {
    const double firstPhase = here.phase - loopLead - start * loopLeadStep;
    const double step = here.increment - loopLeadStep;
    levelShape.Render(levels, firstPhase, step, count);
    const double fadeLength = ZFadeSeconds * sampleRate;
    if (sinceLoop + start >= fadeLength) return;
    float former[ZPieceSize];
    levelShape.Render(former, firstPhase + leap, step, count);
    for (int i = 0; i < count; ++i)
        levels[i] = former[i] + ZFadeIn((sinceLoop + start + i) / fadeLength) * (levels[i] - former[i]);
}

ZLFOEffectPlugin::Reading ZLFOEffectPlugin::FollowOffset(int channel, double offset, int count) {
    double& current = offsets[channel];
    const double start = std::isnan(current) ? offset : current;
    const double step = ZGetGlide(start, offset, count, sampleRate);
    current = start + count * step;
    if (std::abs(ZWrapTurn(offset - current)) < 1e-9) current = offset;
    return {phase + start, increment + step};
}

void ZLFOEffectPlugin::SerializeSettings(ZStoreContext& context) {
    ZStoreShape(context, shape, "shape");
    sync.LoadLegacyLength(context);
}
