#pragma once

#include <atomic>
#include <chrono>
#include <thread>
#include <vector>

#include "plugin/audio_plugin_adapter.h"
#include "plugin/midi/midi_queue.h"

// Queues what a plug-in tells its host until the host calls on its GUI thread, since most hosts cannot be
// called on any other. Only the newest value of each parameter is kept. Until the host has received it, the
// host's own values of that parameter are older and are ignored. So are values that the host merely repeats
// soon after, as many hosts do.
//
// Hosts record, undo and store what they are told, so they are only told values that they do not know yet. An
// edit begins with the first such value, and ends when the user releases the control. Parameters that
// multiparameters or MIDI controllers move are told once they rest, since some hosts write back all values
// that they are told.
class ZHostMessages : public ZAudioPluginAdapter {
public:
    using Clock = std::chrono::steady_clock;

    void SendAutomation(int index, double value) override;
    void ParameterLed(int index) override;
    void ShowSwitching(int index) override;
    void SendBypassAutomation(bool bypassed) override;
    void EndEdits() override;
    void StateChanged() override;
    void SettingsReplaced() override;
    void ForgetAutomation() override;
    void PrepareProcessing() override;
    void ChangeEditorSize(int width, int height) override;
    void GenerateMIDIEvent(int delta, const ZMIDIProcessorBase::Message& message) override {
        outgoingMIDI.Add(delta, message);
    }

protected:
    explicit ZHostMessages(int parameterCount);

    // Tells the host what is queued. For calls from the host's GUI thread. The host may call back meanwhile.
    void TellHost(Clock::time_point now = Clock::now());
    // Includes parameters that still move: the host is about to save, or may not call again for long.
    void TellHostEverything();
    // The host is about to ask for the latency by itself.
    void ForgetLatency() { latencyChanged = false; }
    // The host sets a parameter: ignored while a newer value is queued, or if it repeats what it was told.
    void TakeParameter(int index, double value, Clock::time_point now = Clock::now());
    bool IsKnownToHost(int index, double value) const { return IsKnown(slots[index], value); }
    bool IsHostHeardOnBypass() const { return IsHeard(slots[bypass]); }
    // Call it when the host reads all parameters, and so knows their present values.
    void LearnParameters();

    virtual double GetParameter(int index) const = 0;
    virtual void SetParameter(int index, double value) = 0;
    // Called before the host is told anything.
    virtual void PrepareHost() {}
    virtual void TellLatency() = 0;
    virtual void TellEditorSize(int, int) {}
    // All parameters may have changed. In a format without a message for that, the host gets the new values.
    virtual void TellSettingsChange();
    virtual void TellBegin(int index) = 0;
    virtual void TellParameter(int index, double value) = 0;
    virtual void TellEnd(int index) = 0;
    virtual void TellBypass(bool bypassed) = 0;
    virtual void TellStateChange() = 0;
    // Called when nothing is queued any more and no edit is open.
    virtual void OnAllTold() {}
    // Something is queued: asks the host to call, if the format can do that. Called on any thread.
    virtual void WakeHost() {}

    ZMIDIQueue outgoingMIDI;

private:
    // Edits are numbered. One edit may move many parameters, and ends when the user releases the control.
    static constexpr int NoEdit = 0;

    struct Slot {
        std::atomic<double> waiting;
        std::atomic<double> known;            // the value that the host knows
        std::atomic<Clock::time_point> told;  // when the host was told that value, if it was
        std::atomic<bool> isLed = false;
        std::atomic<bool> isSwitching = false;
        std::atomic<int> edit = NoEdit;  // the latest edit that has moved the parameter
        int toldEdit = NoEdit;           // the edit whose beginning the host was told, but not its end
    };

    static bool IsHeard(const Slot& slot);
    static bool IsKnown(const Slot& slot, double value);
    void Send(Slot& slot, double value);
    void SendLed();
    void Forget(Slot& slot);
    void SetWaiting();
    void TellWaiting();
    void TellAll();
    void TellIfNew(int index);
    void Tell(int index, double value);
    void TellEnds(int presentEdit);

    const int bypass;  // the slot behind those of the parameters
    std::vector<Slot> slots;
    std::atomic<int> edit = NoEdit + 1;
    std::atomic<bool> isEditing = false;
    std::atomic<bool> stateChanged = false;
    std::atomic<bool> settingsReplaced = false;
    std::atomic<bool> latencyChanged = false;
    std::atomic<uint64_t> editorSize = 0;  // width and height; 0 when the host knows them
    std::atomic<bool> isAnyWaiting = false;
    bool hasOpenEdit = false;             // the host has heard its beginning, but not its end
    std::atomic<std::thread::id> teller;  // the thread on which the host is being told
    std::atomic<bool> isAnyLed = false;
    std::atomic<Clock::time_point> lastLed;
};
