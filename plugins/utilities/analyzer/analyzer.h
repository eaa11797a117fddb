#pragma once

#include "dsp/meter_levels.h"
#include "dsp/spectrum/spectral_analyzer.h"
#include "plugin/effect.h"
#include "plugins/utilities/analyzer/loudness_meter.h"

// Shows the spectrum, the peaks and the loudness of the sound, which passes unchanged. Nothing is measured
// while no editor shows it.
class ZAnalyzerAudioEffectPlugin : public ZAudioEffectPlugin {
public:
    ZAnalyzerAudioEffectPlugin();

    void Prepare(int newChannelCount, int newSampleRate) override;
    void Update() override;
    void Process(const ZHostTimeInfo& time, const float* const* inputs, float* const* outputs,
                 int count) override;
    void ProcessSilence(int count) override;
    void ProcessUpdate() override;
    void SerializeSettings(ZStoreContext& context) override;

    // What an editor shows. An open editor sets analyzer.shown.
    ZSpectralAnalyzer analyzer;
    ZMeterChannels meterChannels;
    ZMeterLevels peaks;
    ZLoudnessMeterITU1770 loudness;

private:
    ZPluginParameterInfo basicSettings, averageLength, smoothness;
    ZRelaxed<bool> settingsChanged = false;
};
