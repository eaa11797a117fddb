#pragma once

#include <functional>

#include "plugin/audio_plugin.h"
#include "plugin/midi/midi_controllers.h"
#include "plugin/midi/note_queue.h"
#include "plugin/parameters/multi_parameter.h"
#include "plugin/plugin_host.h"
#include "plugin/shell/active_presets.h"
#include "plugin/shell/shell_listener.h"
#include "plugin/shell/shell_meters.h"

// Makes a complete plug-in of an effect: shows its parameters to the host, adds multiparameters and MIDI
// controllers, runs it, and stores all of it.
class ZAudioEffectPluginToAudioPluginAdapter : public ZAudioPlugin {
public:
    // Throws when there is no effect.
    explicit ZAudioEffectPluginToAudioPluginAdapter(const ZProduct& product);
    ~ZAudioEffectPluginToAudioPluginAdapter() override;

    // The whole state, as the host keeps it.
    bool Store(const ZStoreContext& context) final;
    // The part that presets hold: the sound, but not how the plug-in is run. The host is told of a load.
    void StoreSettings(const ZStoreContext& context);
    // Moves everything by up to this part of its range; with 1 every value is as likely as any other.
    void GenerateRandomSettings(double amount);

    // New instances begin with the defaults that the user has set for the product.
    bool LoadDefaultSettings();
    void SetDefaultSettingsToCurrent();
    // Loads the current one of the active presets.
    void LoadActivePreset();

    void SetChannelMode(ZChannelMode mode);
    void SetSinc(bool on);
    bool IsSinc() const { return sinc; }
    // Ramps of parameters advance in steps of this many samples at most.
    void SetMaxLFOBlockSize(int samples);
    int GetMaxLFOBlockSize() const { return maxLFOBlockSize; }

    ZAudioEffectPlugin& GetEffect() const { return *effect; }
    ZAudioEffectPluginHost& GetEffectHost() const { return *effectHost; }
    // The adapter that shows a record, or an object with special parameters, to the host, or null.
    ZAutomationAdapter* GetAdapter(int record) const {
        return record < recordAdapters.Count() ? recordAdapters[record] : nullptr;
    }
    ZAutomationAdapter* FindAdapter(const ZPluginSpecialParameterInfo::Object& object) const;
    // The record that an adapter shows, or -1.
    int FindRecord(const ZAutomationAdapter& adapter) const;
    // The editor, or null. Waits for a load that runs on another thread.
    void SetListener(ZShellListener* newListener);

    void InitProcessing() override;
    void BeginAnew() override;
    int GetTailSize() override {
        ZLockGuard guard(processingLock);
        return effect->GetTailSize();
    }
    void SendAutomation(int index, double value) override;

    void ProcessNote(int delta, double beats, int channel, int note, double velocity, bool on) override;
    void ProcessAftertouch(int delta, double beats, int channel, int note, double value) override;
    void ProcessPitchBend(int delta, double beats, int channel, double value) override;
    bool ProcessMIDIController(int delta, double beats, int channel, int controller, double value) override;

    static constexpr int MultiParameterCount = 4;
    // Kept together, since every block checks whether one of them is a switch.
    std::array<ZRelaxed<ZMultiParameterMode>, MultiParameterCount> multiParameterModes;
    ZList<std::unique_ptr<ZMultiParameter>> multiParameters;  // all of them, or none
    ZList<std::unique_ptr<ZModulator>> modulators;            // two, or none
    ZMIDIControllers controllers{*this};
    ZActivePresets activePresets;
    ZShellMeters meters;
    ZRelaxed<int> currentPresetIndex = 0;

protected:
    // As StoreSettings; but after a load the caller runs InitProcessing, when it holds no lock.
    void ExchangeSettings(const ZStoreContext& context);
    // Stores what a product has beyond the settings. Called under the state lock.
    virtual void StoreProduct(const ZStoreContext& context) = 0;

    int PrepareEffect(int channelCount, int rate) override;
    void Update() override {
        effect->UpdateMovedShapes();
        effect->Update();
    }
    PieceLimits PreProcess(const ZPorts& ports, int count) override;
    void Process(const float* const* inputs, float* const* outputs, int count) override;
    bool SkipBlock(int count) override;
    void PostProcess(const ZPorts& ports, int count) override;
    void EndBlock() override {
        // Some hosts put notes behind the end of their block.
        HearAllNotes();
        heldNotes.EndBlock();
    }
    // Receives each piece of the effect's output.
    virtual void AfterProcess(float* const* /*outputs*/, int /*count*/) {}

    void NotifySettingsReplaced();
    std::atomic<ZShellListener*> listener = nullptr;  // changes under the state lock

private:
    void ConnectEffect();
    void ConnectEffectHost();
    void BuildParameterTable();
    void AddEffectParameters();
    ZAutomationAdapter& AddSpecialParameter(const ZPluginSpecialParameterInfo& special);

    bool HasDynamicParameters() const { return effect->info.flags & ZPluginInfo::DynamicParameters; }
    void RemoveEffectParameters();
    void RebuildParameters();
    void ReadMaximumBlockLength() { maximumBlockLength = std::max(effect->info.maximumBlockLength, 1); }

    bool Exchange(const ZStoreContext& context, const std::function<void()>& body);
    void ExchangeGuardedSettings(const ZStoreContext& context);
    void StoreState(const ZStoreContext& context);
    void RandomizeParameters(double amount);
    bool HasSwitches() const {
        return std::ranges::any_of(multiParameterModes,
                                   [](auto& mode) { return mode != ZMultiParameterMode::Normal; });
    }
    void PrepareForProcessing(const float* const* inputs, int count);
    void FollowController(int channel, int controller, double value);
    // Applies the controllers and notes that were played while settings changed.
    void FollowHeldMIDI();

    ZPluginDisplayState displayState;
    ZRelaxed<bool> sinc = false;
    ZRelaxed<int> maxLFOBlockSize = 32;
    ZRelaxed<int> maximumBlockLength;
    int version = CurrentVersion;

    static constexpr int CurrentVersion = 0x50600;
    static constexpr int FirstVersion = 0x50300;
    static constexpr int DefaultLFOBlockSize = 256;
    static constexpr int ModulatorCount = 2;

    static constexpr int ControllerCount = ZMIDIControllerSlot::PitchBend + 1;
    ZHeldValues heldControllers{ChannelCount * ControllerCount};
    using Note = ZNoteQueue::Event;
    ZNoteQueue heldNotes;
    void PlayNote(const Note& played);
    // Notes wait here for the piece of the block in which they lie, instead of all starting with the block.
    ZNoteQueue comingNotes;
    void AwaitNote(const Note& played);
    void HearNote(const Note& heard);
    void HearNotesUntil(int sample) {
        comingNotes.TakeUntil(sample, [this](const Note& heard) { HearNote(heard); });
    }
    void HearAllNotes() { HearNotesUntil(INT_MAX); }

    std::unique_ptr<ZAudioEffectPluginHost> effectHost;
    ZAudioEffectPlugin* effect = nullptr;
    ZList<ZAutomationAdapter*> recordAdapters;
    ZList<ZAutomationAdapter*> specialAdapters;
};
