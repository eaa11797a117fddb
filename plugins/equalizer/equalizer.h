#pragma once

#include "dsp/saturator.h"
#include "dsp/spectrum/spectral_analyzer.h"
#include "plugins/equalizer/band_automation.h"
#include "plugins/equalizer/equalizer_processor.h"

// Six bands of any filter type, an output gain and a soft saturation, with a spectrum analyzer behind the
// curve.
class ZEqualizerAudioEffectPlugin : public ZAudioEffectPlugin {
public:
    ZEqualizerAudioEffectPlugin();

    void Prepare(int newChannelCount, int newSampleRate) override;
    void Update() override;
    void Process(const ZHostTimeInfo& time, const float* const* inputs, float* const* outputs,
                 int count) override;
    void ProcessSilence(int count) override;
    int GetTailSize() override { return (filters.GetSectionCount() + 1) * 1024; }

    void SerializeSettings(ZStoreContext& context) override;
    void OnSettingsLoaded() override;
    void Randomize(double amount) override;

    // The response of the filters as they are set now, whether or not a block has been processed since.
    ZEqualizerProcessor::Response GetResponse();

    // What an editor shows, and changes under the lock.
    ZEqualizerBase equalizer;
    ZEqualizerBandAutomation automation{*this, equalizer};
    ZSpectralAnalyzer analyzer;

private:
    void Saturate(float* const* channels, int count);

    ZPluginParameterInfo depth, gain, saturation;
    ZEqualizerProcessor filters;
    ZSoftSaturator saturator;
};
