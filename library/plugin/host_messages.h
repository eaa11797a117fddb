#pragma once

#include <atomic>
#include <chrono>
#include <thread>
#include <vector>

#include "plugin/audio_plugin_adapter.h"
#include "plugin/midi/midi_queue.h"

// What a plug-in tells its host waits here until the host calls on a thread on which it listens: most hosts
// cannot stand being called on any other. Of each parameter only the newest value is kept. Until the host has
// it, the host's own values of that parameter are older and don't count. Nor does what it repeats soon after,
// as many do.
//
// Hosts record, undo and store what they hear, so they hear only news: a value that the host knows already is
// not told. An edit begins with the first value that it does not know, and ends when the user's hand lets go.
// What moves without a hand on it is told once it rests, for some hosts write back all that they have heard.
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

    // For calls that hosts make on the thread of their windows. The host may call back meanwhile.
    void TellHost(Clock::time_point now = Clock::now());
    // Also what still moves: the host is about to save, or may not call again for long.
    void TellHostEverything();
    // The host is about to ask by itself.
    void ForgetLatency() { latencyChanged = false; }
    // The host sets a parameter: in vain if it has not heard of a newer value, or repeats what it was told.
    void TakeParameter(int index, double value, Clock::time_point now = Clock::now());
    bool IsKnownToHost(int index, double value) const { return IsKnown(slots[index], value); }
    bool IsHostHeardOnBypass() const { return IsHeard(slots[bypass]); }
    // The host has read all of them.
    void LearnParameters();

    virtual double GetParameter(int index) const = 0;
    virtual void SetParameter(int index, double value) = 0;
    // Before anything is told.
    virtual void PrepareHost() {}
    virtual void TellLatency() = 0;
    virtual void TellEditorSize(int, int) {}
    // All parameters may be others. Without a word for that, the host gets each that it does not know.
    virtual void TellSettingsChange();
    virtual void TellBegin(int index) = 0;
    virtual void TellParameter(int index, double value) = 0;
    virtual void TellEnd(int index) = 0;
    virtual void TellBypass(bool bypassed) = 0;
    virtual void TellStateChange() = 0;
    // Nothing waits any more, and no edit goes on.
    virtual void OnAllTold() {}
    // Something waits, for hosts that can be asked to call. On any thread.
    virtual void WakeHost() {}

    ZMIDIQueue outgoingMIDI;

private:
    // Edits are numbered; those of one hand, which may move many parameters, have one number.
    static constexpr int NoEdit = 0;

    struct Slot {
        std::atomic<double> waiting;
        std::atomic<double> known;            // to the host
        std::atomic<Clock::time_point> told;  // when it has heard that from us, if it has
        std::atomic<bool> isLed = false;
        std::atomic<bool> isSwitching = false;
        std::atomic<int> edit = NoEdit;  // that has moved it
        int toldEdit = NoEdit;           // of which the host has heard the beginning, but not the end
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
    std::atomic<uint64_t> editorSize = 0;  // both sides; 0 when the host knows it
    std::atomic<bool> isAnyWaiting = false;
    bool hasOpenEdit = false;             // the host has heard its beginning, but not its end
    std::atomic<std::thread::id> teller;  // the thread on which the host is being told
    std::atomic<bool> isAnyLed = false;
    std::atomic<Clock::time_point> lastLed;
};
