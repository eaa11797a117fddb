#pragma once

#include "dsp/curves/envelope_computer.h"
#include "plugin/effect.h"

// Gives each sample the loudness that a drawn curve assigns to it, alike for both signs.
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
    // Scales of the drawing: a level is found on it by `toCurve`, and what is drawn there is read by
    // `fromCurve`.
    template <typename ToCurve, typename FromCurve>
    void Shape(const float* const* inputs, float* const* outputs, int count, ToCurve toCurve,
               FromCurve fromCurve);

    ZPluginParameterInfo depth, inputGain, outputGain, mode;
    ZEnvelopeComputer curve;
    bool liftsSilence = false;
};
