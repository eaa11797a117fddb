#pragma once

#include "plugin/midi/midi_processor.h"

// What a plug-in tells its host, whatever the format. The host may call the plug-in back before these return,
// so no lock is held around them.
class ZAudioPluginAdapter {
public:
    virtual ~ZAudioPluginAdapter() = default;
    // The user changed a parameter in the plug-in. From any thread but the audio thread's.
    virtual void SendAutomation(int index, double value) = 0;
    // A multiparameter or a MIDI controller has moved it. Also from the audio thread.
    virtual void ParameterLed(int index) = 0;
    // The next value of this parameter is told after its opposite.
    virtual void ShowSwitching(int index) = 0;
    virtual void SendBypassAutomation(bool bypassed) = 0;
    // The user's hand is on nothing any more.
    virtual void EndEdits() = 0;
    // The user changed something that the state keeps and no parameter shows.
    virtual void StateChanged() = 0;
    // All parameters may have other values, without a hand on them: a slot, a preset or random settings.
    virtual void SettingsReplaced() = 0;
    // What the host has not heard yet of all these is out of date.
    virtual void ForgetAutomation() = 0;
    // The plug-in's latency has changed, and the host should ask for it.
    virtual void PrepareProcessing() = 0;
    // The editor wants the host to make room for it.
    virtual void ChangeEditorSize(int width, int height) = 0;
    // From the audio thread. The host plays to nobody: its blocks may wait, but nothing may come late.
    virtual bool IsOffline() { return false; }
    // From the audio thread, under the processing lock too: the host gets it when the block has ended.
    virtual void GenerateMIDIEvent(int /*delta*/, const ZMIDIProcessorBase::Message&) {}
};
