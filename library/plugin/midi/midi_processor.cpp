#include "plugin/midi/midi_processor.h"

#include <algorithm>
#include <utility>

#include "core/exception.h"

void ZMIDIProcessorBase::ProcessNote(int delta, double beats, int channel, int note, double velocity,
                                     bool on) {
    Forward(channel, &ZMIDIProcessorBase::ProcessNote, delta, beats, note, velocity, on);
}

void ZMIDIProcessorBase::ProcessAllNotesOff(int delta, double beats) {
    for (ZMIDIProcessorBase* listener : listeners) listener->ProcessAllNotesOff(delta, beats);
}

void ZMIDIProcessorBase::ProcessMonoMode(int delta, double beats, int channel) {
    Forward(channel, &ZMIDIProcessorBase::ProcessMonoMode, delta, beats);
}

void ZMIDIProcessorBase::ProcessAftertouch(int delta, double beats, int channel, int note, double value) {
    Forward(channel, &ZMIDIProcessorBase::ProcessAftertouch, delta, beats, note, value);
}

void ZMIDIProcessorBase::ProcessProgramChange(int delta, double beats, int channel, int program) {
    Forward(channel, &ZMIDIProcessorBase::ProcessProgramChange, delta, beats, program);
}

void ZMIDIProcessorBase::ProcessVolume(int delta, double beats, int channel, double value) {
    volume = value;
    Forward(channel, &ZMIDIProcessorBase::ProcessVolume, delta, beats, value);
}

void ZMIDIProcessorBase::ProcessPan(int delta, double beats, int channel, double value) {
    pan = value;
    Forward(channel, &ZMIDIProcessorBase::ProcessPan, delta, beats, value);
}

void ZMIDIProcessorBase::ProcessPitchBend(int delta, double beats, int channel, double value) {
    pitchBend = value;
    Forward(channel, &ZMIDIProcessorBase::ProcessPitchBend, delta, beats, value);
}

bool ZMIDIProcessorBase::ProcessMIDIController(int delta, double beats, int channel, int controller,
                                               double value) {
    Forward(channel, &ZMIDIProcessorBase::ProcessMIDIController, delta, beats, controller, value);
    return false;
}

void ZMIDIProcessorBase::AddListener(ZMIDIProcessorBase& listener) {
    listeners.Add(&listener);
    listener.source = this;
}

void ZMIDIProcessorBase::GenerateMIDIEvent(int delta, const Message& message) {
    if (source) source->GenerateMIDIEvent(delta, message);
}

void ZMIDIProcessorBase::GenerateNoteEvent(int delta, int channel, int note, double velocity, bool on) {
    const auto status = static_cast<uint8_t>((on ? 0x90 : 0x80) | (channel & 0x0F));
    const auto strength = static_cast<uint8_t>(velocity > 0 ? std::min(velocity, 1.0) * 127 : 0);
    GenerateMIDIEvent(delta, {status, static_cast<uint8_t>(note & 0x7F), strength});
}

bool ZMIDIProcessor::ProcessMIDIEvent(int delta, const uint8_t* bytes) {
    return ZBoundary("ZMIDIProcessor::ProcessMIDIEvent", false, [&] {
        if (delta > 0) --delta;
        const double beats = GetBeats(delta);
        const int channel = bytes[0] & 0x0F;
        const auto data = [bytes](int index) { return bytes[index] & 0x7F; };
        switch (bytes[0] & 0xF0) {
            case 0x80:
            case 0x90: {
                const bool on = (bytes[0] & 0xF0) == 0x90 && data(2) != 0;
                ProcessNotePerform(delta, beats, channel, data(1), std::max(data(2) - 1, 0) / 127.0, on);
                return true;
            }
            case 0xA0:
                ProcessAftertouch(delta, beats, channel, data(1), data(2) / 127.0);
                return true;
            case 0xB0:
                return ProcessMIDIController(delta, beats, channel, data(1), data(2) / 127.0);
            case 0xC0:
                ProcessProgramChange(delta, beats, channel, data(1));
                return false;
            case 0xD0:
                ProcessAftertouch(delta, beats, channel, -1, data(1) / 127.0);
                return true;
            case 0xE0:
                // Projects and stored settings rely on this scale, whose centre is not quite 0.
                ProcessPitchBend(delta, beats, channel, (data(2) << 8 | data(1)) * (2 / 32767.0) - 1);
                return true;
            default:
                return false;
        }
    });
}

void ZMIDIProcessor::ProcessNotePerform(int delta, double beats, int channel, int note, double velocity,
                                        bool on) {
    ZBoundary("ZMIDIProcessor::ProcessNotePerform", [&] {
        if (channel < 0 || channel >= ChannelCount || note < 0 || note >= NoteCount) return;
        if (on) {
            if (std::exchange(outdated[channel][note], 0) > 0) EndSustained(delta, beats, channel, note);
            ++sounding[channel][note];
            ProcessNote(delta, beats, channel, note, velocity, true);
        } else if (pedalDown[channel]) {
            ++sustained[channel][note];
        } else {
            EndNote(delta, beats, channel, note, velocity);
        }
    });
}

void ZMIDIProcessor::EndNote(int delta, double beats, int channel, int note, double velocity) {
    // Some hosts end notes that they never started.
    int& count = sounding[channel][note];
    count = std::max(count - 1, 0);
    ProcessNote(delta, beats, channel, note, velocity, false);
}

void ZMIDIProcessor::ProcessAllNotesOff(int delta, double beats) {
    ZBoundary("ZMIDIProcessor::ProcessAllNotesOff", [&] {
        ZMIDIProcessorBase::ProcessAllNotesOff(delta, beats);
        sustained = {};
        for (int channel = 0; channel < ChannelCount; ++channel)
            for (int note = 0; note < NoteCount; ++note)
                while (sounding[channel][note] > 0) EndNote(delta, beats, channel, note, 0);
    });
}

void ZMIDIProcessor::ProcessMonoMode(int delta, double beats, int channel) {
    ZMIDIProcessorBase::ProcessMonoMode(delta, beats, channel);
    ProcessAllNotesOff(delta, beats);
}

void ZMIDIProcessor::ReleasePedal(int delta, double beats, int channel) {
    for (int note = 0; note < NoteCount; ++note) EndSustained(delta, beats, channel, note);
}

void ZMIDIProcessor::EndSustained(int delta, double beats, int channel, int note) {
    for (int& held = sustained[channel][note]; held > 0; --held) EndNote(delta, beats, channel, note, 0);
}

bool ZMIDIProcessor::ProcessMIDIController(int delta, double beats, int channel, int controller,
                                           double value) {
    return ZBoundary("ZMIDIProcessor::ProcessMIDIController", false, [&] {
        ZMIDIProcessorBase::ProcessMIDIController(delta, beats, channel, controller, value);
        switch (controller) {
            case 7:
                ProcessVolume(delta, beats, channel, value);
                return true;
            case 10:
                ProcessPan(delta, beats, channel, value * 2 - 1);
                return true;
            case 64:
                pedalDown[channel] = value >= 0.5;
                if (!pedalDown[channel]) ReleasePedal(delta, beats, channel);
                return true;
            case 123:
                ProcessAllNotesOff(delta, beats);
                return true;
            case 126:
                ProcessMonoMode(delta, beats, channel);
                return true;
            default:
                return false;
        }
    });
}
