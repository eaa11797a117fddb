#pragma once

#include "plugin/effect.h"

// The base of all generators: mixes their sound with the input, each at a level of its own. A generator adds
// its parameters behind the two levels and fills the channels.
class ZGeneratorEffectPlugin : public ZAudioEffectPlugin {
public:
    ZGeneratorEffectPlugin();

    void Process(const ZHostTimeInfo& time, const float* const* inputs, float* const* outputs,
                 int count) override;

protected:
    // Writes all channels.
    virtual void Generate(float* const* outputs, int count) = 0;

private:
    ZPluginParameterInfo dry, wet;
};
