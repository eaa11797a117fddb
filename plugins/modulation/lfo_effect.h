#pragma once

#include <array>
#include <chrono>

#include "dsp/curves/signal_generator.h"
#include "dsp/turns.h"
#include "plugin/audio/host_sync.h"

// The base of all effects with a low-frequency oscillator (LFO): a drawn shape, a rate in hertz or in notes
// of the host's tempo, and the settings of both.
//
// An effect adds its parameters, `rate` among them, and then calls AddShapeAndSync. Its Process begins with
// FollowHost and ends with Advance; an Update of its own ends with UpdateRate.
class ZLFOEffectPlugin : public ZAudioEffectPlugin {
public:
    void Prepare(int newChannelCount, int newSampleRate) override;
    void Update() override;
    void ProcessSilence(int count) override;
    void SerializeSettings(ZStoreContext& context) override;

    // Where a channel reads the shape in this block: at phase + i · increment.
    struct Reading {
        bool operator==(const Reading&) const = default;
        Reading GetAt(int start) const { return {phase + start * increment, increment}; }

        double phase, increment;
    };
    // Renders the shape for an effect that moves levels with it, from `start` on in this block. Where a loop
    // begins again or a new tempo moves the beats, the levels are in place after a short fade: a glide could
    // mute the first beat.
    void RenderLevels(float* levels, const ZSignalGenerator& levelShape, const Reading& here, int start,
                      int count) const;

protected:
    // How far apart, in periods, neighbouring channels read the shape.
    void AddPhaseDifference(ZPluginParameterInfo& row, double defaultPeriods);
    void AddShapeAndSync();

    void UpdateRate();
    // A synchronised LFO glides to its place in the song after a change of the settings, and where a loop
    // begins again or a new tempo moves the beats. Where the song begins or jumps ahead, the LFO jumps, too.
    void FollowHost(const ZHostTimeInfo& time, int count);
    // The reading of a channel at an offset from the LFO, in periods. It glides to a new offset, since a jump
    // would be heard.
    Reading FollowOffset(int channel, double offset, int count);
    void Advance(int count) {
        phase = shape.WrapPhase(phase + count * increment);
        levelPhase = ZWrapTurn(levelPhase + count * levelIncrement);
        sinceLeap += count;
    }

    ZPluginParameterInfo rate;  // log10 of hertz
    ZSignalGenerator shape;
    ZAudioPluginHostSync sync;
    double phase = 0;      // in periods
    double increment = 0;  // of the phase, for each sample

private:
    using Clock = std::chrono::steady_clock;

    // What moves levels has a phase of its own, since only delays glide where a loop begins again or a new
    // tempo moves the beats.
    double levelPhase = 0;
    double levelIncrement = 0;
    double leap = 0;                // how far the levels were ahead before they last jumped to their place
    double sinceLeap = INFINITY;    // samples since then
    double nextPosition = 0;        // where the song goes on if it does not jump; NaN if unknown
    Clock::time_point latestBlock;  // when it was processed
    std::array<double, MaxChannels> offsets;  // NaN before the first block
};
