#pragma once

#include <array>

#include "dsp/curves/adsr.h"
#include "plugin/modulators/lfo_source.h"

// Plays an envelope while notes are held, or while the input is loud.
class ZLFOEnvelope final : public ZLFOSource {
public:
    ZLFOEnvelope();

    void Prepare(double rate) override;
    double Process(const ZModulatorInput& input, bool sideChain) override;
    void Store(const ZStoreContext& context) override;

    // Call it for all notes, also for those that the envelope does not play because of the modulator's mode.
    void ProcessNote(int channel, int note, bool on, bool isPlayed);
    void SetMode(ZLFOEnvelopeMode newMode);
    ZLFOEnvelopeMode GetMode() const { return mode; }
    // Releases the envelope when the mode changes, since the notes or the input no longer can.
    void CloseGate();

    ZADSR adsr;
    ZPluginParameterInfo thresholdOn, thresholdOff;
    ZPluginParameterInfo rmsLength;

private:
    static constexpr double Idle = 1e50;

    void ForgetNotes();
    void FollowLoudness(const ZModulatorInput& input, bool sideChain);
    // The gate opens or closes at this sample of the present piece.
    void Start(int offset);
    void Release(int offset);
    double GetCurve(double at);
    // The time at which the attack reaches this level.
    double FindAttack(double level);

    ZRelaxed<ZLFOEnvelopeMode> mode = ZLFOEnvelopeMode::MIDI;
    int gate = 0;  // notes held, or 1 while the input is loud
    // How often each note is held, by channels from 1 on, and how many of these `gate` counts. The others
    // are older than the settings: their end must not silence a newer note.
    std::array<std::array<int, 128>, 17> held{}, counted{};
    double time = Idle;  // on the curve, in samples
    double sustainLeft = Idle;
    double energy = 0;
};
