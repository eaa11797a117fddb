#include "plugins/modulation/lfo_effect.h"

#include <cmath>
#include <utility>

#include "dsp/turns.h"
#include "plugin/audio/song_clock.h"
#include "plugins/modulation/stored_shape.h"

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
    offsets.fill(NAN);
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
    if (std::exchange(isUpdated, false)) lead = ZWrapTurn(before - phase);
    // Where the song begins or jumps, the LFO does too.
    const bool goesOn = std::abs(time.position - nextPosition) < ZSongClock::SmallestJump;
    nextPosition = time.position + count * time.tempo / (sampleRate * 60.0);
    // Nothing to glide: the song jumped, the host does not set the phase, or the LFO has arrived.
    if (!goesOn || phase == before || std::abs(lead) < 1e-9) lead = 0;
    if (lead == 0) return;
    const double step = ZGetGlide(lead, 0, count, sampleRate);
    phase += lead;
    increment += step;
    lead += count * step;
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
