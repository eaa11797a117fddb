#pragma once

#include <array>
#include <cstdint>

#include "core/list.h"

// Receives what is played: notes, controllers, pitch bend. `delta` counts samples from the start of the
// block, `beats` quarter notes from the start of the song; channels run from 0 to 15, notes from 0 to 127,
// values from 0 to 1 unless said otherwise. Everything arrives on the audio thread.
//
// A function that a class does not override calls the listeners, each of which gets the channels of its mask.
class ZMIDIProcessorBase {
public:
    virtual ~ZMIDIProcessorBase() = default;

    virtual void ProcessNote(int delta, double beats, int channel, int note, double velocity, bool on);
    virtual void ProcessAllNotesOff(int delta, double beats);
    virtual void ProcessMonoMode(int delta, double beats, int channel);
    // The note is -1 for the pressure of the whole channel.
    virtual void ProcessAftertouch(int delta, double beats, int channel, int note, double value);
    virtual void ProcessProgramChange(int delta, double beats, int channel, int program);
    virtual void ProcessVolume(int delta, double beats, int channel, double value);
    // -1 to 1, like the pitch bend.
    virtual void ProcessPan(int delta, double beats, int channel, double value);
    virtual void ProcessPitchBend(int delta, double beats, int channel, double value);
    // Answers whether the controller had a meaning.
    virtual bool ProcessMIDIController(int delta, double beats, int channel, int controller, double value);

    // The way back to the host, on the audio thread: a listener passes messages on to its source.
    using Message = std::array<uint8_t, 3>;
    virtual void GenerateMIDIEvent(int delta, const Message& message);
    void GenerateNoteEvent(int delta, int channel, int note, double velocity, bool on);

    void AddListener(ZMIDIProcessorBase& listener);

    int channelMask = -1;

protected:
    template <typename Answer, typename... Parameters, typename... Arguments>
    void Forward(int channel, Answer (ZMIDIProcessorBase::*operation)(int, double, int, Parameters...),
                 int delta, double beats, Arguments... arguments) {
        for (ZMIDIProcessorBase* listener : listeners)
            if (listener->channelMask >> channel & 1)
                (listener->*operation)(delta, beats, channel, arguments...);
    }

    double volume = 0.5;
    double pan = 0;
    double pitchBend = 0;
    ZList<ZMIDIProcessorBase*> listeners;

private:
    ZMIDIProcessorBase* source = nullptr;
};

// Understands raw MIDI messages, and remembers which notes sound: a note that ends while the sustain pedal is
// down goes on until the pedal comes up.
class ZMIDIProcessor : public ZMIDIProcessorBase {
public:
    static constexpr int ChannelCount = 16;

    void ProcessAllNotesOff(int delta, double beats) override;
    void ProcessMonoMode(int delta, double beats, int channel) override;
    bool ProcessMIDIController(int delta, double beats, int channel, int controller, double value) override;

    // Handles a message of up to three bytes. False if it was ignored, and for every program change.
    bool ProcessMIDIEvent(int delta, const uint8_t* bytes);
    // For hosts that deliver notes as events, not as MIDI bytes.
    void ProcessNotePerform(int delta, double beats, int channel, int note, double velocity, bool on);

protected:
    virtual double GetBeats(int delta) const = 0;
    // Call it when other settings are about to end all notes that sound. What the pedal holds of them ends
    // when the same key is struck again: if it ended with the pedal, that would silence the newer note.
    void OutdateNotes() { outdated = sounding; }

private:
    static constexpr int NoteCount = 128;
    using NoteCounters = std::array<std::array<int, NoteCount>, ChannelCount>;

    void ReleasePedal(int delta, double beats, int channel);
    void EndSustained(int delta, double beats, int channel, int note);
    void EndNote(int delta, double beats, int channel, int note, double velocity);

    NoteCounters sounding{};
    NoteCounters sustained{};  // ended by the player, held by the pedal
    NoteCounters outdated{};   // older than the present settings, until the key is struck again
    std::array<bool, ChannelCount> pedalDown{};
};
