#pragma once

#include <array>

#include "dsp/curves/signal_generator.h"
#include "plugin/midi/midi_processor.h"
#include "plugins/generators/generator.h"

// Plays one tone of a drawn shape, at the pitch of the latest MIDI note or at a fixed frequency.
class ZOscillatorAudioEffectPlugin : public ZGeneratorEffectPlugin {
public:
    ZOscillatorAudioEffectPlugin();

    void Prepare(int newChannelCount, int newSampleRate) override;
    void Update() override;
    int GetTailSize() override { return -1; }
    void SerializeSettings(ZStoreContext& context) override;

    ZSignalGenerator shape;
    ZRelaxed<int> noteIndex = DefaultNote;

private:
    static constexpr int DefaultNote = 72;

    // The tone neither starts nor ends with a note: it only follows its pitch.
    class NoteReceiver : public ZMIDIProcessorBase {
    public:
        explicit NoteReceiver(ZOscillatorAudioEffectPlugin& owner) : oscillator(owner) {}
        void ProcessNote(int delta, double beats, int channel, int note, double velocity, bool on) override;
        void ProcessPitchBend(int delta, double beats, int channel, double value) override;

    private:
        ZOscillatorAudioEffectPlugin& oscillator;
    };

    void Generate(float* const* outputs, int count) override;
    double GetFrequency() const;

    ZPluginParameterInfo octaves, semitones, cents, pitch, width, frequency;
    NoteReceiver notes{*this};
    ZRelaxed<double> bend = 0;  // in semitones

    struct Voice {
        double phase = 0;  // in periods
        double increment = 0;
    };
    std::array<Voice, MaxChannels> voices;
};
