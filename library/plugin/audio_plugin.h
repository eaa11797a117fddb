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
    // Must stay the first member: it is destroyed last, and the module may end with it.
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
    // SetSampleRate answers false, and changes nothing, for an implausible rate.
    bool SetSampleRate(double rate);
    // The longest block that the host announces. Longer ones are processed in several pieces.
    void SetBlockSize(int samples);
    void SetChannelCounts(int inputs, int outputs);
    virtual void InitProcessing();
    // The host starts the processing: the next block does not continue the previous one, nor fade in.
    virtual void BeginAnew() { cutFade.Clear(); }

    // Processes one block. The inputs are eight pointers for every bus, null for a missing channel. With
    // `replacing` off the result is added to the outputs.
    void ProcessAudio(const float* const* inputs, float* const* outputs, int count, bool replacing);
    // The host's tempo and position. Called before each block, if NeedsHostTime and the host tells them.
    void SetHostTime(const ZHostTimeInfo& time);
    // Call it once for each block, after SetHostTime. A cycle counts only if its end lies after its start.
    void SetTransport(bool isPlaying, double cycleStart, double cycleEnd);
    bool NeedsHostTime() const { return needsHostTime; }
    // While bypassed, the audio goes past the effect, delayed by the same latency.
    void SetBypass(bool bypass) { bypassed = bypass; }
    bool IsBypassed() const { return bypassed; }
    int GetTotalLatency() const { return totalLatency; }
    virtual int GetTailSize() = 0;

    // Host parameters, by their index. With an invalid index, or with NaN as value, setters change nothing
    // and getters answer 0 or an empty text.
    int GetParameterCount() const { return parameters.GetCount(); }
    // Includes temporary parameters, which follow those that the host sees.
    int GetTotalParameterCount() const { return parameters.GetTotalCount(); }
    void SetParameter(int index, double value);
    // For values from the host. Ignores one that differs from the present value only by rounding. While
    // settings are being replaced, the value waits and is applied to the new ones.
    void SetParameterIfChanged(int index, double value);
    // For multiparameters and MIDI controllers. The host is told once the parameter has come to rest.
    void LeadParameter(int index, double value);
    double GetParameter(int index) const;
    // The parameter's value in a new instance, before any settings are loaded.
    double GetParameterDefaultValue(int index) const { return parameters.GetDefault(index); }
    ZPluginParameterInfo::Type GetParameterType(int index) const;
    // The name with its section before it.
    ZString GetParameterName(int index) const;
    ZString GetParameterNameWithoutSection(int index) const;
    ZString GetParameterSection(int index) const;
    ZString GetParameterID(int index) const { return parameters.GetID(index); }
    // Unique names for the lists of hosts. The first are cut to `longest` letters; the second have no
    // sections, except where the name alone would be ambiguous.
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
    // The user has switched the bypass in the plug-in: tells the host.
    void SendBypass();
    // Further messages to the host; ZAudioPluginAdapter explains them.
    void EndEdits();
    void SendStateChange();
    // Call it after a slot, a preset or random settings were applied. "Learn" does not record such changes.
    void SendAllParametersToHost();
    void ForgetAutomation();
    // To the host, if the product sends MIDI. During Process, `delta` counts the samples of that call.
    void GenerateMIDIEvent(int delta, const Message& message) override;

    // Asks the host to resize the editor's window.
    void ChangeEditorSize(int width, int height);

    void SetHostAdapter(ZAudioPluginAdapter* newAdapter) { hostAdapter = newAdapter; }

    // Everything that a host keeps with its project, as one element. Answers whether all of it could be
    // loaded; a save that fails throws.
    virtual bool Store(const ZStoreContext& context) = 0;

    const ZProduct& GetProduct() const { return product; }
    // The place in the song of a sample in the present block.
    double GetBeats(int delta) const override;

    // Replaces the presets that are built into the module.
    void LoadBuiltInPresets(const ZString& path) { builtInPresets.LoadFromFile(path); }
    const ZList<ZXMLItem*>& GetBuiltInPresets() { return builtInPresets.GetItems(); }

    ZChannelLayout channels;
    // The host adapter sets them before anything is played.
    ZString formatText;  // "VST" or "VST3"
    ZString hostName;    // empty where the host does not tell

