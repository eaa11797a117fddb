#include "plugin/modulators/lfo_pitch.h"

#include <cmath>

#include "values/store_context.h"

namespace {

constexpr double LowestPitch = 20;
const double LowestLog = std::log10(LowestPitch);
const double HighestLog = std::log10(20000);

}  // namespace

ZLFOPitch::ZLFOPitch() {
    const auto setFrequency = [](ZPluginParameterInfo& row, const char* name, const char* key, double hertz) {
        row.SetFloat(name, key, {}, LowestLog, HighestLog, std::log10(hertz), {}, &ZDisplayLogRate);
    };
    const auto setPart = [](ZPluginParameterInfo& row, const char* name, const char* key, double part,
                            const ZParameterText& text) {
        row.SetFloat(name, key, {}, 0, 1, part, {}, &text);
    };
    shiftOctaves.SetInt("Shift octaves", "ShiftOctaves", {}, -10, 10, 0, "{+0}");
    shiftSemitones.SetInt("Shift semitones", "ShiftSemitones", {}, -24, 24, 0, "{+0}");
    shiftCents.SetFloat("Shift cents", "ShiftCents", {}, -100, 100, 0, "{+0.1}");
    setFrequency(minFrequency, "Pitch min frequency", "MinFrequency", 20);
    setFrequency(maxFrequency, "Pitch max frequency", "MaxFrequency", 20000);
    setFrequency(minRecognized, "Pitch min recognized frequency", "MinFrequencyRec", 50);
    setFrequency(maxRecognized, "Pitch max recognized frequency", "MaxFrequencyRec", 2000);
    setPart(stabilization, "Pitch stabilization", "Stabilization", 0.1, ZParameterTextTimeMS);
    setPart(threshold, "Pitch threshold", "Threshold", 0.1, ZParameterTextGain);
    setPart(accuracy, "Pitch detection accuracy", "Accuracy", 0.8, ZParameterTextPercents);
    setPart(autoTuneSpeed, "Pitch auto-tune speed", "AutoTuneSpeed", 0.5, ZParameterTextPercents);
    setPart(autoTuneDepth, "Pitch auto-tune depth", "AutoTuneDepth", 0.5, ZParameterTextPercents);

    AddModulation("Pitch", 50);
    for (ZPluginParameterInfo* row :
         {&shiftOctaves, &shiftSemitones, &shiftCents, &minFrequency, &maxFrequency})
        Add(*row, 50);
    Add(minRecognized, 54);
    Add(maxRecognized, 54, HighestLog);
    Add(stabilization, 55, 0);
    Add(threshold, 51, 0);
    Add(accuracy, 51);
    Add(autoTuneSpeed, 50);
    Add(autoTuneDepth, 50);
}

void ZLFOPitch::Prepare(double rate) {
    ZLFOSource::Prepare(rate);
    detector.SetSampleRate(rate);
    corrector.sampleRate = rate;
    corrector.UpdateCoefficients();
    level = 0.5;
}

double ZLFOPitch::Process(const ZModulatorInput& input, bool) {
    UpdateDetector();
    detector.Feed(input.inputs[0], input.count);
    const double frequency = detector.pitch;
    if (frequency >= LowestPitch) level = GetLevel(autoTune ? Tune(frequency, input.count) : frequency);
    return level;
}

void ZLFOPitch::UpdateDetector() {
    detector.threshold = threshold.value * threshold.value;
    detector.minFrequency = std::pow(10, minRecognized.value);
    detector.maxFrequency = std::pow(10, maxRecognized.value);
    detector.stabilizationTime = stabilization.value;
    const double inaccuracy = 1 - accuracy.value;
    const double overlap = 0.995 - 0.295 * inaccuracy * inaccuracy;
    if (detector.overlap == overlap) return detector.UpdateStabilityCount();
    detector.overlap = overlap;
    detector.UpdateSettings();
}

double ZLFOPitch::Tune(double frequency, int count) {
    corrector.speed = autoTuneSpeed.value;
    corrector.depth = autoTuneDepth.value;
    corrector.UpdateCoefficients();
    corrector.Step(ZFrequencyToNote(frequency), count);
    return ZNoteToFrequency(corrector.outputNote);
}

double ZLFOPitch::GetLevel(double frequency) const {
    double low = minFrequency.value, high = maxFrequency.value;
    if (high <= low) {
        low = LowestLog;
        high = HighestLog;
    }
    const double octaves = shiftOctaves.value + shiftSemitones.value / 12 + shiftCents.value / 1200;
    return std::clamp((std::log10(frequency * std::exp2(octaves)) - low) / (high - low), 0.0, 1.0);
}

void ZLFOPitch::Store(const ZStoreContext& context) {
    ZLFOSource::Store(context);
    context.Value("AutoTuneEnable", autoTune, false);
}
