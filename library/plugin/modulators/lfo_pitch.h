#pragma once

#include "dsp/pitch/note_corrector.h"
#include "dsp/pitch/pitch_detector.h"
#include "plugin/modulators/lfo_source.h"

// Follows the pitch of the first input channel, and stays where it was while there is none.
class ZLFOPitch final : public ZLFOSource {
public:
    ZLFOPitch();

    void Prepare(double rate) override;
    double Process(const ZModulatorInput& input, bool sideChain) override;
    void Store(const ZStoreContext& context) override;

    ZPluginParameterInfo shiftOctaves, shiftSemitones, shiftCents;
    ZPluginParameterInfo minFrequency, maxFrequency;  // what levels 0 and 1 stand for, log10 of hertz
    ZPluginParameterInfo minRecognized, maxRecognized;
    ZPluginParameterInfo stabilization, threshold, accuracy;
    ZPluginParameterInfo autoTuneSpeed, autoTuneDepth;
    ZRelaxed<bool> autoTune = false;

private:
    void UpdateDetector();
    double Tune(double frequency, int count);
    double GetLevel(double frequency) const;

    ZPitchDetectorFFT detector;
    ZNoteCorrector corrector;
    double level = 0.5;
};