protected:
    // How long the pieces of a block may be: for the effect, and while parameters ramp.
    struct PieceLimits {
        int longest = INT_MAX;
        int whileRamping = 32;
    };

    // While a Suspension exists, blocks are silent and wait for no lock. Create one before you replace the
    // settings of a plug-in that may be playing.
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
    // Takes the processing lock; in a suspension it answers false rather than wait for it.
    bool LockProcessing(std::optional<ZLockGuard>& guard);
    // The settings are being replaced, or are about to be.
    virtual bool AreSettingsChanging() const { return IsSuspended(); }
    // Applies the parameters that the host has set while settings were being replaced.
    void SetHeldParameters();

    // Prepares the effect for this rate; answers its latency. Under both locks.
    virtual int PrepareEffect(int channelCount, int rate) = 0;
    virtual void Update() = 0;
    // Called before each host block, without a lock: the block may wait here for a change of settings.
    virtual void AwaitChanges(int /*count*/) {}
    // Called after each host block, also after a silent one.
    virtual void EndBlock() {}
    bool IsHostOffline() const;
    // The effect plays a note from this sample of the host's block on: the silence after new settings ends
    // there.
    void BeginNote(int sample) { firstNote = std::min(firstNote, std::max(sample, 0)); }
    // Where a sample of the present piece lies in the host's block.
    int GetHostPosition(int sample) const { return partStart + (pieceStart + sample) / path.GetUpsampling(); }
    // PreProcess and PostProcess get the host's own audio, before and after Process gets the pieces.
    virtual PieceLimits PreProcess(const ZPorts& ports, int count) = 0;
    virtual void Process(const float* const* inputs, float* const* outputs, int count) = 0;
    virtual void PostProcess(const ZPorts& ports, int count) = 0;
    virtual ZBlockPath::Settings GetPathSettings() const;

    // Temporary parameters are replaced under the processing lock: the old adapters are destroyed, and once
    // the new ones are added, the table is built again.
    void DestroyTemporaryAutomationAdapters();
    void RebuildParameterTable();

    // The lock order: stateLock before processingLock.
    ZLock stateLock;
    mutable ZLock processingLock;

    ZParameterTable parameters;
    ZParameterInterpolation interpolation;
    // Values that the host sets while settings are being replaced wait here until that is done.
    ZHeldValues heldParameters;
    // True after the effect was prepared: parameters then begin at their present values, without a ramp.
    bool isFirstPiece = true;

    ZHostTimeInfo hostTime{.tempo = 120};
    bool needsHostTime = false;
    ZRelaxed<int> processingSampleRate = 44100;

private:
    // Asks the adapter that serves the parameter; answers Result() for an invalid index.
    template <typename Result, typename Question>
    Result Ask(const char* label, int index, Question question) const;
    void ProcessPart(const float* const* inputs, float* const* outputs, int offset, int count,
                     bool replacing);
    void ProcessBlock(ZPorts& ports, int count) override;
    // True for all but continuous parameters.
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
    std::atomic<bool> isSwitched = false;  // a parameter with steps has changed since the last block
    int switchRest = 0;                    // samples until the effect has surely followed that change
    ZBlockPath path;
    ZCutFade cutFade;
    int firstNote = ZCutFade::NoNote;  // in the present block
    double lastPlayedPosition = 0;
    double nextSample = -1;  // where the next block begins if the song goes on
    ZSongClock songClock;
    // The effect's position in the host's block: partStart host samples, plus pieceStart up-sampled ones.
    static constexpr int NoPiece = -1;
    int partStart = 0;
    int pieceStart = NoPiece;
    ZBuiltInPresets builtInPresets{ZModule::Get()->GetResources()};
};
