#pragma once

#include "plugins/modulation/lfo_effect.h"

// Moves the sound between the first two channels with a drawn LFO shape. Further channels stay as they are.
class ZAutopanAudioEffectPlugin : public ZLFOEffectPlugin {
public:
    ZAutopanAudioEffectPlugin();

    void Process(const ZHostTimeInfo& time, const float* const* inputs, float* const* outputs,
                 int count) override;
    void SerializeSettings(ZStoreContext& context) override;

private:
    ZPluginParameterInfo depth, panLaw;
};
