#pragma once

#include "dsp/curves/adsr.h"
#include "plugin/modulators/lfo_source.h"

// Plays an envelope while notes are held, or while the input is loud.
class ZLFOEnvelope final : public ZLFOSource {
public:
    ZLFOEnvelope();

    void Prepare(double rate) override;
    double Process(const ZModulatorInput& input, bool sideChain) override;
    void Store(const ZStoreContext& context) override;

    void ProcessNote(bool on);
    void SetMode(ZLFOEnvelopeMode newMode);
    ZLFOEnvelopeMode GetMode() const { return mode; }
    // What held the envelope open will not end it: something else drives the modulator from now on.
    void CloseGate();

    ZADSR adsr;
    ZPluginParameterInfo thresholdOn, thresholdOff;
    ZPluginParameterInfo rmsLength;

private:
    static constexpr double Idle = 1e50;

    void FollowLoudness(const ZModulatorInput& input, bool sideChain);
    // At a sample of the present piece.
    void Start(int offset);
    void Release(int offset);
    double GetCurve(double at);
    // When the attack reaches this level.
    double FindAttack(double level);

    ZRelaxed<ZLFOEnvelopeMode> mode = ZLFOEnvelopeMode::MIDI;
    int gate = 0;        // notes held, or 1 while the input is loud
    double time = Idle;  // on the curve, in samples
    double sustainLeft = Idle;
    double energy = 0;
};
