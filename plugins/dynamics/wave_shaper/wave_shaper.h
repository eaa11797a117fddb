#pragma once

#include "dsp/curves/envelope_computer.h"
#include "plugin/effect.h"

// Applies a drawn curve to the magnitude of each sample, and keeps the sign.
class ZWaveShaperAudioEffectPlugin : public ZAudioEffectPlugin {
public:
    ZWaveShaperAudioEffectPlugin();

    void Update() override;
    void Process(const ZHostTimeInfo& time, const float* const* inputs, float* const* outputs,
                 int count) override;
    void SerializeSettings(ZStoreContext& context) override;

    // What the user draws; under the lock. Update brings it into effect.
    ZEnvelope shape;

private:
    // `toCurve` converts a level to an x of the drawing, `fromCurve` the y there back to a level.
    template <typename ToCurve, typename FromCurve>
    void Shape(const float* const* inputs, float* const* outputs, int count, ToCurve toCurve,
               FromCurve fromCurve);

    ZPluginParameterInfo depth, inputGain, outputGain, mode;
    ZEnvelopeComputer curve;
    bool liftsSilence = false;
};
