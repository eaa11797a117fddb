#pragma once

#include "dsp/delay.h"
#include "dsp/gliding_sections.h"
#include "dsp/smoothed_value.h"
#include "plugin/effect.h"

// Widens stereo by the difference between left and right: it is added to the left channel and subtracted from
// the right one, so that their sum stays the same. The difference can be limited to a band, and delayed.
class ZStereoExpanderAudioEffectPlugin : public ZAudioEffectPlugin {
public:
    ZStereoExpanderAudioEffectPlugin();

    void Prepare(int newChannelCount, int newSampleRate) override;
    void Update() override;
    void Process(const ZHostTimeInfo& time, const float* const* inputs, float* const* outputs,
                 int count) override;
    bool IsSilent() override;
    int GetTailSize() override { return 2048; }
    void SerializeSettings(ZStoreContext& context) override;

private:
    void LimitResonance();

    ZPluginParameterInfo depth, highPassFrequency, lowPassFrequency, resonance, delay, delayDepth;

    bool isBandLimited = false;
    std::array<ZAudioFilters::BiquadSection, 2> band;
    ZAudioFilters::GlidingSections<2, 1> bandMemory;
    ZSmoothedValue bandLevel;  // lowers the band while the filters resonate too much
    double wantedBandLevel = 1;
    ZSmoothedValue bandMix;  // 0 without the filters
    int restLength = 0;      // since both edges are at their defaults, in samples
    bool hasPlayed = false;
    ZAudioFilters::Delay delayLine;
};
