#pragma once

#include "plugin/midi/midi_processor.h"

// What a plug-in tells its host, whatever the format. The host may call the plug-in back before these return,
// so no lock is held around them.
class ZAudioPluginAdapter {
public:
    virtual ~ZAudioPluginAdapter() = default;
    // The user changed a parameter in the plug-in. From any thread but the audio thread's.
    virtual void SendAutomation(int index, double value) = 0;
    // A multiparameter or a MIDI controller has moved the parameter. From any thread, the audio thread too.
    virtual void ParameterLed(int index) = 0;
    // Before the next value of this switch, the host gets the opposite one, so that it sees the switch move.
    virtual void ShowSwitching(int index) = 0;
    virtual void SendBypassAutomation(bool bypassed) = 0;
    // The user has released all controls: edits end.
    virtual void EndEdits() = 0;
    // The user changed something that the state keeps and no parameter shows.
    virtual void StateChanged() = 0;
    // All parameters may have new values: a slot or a preset was loaded, or settings were drawn at random.
    virtual void SettingsReplaced() = 0;
    // Drops the changes above that the host has not been told yet: they are out of date.
    virtual void ForgetAutomation() = 0;
    // The plug-in's latency has changed, and the host should ask for it.
    virtual void PrepareProcessing() = 0;
    // Asks the host to resize the editor's window.
    virtual void ChangeEditorSize(int width, int height) = 0;
    // From the audio thread. True in an export: blocks may wait, but no change may take effect late.
    virtual bool IsOffline() { return false; }
    // From the audio thread, perhaps under the processing lock: the host gets it after the block.
    virtual void GenerateMIDIEvent(int /*delta*/, const ZMIDIProcessorBase::Message&) {}
};
