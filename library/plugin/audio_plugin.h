#pragma once

#include "core/threads/synchronizer.h"
#include "plugin/audio/block_path.h"
#include "plugin/audio/cut_fade.h"
#include "plugin/audio/song_clock.h"
#include "plugin/built_in_presets.h"
#include "plugin/effect.h"
#include "plugin/held_values.h"
#include "plugin/midi/midi_processor.h"
#include "plugin/module.h"
#include "plugin/parameters/interpolation.h"

class ZAudioPluginAdapter;

// A plug-in as a host sees it, whatever the host's format: channels, parameters, blocks of audio, MIDI,
// latency and state. The shell that derives from it puts an effect inside.
//
// A host adapter sets sample rate, block size and channels, calls InitProcessing, then ProcessAudio for every
// block. Everything but ProcessAudio and MIDI may come from any thread.
class ZAudioPlugin : public ZMIDIProcessor, public ZAutomationHost, private ZBlockPath::Target {
    // The first member: whatever a plug-in holds is gone when the module ends.
    const ZModuleUse module;
    const ZProduct& product;

public:
    using AutomationAdapter = ZAutomationAdapter;

    explicit ZAudioPlugin(const ZProduct& pluginProduct) : module(pluginProduct), product(pluginProduct) {
        processingLock.InheritPriority();
    }
    ZAudioPlugin(const ZAudioPlugin&) = delete;
    ZAudioPlugin& operator=(const ZAudioPlugin&) = delete;

    // Preparation. These take effect with the next InitProcessing; SetChannelCounts runs it when needed.
    // Answers false, and changes nothing, when that is no rate for audio.
    bool SetSampleRate(double rate);
    // The longest block that the host announces. Longer ones are processed in several pieces.
    void SetBlockSize(int samples);
    void SetChannelCounts(int inputs, int outputs);
    virtual void InitProcessing();
    // The next block does not go on with the last one, and is heard from its first sample on.
    virtual void BeginAnew() { cutFade.Clear(); }

    // One block. The arrays hold eight places for every bus, of which those are read that the host gives.
    // With `replacing` off the result is added to the outputs.
    void ProcessAudio(const float* const* inputs, float* const* outputs, int count, bool replacing);
    // Before a block, from hosts that tell; asked for only with NeedsHostTime.
    void SetHostTime(const ZHostTimeInfo& time);
    // Once for each block, after its time. A cycle that does not end after its start is none.
    void SetTransport(bool isPlaying, double cycleStart, double cycleEnd);
    bool NeedsHostTime() const { return needsHostTime; }
    // The audio then goes past the effect, as late as it would come through it.
    void SetBypass(bool bypass) { bypassed = bypass; }
    bool IsBypassed() const { return bypassed; }
    int GetTotalLatency() const { return totalLatency; }
    virtual int GetTailSize() = 0;

    // Host parameters, by their index. An index that no parameter has changes nothing and answers 0 or an
    // empty text; so does a value that is no number.
    int GetParameterCount() const { return parameters.GetCount(); }
    // With the temporary ones, which follow those that the host sees.
    int GetTotalParameterCount() const { return parameters.GetTotalCount(); }
    void SetParameter(int index, double value);
    // For the host. Spares the plug-in a value that it has but for the precision of the host's numbers. While
    // settings are replaced, the host means the new ones.
    void SetParameterIfChanged(int index, double value);
    // For what moves parameters without a hand on them: the host hears of it once they rest.
    void LeadParameter(int index, double value);
    double GetParameter(int index) const;
    // Where it stands in a new instance, before any settings are loaded.
    double GetParameterDefaultValue(int index) const { return parameters.GetDefault(index); }
    ZPluginParameterInfo::Type GetParameterType(int index) const;
    // With its section before it.
    ZString GetParameterName(int index) const;
    ZString GetParameterNameWithoutSection(int index) const;
    ZString GetParameterSection(int index) const;
    ZString GetParameterID(int index) const { return parameters.GetID(index); }
    // What hosts list: no two are alike. The first within so many letters, the second without sections where
    // that is enough.
    ZStringList GetShortParameterNames(int longest) const;
    ZStringList GetParameterTitles() const;
    ZString GetParameterUnitsName(int index) const;
    ZString GetParameterValueName(int index) const;
    ZString GetParameterValueNameFrom01(int index, double value) const;
    std::optional<double> ParseParameterValueName(int index, const ZString& text) const;
    int FindParameterByID(const ZString& id) const { return parameters.FindByID(id); }
    const ZList<ZAutomationAdapter*>& GetAdapters() const { return parameters.GetAdapters(); }

    void SendAutomation(int index, double value) override;
    void SendSwitch(int index, bool isOn) override;
    void NeedUpdateEditor(ZAutomationAdapter& adapter) override { adapter.editorUpdateWanted = true; }
    // The user switched it in the plug-in.
    void SendBypass();
    // What else the host hears of the user; ZAudioPluginAdapter explains it.
    void EndEdits();
    void SendStateChange();
    // After a slot, a preset or random settings. Nothing is learned from it.
    void SendAllParametersToHost();
    void ForgetAutomation();
    // Of a product that sends MIDI. While the effect processes, `delta` counts its samples in that call.
    void GenerateMIDIEvent(int delta, const Message& message) override;

    // The editor wants the host to make room for it.
    void ChangeEditorSize(int width, int height);

