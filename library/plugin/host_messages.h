#pragma once

#include <atomic>
#include <vector>

#include "plugin/audio_plugin_adapter.h"
#include "plugin/midi/midi_queue.h"

// What a plug-in tells its host waits here until the host calls on a thread on which it listens: most hosts
// cannot stand being called on any other. Of each parameter only the newest value is kept. Until the host has
// it, the host's own values of that parameter are older and don't count.
class ZHostMessages : public ZAudioPluginAdapter {
public:
    void SendAutomation(int index, double value) override;
    void SendBypassAutomation(bool bypassed) override { Send(bypass, bypassed); }
    void ForgetAutomation() override;
    void PrepareProcessing() override;
    void ChangeEditorSize(int width, int height) override;
    void GenerateMIDIEvent(int delta, const ZMIDIProcessorBase::Message& message) override {
        outgoingMIDI.Add(delta, message);
    }

protected:
    explicit ZHostMessages(int parameterCount);

    // For calls that hosts make on the thread of their windows. The host may call back meanwhile.
    void TellHost();
    // The host is about to ask by itself.
    void ForgetLatency() { latencyChanged = false; }
    bool IsHostHeard(int index) const;
    bool IsHostHeardOnBypass() const { return IsHostHeard(bypass); }

    virtual void TellParameter(int index, double value) = 0;
    virtual void TellBypass(bool bypassed) = 0;
    virtual void TellLatency() = 0;
    virtual void TellEditorSize(int, int) {}
    // Something waits, for hosts that can be asked to call. On any thread.
    virtual void WakeHost() {}

    ZMIDIQueue outgoingMIDI;

private:
    void Send(int slot, double value);
    void SetWaiting();
    void Tell(int slot);

    const int bypass;  // the slot behind those of the parameters
    std::vector<std::atomic<double>> values;
    std::atomic<bool> latencyChanged = false;
    std::atomic<uint64_t> editorSize = 0;  // both sides; 0 when the host knows it
    std::atomic<bool> isAnyWaiting = false;
    std::atomic<bool> isTelling = false;
};
