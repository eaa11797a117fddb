#pragma once

#include "dsp/quiet_switch.h"
#include "plugins/modulation/lfo_effect.h"

// Makes the sound louder and quieter with a drawn LFO shape; each channel reads it at its own phase.
class ZTremoloAudioEffectPlugin : public ZLFOEffectPlugin {
public:
    ZTremoloAudioEffectPlugin();

    void Prepare(int newChannelCount, int newSampleRate) override;
    void Process(const ZHostTimeInfo& time, const float* const* inputs, float* const* outputs,
                 int count) override;
    void SerializeSettings(ZStoreContext& context) override;

private:
    ZPluginParameterInfo depth, phaseDifference, invert;
    ZQuietSwitch<bool> isInverted;
};
