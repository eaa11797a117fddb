#include "editor/modulators/pages/modulator_page.h"
#include "gui/controls/widgets/caption_button.h"

namespace {

class PitchPage final : public ZModulatorPage {
public:
    PitchPage(ZControl* parentControl, ZLFO& modulator)
        : ZModulatorPage(parentControl, "Pitch", modulator,
                         "<name>Pitch panel</name> configures the pitch mode, in which the modulator follows "
                         "the pitch of the first input channel: the higher the note, the higher the "
                         "modulation. It needs a single voice or instrument, and stays where it is while "
                         "there is no pitch.<p><example>For example, let it control a frequency over its "
                         "whole range, and that frequency follows the melody.</example>") {
        AddRange();
        AddDetector();
        AddShift();
        AddAutoTune();
    }

private:
    void AddRange();
    void AddDetector();
    void AddShift();
    void AddAutoTune();

    ZLFOPitch& pitch = lfo.pitch;
};

void PitchPage::AddRange() {
    rows.AddSlider(
        "MinFrequency", "Min frequency", pitch.minFrequency,
        "<name>Min frequency</name> defines the pitch at which the modulation has its minimum. To make a "
        "frequency parameter follow the pitch exactly, set both limits to the limits of that parameter.");
    rows.AddSlider(
        "MaxFrequency", "Max frequency", pitch.maxFrequency,
        "<name>Max frequency</name> defines the pitch at which the modulation reaches its maximum. Unless it "
        "lies above <reference>Min frequency</reference>, the whole range from 20Hz to 20kHz is used.");
    AddModulation(pitch, "pitch detector");
}

void PitchPage::AddDetector() {
    ZRowsPanel& panel =
        AddPanel("Detector", "Detector",
                 "<name>Detector panel</name> contains parameters affecting the pitch detection. These you "
                 "can use to make the detector work well with your audio material.");
    panel.AddSlider(
        "MinFrequencyRec", "Min frequency", pitch.minRecognized,
        "<name>Min frequency</name> defines the lowest pitch that the detector looks for. Set it just below "
        "the lowest note of your material, so that hum and rumble are not taken for notes.");
    panel.AddSlider(
        "MaxFrequencyRec", "Max frequency", pitch.maxRecognized,
        "<name>Max frequency</name> defines the highest pitch that the detector looks for. Set it just above "
        "the highest note of your material, so that harmonics are not taken for notes.");
    panel.AddSlider("Stabilization", "Stabilization", pitch.stabilization,
                    "<name>Stabilization</name> defines how long a new pitch must last before the detector "
                    "believes it. Longer times ignore short mistakes, but follow a quick melody later.");
    panel.AddSlider("Accuracy", "Accuracy", pitch.accuracy,
                    "<name>Accuracy</name> defines how quickly and accurately the detector will work at the "
                    "expense of higher CPU usage.");
    panel.AddSlider("Threshold", "Threshold", pitch.threshold,
                    "<name>Threshold</name> defines the level that the input must reach for its pitch to "
                    "count. Raise it when breaths or noise between the notes move the parameters.");
}

void PitchPage::AddShift() {
    ZRowsPanel& panel =
        AddPanel("Shift", "Shift",
                 "<name>Shift panel</name> lets you shift the detected frequency by specified different "
                 "amounts. All parameters do basically the same thing, but in different units.");
    panel.AddSlider("Octaves", "Octaves", pitch.shiftOctaves,
                    "<name>Octaves</name> shifts the detected pitch by specified number of octaves.");
    panel.AddSlider("Semitones", "Semitones", pitch.shiftSemitones,
                    "<name>Semitones</name> shifts the detected pitch by specified number of semitones.");
    panel.AddSlider(
        "Cents", "Cents", pitch.shiftCents,
        "<name>Cents</name> shifts the detected pitch by specified number of cents of a semitone.");
}

void PitchPage::AddAutoTune() {
    ZRowsPanel& panel = AddPanel("Auto-tune", "Auto-tune",
                                 "<name>Auto-tune panel</name> pulls the detected pitch to the nearest "
                                 "semitone before it is used, so that the modulation moves in notes even "
                                 "when the input is out of tune or slides. The input itself is not changed.");
    panel.AddSwitch(pitch.autoTune).help =
        ZTranslate("<name><img icon=enable> button</name> enables or disables the auto-tuner.");
    panel.AddSlider("Speed", "Speed", pitch.autoTuneSpeed,
                    "<name>Speed</name> defines how quickly a new note is pulled to its semitone. Low values "
                    "keep slides, high values make the pitch jump from note to note, if "
                    "<reference>Depth</reference> is high too.");
    panel.AddSlider("Depth", "Depth", pitch.autoTuneDepth,
                    "<name>Depth</name> defines how exact each note becomes. With 100% even a vibrato is "
                    "removed. Lower values only correct what stays out of tune for a while.");
}

}  // namespace

ZModulatorPage& ZAddPitchPage(ZLayout& pages, ZLFO& lfo) {
    return pages.Add<PitchPage>(lfo);
}
