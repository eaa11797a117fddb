#include "plugins/generators/oscillator/oscillator.h"

#include <cmath>

#include "dsp/channels.h"
#include "dsp/turns.h"
#include "values/format.h"
#include "values/store_context.h"

namespace {

// log10 of hertz. At the lowest frequency the parameter is off, and the note sets the pitch.
const double NoFrequency = std::log10(20);
constexpr const char* NoFrequencyText = "Disabled";

bool IsFrequencySet(double value) {
    return std::abs(value - NoFrequency) >= 1e-6;
}

const ZParameterText FrequencyText = {
    [](const ZPluginParameterInfo&, double value) {
        return IsFrequencySet(value) ? ZFormatFrequencyLog(value) : ZString(NoFrequencyText);
    },
    [](const ZPluginParameterInfo&, const ZString& text) {
        return text.Trim().EqualsNoCase(NoFrequencyText) ? NoFrequency : ZReadFrequencyLog(text);
    },
};

constexpr double BendRange = 2;  // semitones

double GetRatio(double semitones) {
    return std::exp2(semitones / 12);
}

}  // namespace

ZOscillatorAudioEffectPlugin::ZOscillatorAudioEffectPlugin() {
    using enum ZPluginParameterInfo::Flags;
    Add(octaves)
        .SetInt("Octaves", "Octaves", "<name>Octaves</name> defines global pitch change in octaves.", -3, 3,
                0, "{+0}")
        .Without(Randomizable);
    Add(semitones)
        .SetInt("Semitones", "Semitones", "<name>Semitones</name> defines global pitch change in semitones.",
                -12, 12, 0, "{+0}")
        .Without(Randomizable);
    Add(cents)
        .SetFloat("Cents", "Cents", "<name>Cents</name> defines global pitch change in cents of a semitone.",
                  -100, 100, 0, "{+0.1}")
        .With(Interpolated)
        .Without(Randomizable);
    Add(pitch)
        .SetFloat(
            "Pitch", "Pitch",
            "<name>Pitch</name> defines global pitch change, not limited to any units. It can be manipulated "
            "using MIDI pitch-bend controller.",
            -24, 24, 0, "{+0.02} semitones")
        .With(Interpolated)
        .Without(Randomizable);
    Add(width)
        .SetFloat(
            "Width", "Width",
            "<name>Width</name> defines pitch difference between channels. This can generally be used to "
            "perform some kind of stereo expansion or make the track sound like it has been recorded twice "
            "and panned hard left and hard right.",
            -12, 12, 0, "{0.02} semitones")
        .With(Interpolated)
        .Without(Randomizable);
    Add(frequency)
        .SetFloat("Frequency", "Frequency",
                  "<name>Frequency</name> overrides the frequency of the note on the piano.", NoFrequency,
                  std::log10(20000), NoFrequency, "", &FrequencyText)
        .With(Interpolated)
        .Without(Randomizable);
    info.specialParameters.Add({.object = &shape, .name = "Shape"});
    info.midiReceiver = &notes;
    info.flags.SetBits(ZPluginInfo::NoScrolling);
}

void ZOscillatorAudioEffectPlugin::Prepare(int newChannelCount, int newSampleRate) {
    ZGeneratorEffectPlugin::Prepare(newChannelCount, newSampleRate);
    voices.fill({});
}

double ZOscillatorAudioEffectPlugin::GetFrequency() const {
    const double fixed = frequency.Get();
    return IsFrequencySet(fixed) ? std::pow(10, fixed) : 440 * GetRatio(noteIndex - 69);
}

void ZOscillatorAudioEffectPlugin::Update() {
    ZLockGuard guard(lock);
    if (sampleRate <= 0) return;
    const double spread = width.Get();
    const double shift = semitones.Get() + bend + 12 * octaves.Get() + 0.01 * cents.Get() + pitch.Get();
    const double increment = GetFrequency() / sampleRate;
    for (int channel = 0; channel < channelCount; ++channel) {
        voices[channel].increment =
            increment * GetRatio(shift + ZSpreadChannel(channel, channelCount, spread));
    }
}

void ZOscillatorAudioEffectPlugin::Generate(float* const* outputs, int count) {
    const double phase = voices[0].phase;
    for (int channel = 0; channel < channelCount; ++channel) {
        Voice& voice = voices[channel];
        double increment = voice.increment;
        // Without a width all channels play one tone: their phases glide to that of the first channel.
        if (width.Get() == 0) increment += ZGetGlide(voice.phase, phase, count, sampleRate);
        shape.Render(outputs[channel], voice.phase, increment, count);
        voice.phase = shape.WrapPhase(voice.phase + count * increment);
    }
}

void ZOscillatorAudioEffectPlugin::SerializeSettings(ZStoreContext& context) {
    context.Within(0, 127).AlwaysValue("NoteIndex", noteIndex, DefaultNote);
    shape.Store(context.Child("Shape"));
}

void ZOscillatorAudioEffectPlugin::NoteReceiver::ProcessNote(int, double, int, int note, double, bool on) {
    if (!on) return;
    oscillator.noteIndex = note;
    oscillator.info.flags.SetBits(ZPluginInfo::UpdatePending);
}

void ZOscillatorAudioEffectPlugin::NoteReceiver::ProcessPitchBend(int, double, int, double value) {
    oscillator.bend = BendRange * value;
    oscillator.info.flags.SetBits(ZPluginInfo::UpdatePending);
}
