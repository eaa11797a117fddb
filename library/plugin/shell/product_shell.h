#pragma once

#include <chrono>
#include <optional>

#include "plugin/shell/deferred_task.h"
#include "plugin/shell/shell.h"

// The plug-in of every product of the family: an effect in its shell, with up-sampling and eight preset
// slots, which the editor calls A to H. A musician switches between them with MIDI program changes too.
class ZTarvickAudioEffectPlugin final : public ZAudioEffectPluginToAudioPluginAdapter {
public:
    static constexpr int SlotCount = 8;
    static constexpr int MaxUpsampling = 16;

    explicit ZTarvickAudioEffectPlugin(const ZProduct& product);

    void ProcessProgramChange(int delta, double beats, int channel, int program) override;
    // Keeps the present settings in their slot and loads those of another one.
    void SwitchPreset(int slot);
    // Switches to the slot that the last program change has asked for.
    void SwitchToRequestedPreset();
    int GetPresetSlot() const { return currentSlot; }
    // -1 before the first switch.
    int GetPreviousPresetSlot() const { return previousSlot; }

    void SetUpsampling(int factor, bool highQuality);
    int GetUpsampling() const { return upsampling; }
    bool IsUpsamplingHighQuality() const { return highQualityUpsampling; }

private:
    friend class ZMorph;

    void StoreProduct(const ZStoreContext& context) override;
    void FollowProgramChange();
    void ExchangeSlots(int slot);
    void AwaitChanges(int count) override;
    void MeasureLead();
    bool RunsAhead();
    bool AreSettingsChanging() const override { return requestedSlot != NoSlot || IsSuspended(); }
    void StorePresetSlots(const ZStoreContext& context);
    ZBlockPath::Settings GetPathSettings() const override;

    ZRelaxed<int> upsampling = 1;
    ZRelaxed<bool> highQualityUpsampling = true;

    // Guarded by the state lock. The document of the current slot is out of date until the next switch.
    std::array<ZXMLItem, SlotCount> slots;
    ZRelaxed<int> currentSlot = 0;
    ZRelaxed<int> previousSlot = -1;
    static constexpr int NoSlot = -1;
    std::atomic<int> requestedSlot = NoSlot;  // by a program change, until the switch is complete
    std::optional<ZDeferredTask> switchTask;
    // For the audio thread: when the latest program change came, and how far the host is ahead of real time.
    std::chrono::steady_clock::time_point requestTime;
    std::chrono::steady_clock::time_point lookTime;
    static constexpr int SamplesPerLook = 8000;
    int playedSinceLook = SamplesPerLook;
    double secondsAhead = 0;
};

// Null when there is no effect to make a plug-in of.
std::unique_ptr<ZAudioPlugin> ZCreateProductShell(const ZProduct& product);
