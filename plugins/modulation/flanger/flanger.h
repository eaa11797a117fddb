#pragma once

#include "dsp/filters.h"
#include "dsp/pieces.h"
#include "dsp/quiet_switch.h"
#include "dsp/saturator.h"
#include "dsp/tape_delay.h"
#include "plugins/modulation/sweep.h"

// Mixes the sound with itself, delayed by up to 20 ms; an LFO sweeps the delay, and with it the notches that
// the mixture has. In the mode "Tape" the dry sound is delayed as well, so that the swept sound can overtake
// it, as with two tape machines (through-zero flanging).
class ZFlangerAudioEffectPlugin : public ZLFOEffectPlugin {
public:
    ZFlangerAudioEffectPlugin();

    void Prepare(int newChannelCount, int newSampleRate) override;
    void Update() override;
    void Process(const ZHostTimeInfo& time, const float* const* inputs, float* const* outputs,
                 int count) override;
    bool IsSilent() override;
    int GetLatency() override { return IsSincOn() ? SincLatency : 0; }
    int GetTailSize() override { return -1; }
    void SerializeSettings(ZStoreContext& context) override;

private:
    static constexpr int SincLatency = ZAudioFilters::Delay::SincTapCount / 2;

    struct Channel {
        ZTapeDelay preDelay;
        std::array<ZAudioFilters::SectionState, 2> filters;
        ZAudioFilters::SectionState saturated;
        ZAudioFilters::Vibrato swept;
        ZTapeDelay dryDelay;
    };
    // The parameter ramps of one block.
    struct Ramps {
        Ramp depth, feedback, saturation;
        ZSweepTremolo jet;
    };

    void FollowRange();
    void Filter(int first, int laneCount, const float* const* inputs, float (*wet)[ZPieceSize], int start,
                int count);
    void GetOffsets(double* offsets, const Reading& reading, int start, int count) const;
    void Sweep(Channel& channel, const Ramps& ramps, const Reading& reading, const double* offsets,
               float* wet, int start, int count) const;
    void FeedBack(ZAudioFilters::Vibrato& line, const Ramp& feedbackRamp, const double* offsets,
                  float* samples, int start, int count) const;
    void Mix(ZTapeDelay& dryDelay, const Ramp& depthRamp, const float* input, const float* wet, float* output,
             int start, int count) const;

    ZPluginParameterInfo mode, depth, range, feedback, phaseDifference, delay;
    ZPluginParameterInfo minimumFrequency, maximumFrequency, jetDepth, jetPhase, saturation;

    ZSweepRange sweep;
    std::array<ZAudioFilters::BiquadSection, 2> filters;
    ZAudioFilters::BiquadSection offsetFilter;
    ZSoftSaturator saturator;
    std::array<Channel, MaxChannels> channels;
    bool readsSinc = false;
    ZQuietSwitch<int> presentMode;
    bool delaysDry = false;
    float mostFeedback = 0;  // in this block
};