    void SetHostAdapter(ZAudioPluginAdapter* newAdapter) { hostAdapter = newAdapter; }

    // Everything that a host keeps with its project, as one element. Answers whether all of it could be
    // loaded; a save that fails throws.
    virtual bool Store(const ZStoreContext& context) = 0;

    const ZProduct& GetProduct() const { return product; }
    // The place in the song of a sample in the present block.
    double GetBeats(int delta) const override;

    // Replaces those that the module brings.
    void LoadBuiltInPresets(const ZString& path) { builtInPresets.LoadFromFile(path); }
    const ZList<ZXMLItem*>& GetBuiltInPresets() { return builtInPresets.GetItems(); }

    ZChannelLayout channels;
    // The host adapter sets them before anything is played.
    ZString formatText;  // "VST" or "VST3"
    ZString hostName;    // empty where the host does not tell

protected:
    // The longest piece that the effect can stand and that its parameters' ramps allow.
    struct PieceLimits {
        int longest = INT_MAX;
        int whileRamping = 32;
    };

    // Blocks are silent, and wait for no lock, as long as one of these lives. Whoever changes the settings of
    // a plug-in that may be playing has one.
    class Suspension {
    public:
        explicit Suspension(ZAudioPlugin& owner) : plugin(owner) { ++plugin.processingSuspended; }
        ~Suspension();
        Suspension(const Suspension&) = delete;
        Suspension& operator=(const Suspension&) = delete;

    private:
        ZAudioPlugin& plugin;
    };

    bool IsSuspended() const { return processingSuspended > 0; }
    // Unless the processing is suspended by another thread.
    bool LockProcessing(std::optional<ZLockGuard>& guard);
    // The settings are being replaced, or are about to be.
    virtual bool AreSettingsChanging() const { return IsSuspended(); }
    // What the host has set meanwhile.
    void SetHeldParameters();

    // Prepares the effect for this rate; answers its latency. Under both locks.
    virtual int PrepareEffect(int channelCount, int rate) = 0;
    virtual void Update() = 0;
    // Before each host block, without a lock.
    virtual void AwaitChanges(int /*count*/) {}
    // After it, also when it was silent.
    virtual void EndBlock() {}
    bool IsHostOffline() const;
    // The effect plays a note from this sample of the host's block on: the silence after new settings ends
    // there.
    void BeginNote(int sample) { firstNote = std::min(firstNote, std::max(sample, 0)); }
    // Where a sample of the present piece lies in the host's block.
    int GetHostPosition(int sample) const { return partStart + (pieceStart + sample) / path.GetUpsampling(); }
    // Once for each host block, before and after its pieces, with the host's own audio.
    virtual PieceLimits PreProcess(const ZPorts& ports, int count) = 0;
    virtual void Process(const float* const* inputs, float* const* outputs, int count) = 0;
    virtual void PostProcess(const ZPorts& ports, int count) = 0;
    virtual ZBlockPath::Settings GetPathSettings() const;

    // Temporary parameters are replaced under the processing lock: the old adapters are destroyed, and once
    // the new ones are added, the table is built again.
    void DestroyTemporaryAutomationAdapters();
    void RebuildParameterTable();

    // Locks in the order in which they are taken.
    ZLock stateLock;
    mutable ZLock processingLock;

    ZParameterTable parameters;
    ZParameterInterpolation interpolation;
    // What was set while settings changed, until they have.
    ZHeldValues heldParameters;
    // The effect was prepared anew: parameters begin where they are, without a ramp.
    bool isFirstPiece = true;

    ZHostTimeInfo hostTime{.tempo = 120};
    bool needsHostTime = false;
    ZRelaxed<int> processingSampleRate = 44100;

private:
    // Asks whoever serves the parameter; the empty answer where nobody does.
    template <typename Result, typename Question>
    Result Ask(const char* label, int index, Question question) const;
    void ProcessPart(const float* const* inputs, float* const* outputs, int offset, int count,
                     bool replacing);
    void ProcessBlock(ZPorts& ports, int count) override;
    // Whatever is no slider.
    bool HasSteps(int index) const { return GetParameterType(index) != ZPluginParameterInfo::Type::Double; }
    int FollowSwitches(int count);
    void ProcessPieces(ZPorts& ports, int count, int longest, bool interpolating);
    void Silence(float* const* outputs, int count) const;
    void FadeCuts(float* const* outputs, int count);

    ZAudioPluginAdapter* hostAdapter = nullptr;
    ZRelaxed<int> hostSampleRate = 44100;
    ZRelaxed<int> blockSize = 1024;
    ZRelaxed<bool> bypassed = false;
    ZRelaxed<int> totalLatency = 0;
    std::atomic<int> processingSuspended = 0;
    PieceLimits limits;
    std::atomic<bool> isSwitched = false;  // since the last block
    int switchRest = 0;                    // samples until that has surely been heard
    ZBlockPath path;
    ZCutFade cutFade;
    ZRelaxed<int> startLength = 0;
    int firstNote = ZCutFade::NoNote;  // in the present block
    double lastPlayedPosition = 0;
    ZSongClock songClock;
    // Where the effect is in the host's block: in the host's samples, and from there in its own.
    static constexpr int NoPiece = -1;
    int partStart = 0;
    int pieceStart = NoPiece;
    ZBuiltInPresets builtInPresets{ZModule::Get()->GetResources()};
};
