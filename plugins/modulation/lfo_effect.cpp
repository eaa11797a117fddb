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

// In quarter notes. Smaller steps come neither from a loop nor from a new tempo, but from a host whose song
// runs faster or slower than its tempo says: there the levels glide, too.
constexpr double SmallestLeap = 0.2;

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
    increment = std::pow(10, rate.Get()) / sampleRate;
    sync.UpdateRateFactor();
    SetParameterEnabled(rate, !sync.enabled);
}

void ZLFOEffectPlugin::FollowHost(const ZHostTimeInfo& time, int count) {
    double place = phase;  // where a synchronised LFO belongs; a free one stays
    sync.ComputePhase(time, place, increment, sampleRate);

    const double jump = time.position - nextPosition;
    const double length = count * time.tempo / (sampleRate * 60.0);  // of the block, in quarter notes
    nextPosition = time.position < 0 ? NAN : time.position + length;
    // A start after a pause is no loop: some hosts process nothing while they are stopped, and tell with each
    // block that they play.
    const Clock::time_point now = Clock::now();
    const bool hasPaused = now - std::exchange(latestBlock, now) > std::chrono::milliseconds(500);
    const bool wasPlaying = time.transport.isPlaying && !time.transport.hasChanged && !hasPaused;
    // Nor is a jump ahead, since some hosts leave out silent effects for a while. But if no sample is left
    // out, a higher tempo has moved the beats.
    const double farthest = wasPlaying && time.transport.isContinuous ? INFINITY : ZSongClock::SmallestJump;
    const bool goesOn = jump < farthest && (wasPlaying || jump > -ZSongClock::SmallestJump);
    if (!goesOn) {
        // Without a glide, so that the song sounds the same each time it begins here.
        phase = levelPhase = place;
        sinceLeap = INFINITY;
    } else if (std::abs(jump) > SmallestLeap) {
        leap = levelPhase - place;
        levelPhase = place;
        sinceLeap = 0;
    }

    // Some hosts tell only the first tempo of a ramp: the LFO keeps up with the song's real speed, which may
    // be up to three times as high.
    const double most = jump > 0 ? 2 : 1;
    const double drift = std::abs(jump) > SmallestLeap ? 0 : std::min(most, std::abs(jump / length));
    const double fastest = ZFastestGlide + drift * increment * sampleRate;
    levelIncrement = increment + ZGetGlide(levelPhase, place, count, sampleRate, fastest);
    increment += ZGetGlide(phase, place, count, sampleRate, fastest);
}

void ZLFOEffectPlugin::RenderLevels(float* levels, const ZSignalGenerator& levelShape, const Reading& here,
                                    int start, int count) const {
    const double stepAhead = levelIncrement - increment;
    const double firstPhase = here.phase + (levelPhase - phase) + start * stepAhead;
    const double step = here.increment + stepAhead;
    levelShape.Render(levels, firstPhase, step, count);
    const double fadeLength = ZFadeSeconds * sampleRate;
    if (sinceLeap + start >= fadeLength) return;
    float former[ZPieceSize];
    levelShape.Render(former, firstPhase + leap, step, count);
    for (int i = 0; i < count; ++i)
        levels[i] = former[i] + ZFadeIn((sinceLeap + start + i) / fadeLength) * (levels[i] - former[i]);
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
