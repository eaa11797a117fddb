#pragma once

#include <array>
#include <climits>
#include <variant>

#include "core/threads/event.h"
#include "core/threads/synchronizer.h"
#include "plugin/parameters/parameter_info.h"

class ZADSR;
class ZAutomationAdapter;
class ZMIDIProcessorBase;
class ZSignalGenerator;
class ZStoreContext;
class ZXMLItem;

// An effect is sound, parameters and state. It sees no host format and no window; its editor is a source file
// of its own. Everything that a host does with it arrives through the operations of ZPlugin and
// ZAudioEffectPlugin below.

// How the host moves through the song, in the present block.
struct ZHostTransport {
    bool isPlaying = false;
    bool hasChanged = false;  // isPlaying is not what it was in the block before
    bool hasJumped = false;   // while it plays, by more than two quarter notes
    double cycleStart = -1;   // quarter notes; both are -1 without a cycle
    double cycleEnd = -1;
    // No sample of the song is left out or repeated since the previous block, though a new tempo may have
    // moved the beats.
    bool isContinuous = false;
};

// The host's tempo and position in the song; negative values are unknown.
struct ZHostTimeInfo {
    double tempo = -1;        // beats per minute
    double position = -1;     // quarter notes from the start of the song
    double barPosition = -1;  // quarter notes, start of the present bar
    int signatureNumerator = -1;
    int signatureDenominator = -1;
    double samplePosition = -1;  // samples of the host from the start of the song
    ZHostTransport transport{};
};

// Shared by the shell and its effect.
struct ZPluginDisplayState {
    static constexpr int MaxChannels = 8;

    // What an effect counts and measures in each period, for its editor. Written under the effect's lock.
    struct Counter {
        bool flag = false;  // cleared at the end of a period, unless the count has reached the maximum
        int count = 0;
        int maximum = 0;
        double value = 0;
        double previousValue = 0;
    };

    std::array<Counter, 4> counters;
    // Gain reduction of the present block, for the shell's meter; the shell sets them to 1 after each block.
    std::array<ZRelaxed<double>, MaxChannels> factors;
    // Effects feed their analyzers only while it is set.
    ZRelaxed<bool> enabled = true;

    ZPluginDisplayState() { ResetFactors(); }
    void ResetFactors() { factors.fill(1.0); }
    // The counters begin their next period.
    void RollOver();
};

// Something with several host parameters of its own: a signal generator (4), an envelope (11), or a ready
// adapter.
struct ZPluginSpecialParameterInfo {
    using Object = std::variant<ZSignalGenerator*, ZADSR*, ZAutomationAdapter*>;

    Object object;
    ZString name;
    ZString section;
    int sortKey = 0;
};

// How an effect describes itself to the shell.
struct ZPluginInfo {
    enum Flags : unsigned {
        NoScrolling = 0x04,  // the effect's controls fill the panel
        SplitAreas = 0x08,   // standard, user and right area
        RightAreaDocked = 0x10,
        LeftColumn = 0x20,
        NeedsHostTime = 0x40,  // tempo and position are asked for, and advanced for every piece of a block
        DynamicParameters = 0x80,  // see ParametersWillChange
        GainReductionMeter = 0x200,
        UpdatePending = 0x400,
        ShapesMoved = 0x800,  // the host has moved a shape: its table is updated before it is read
    };

    ZRelaxed<unsigned> flags = LeftColumn;
    ZList<ZPluginParameterInfo*> parameters;  // the effect's own members, in the order of the table
    ZList<ZPluginSpecialParameterInfo> specialParameters;
    int inputBusCount = 1;  // 2 = main input and side-chain
    int maximumInputBusCount = 1;
    // Receives the notes that the plug-in gets, and sends those of the effect.
    ZMIDIProcessorBase* midiReceiver = nullptr;
    // The shell never hands over longer blocks. It reads this once, and again on BlockLengthChanged.
    int maximumBlockLength = INT_MAX;
    ZPluginDisplayState* displayState = nullptr;
};

struct ZPluginMessageArguments {
    std::array<intptr_t, 4> values{};
};

// A way to send numbered messages: the shell to its effect, and the effect back. They are numbers, not
// virtual functions, since other programs may use an effect too, through its module's entry ("…Interface").
struct ZPluginLink {
    using Callback = intptr_t (*)(void* context, int message, const ZPluginMessageArguments& arguments);
    Callback callback = nullptr;
    void* context = nullptr;
};
// -1 without a callback.
intptr_t ZSendPluginMessage(const ZPluginLink& link, int message,
                            const ZPluginMessageArguments& arguments = {});

namespace ZPluginMessage {
enum ToEffect {
    AttachHost = 0,
    Close = 1,
    GetInfo = 2,
    Initialize = 3,
    ParameterChanged = 4,
    CreateEditor = 5,  // these two reach the effect's own editor, ZEffectEditor
    CloseEditor = 6,
    GetEffect = 7,
    StoreSettings = 11,
    LoadSettings = 12,
    ExtensionNotify = 13,
    ExtensionQuery = 14,
    Randomize = 15,
    ExtensionCommand = 20,
    Prepare = 100,
    Process = 101,
    IsSilent = 102,
    GetLatency = 103,
    ProcessSilence = 104,
    GetTailSize = 105,
    ProcessUpdate = 106,
    ProcessingInitialized = 107,
};
// To the shell.
enum ToHost {
    Request = 0,         // with a value whose meaning the effect and its owner have agreed on
    Edited = 1,          // something that is no parameter changed in the effect's editor
    EnabledChanged = 2,  // records were enabled or disabled
    RecordChanged = 3,   // the effect itself has set the record with that index
    // An effect with DynamicParameters may replace its records and special parameters: it sends the first of
    // these two messages, changes its lists under its lock, and sends the second. It does so in Initialize,
    // LoadSettings or ProcessUpdate, while no control of the panel handles an event. Multiparameters,
    // modulators and MIDI controllers can move such parameters; hosts cannot, since they number them once.
    ParametersWillChange = 4,
    ParametersChanged = 5,
    ObjectsChanged = 6,  // the objects behind such parameters have changed and are shown anew
    BlockLengthChanged = 7,
    LastToHost = BlockLengthChanged,
};
}  // namespace ZPluginMessage

// What every effect derives from: parameters and settings.
class ZPlugin : public ZEventTarget {
public:
    ZPlugin() { info.displayState = &ownDisplayState; }
    ~ZPlugin() override;

    virtual intptr_t Dispatch(int message, const ZPluginMessageArguments& arguments);
    void AttachHost(const ZPluginLink& link) { host = link; }
    virtual void Initialize() {}

    // After a change of one parameter; -1 = of something else. Most effects do their work in Update.
    virtual void OnParameterChange(int /*index*/) {}
    // Recomputes what processing reads. Runs before the next block when a parameter with NeedsUpdate has
    // changed.
    virtual void Update() {}
    // These two are called under the lock.
    void UpdateIfNeeded();
    void UpdateMovedShapes();
    // Lets all parameters jump to their present values, without a ramp.
    virtual void SynchronizeParameterValues();

    // All parameters as attributes "parameter" + key, then SerializeSettings. Effects that store more
    // override these, call them and add their own.
    virtual void StoreSettings(ZXMLItem& item);
    virtual void LoadSettings(ZXMLItem& item);
    virtual void SerializeSettings(ZStoreContext&) {}
    virtual void OnSettingsLoaded() {}
    virtual void Randomize(double amount);

    // For private messages between an effect and its owner; -1 = not understood.
    virtual void ExtensionNotify() {}
    virtual intptr_t ExtensionQuery(intptr_t /*question*/) { return -1; }
    virtual intptr_t ExtensionCommand(intptr_t /*command*/, intptr_t /*value*/) { return -1; }

    ZPluginInfo info;
    // Guards everything that processing reads. The shell holds it while it calls Prepare, Process,
    // ProcessSilence, IsSilent, GetLatency, GetTailSize, StoreSettings or LoadSettings, so these do not take
    // it. Update, OnParameterChange, ProcessUpdate and what an editor calls take it themselves, and only
    // briefly. It is re-entrant. Until the shell puts its processing lock here, it is the effect's own.
    ZSynchronizer* lock = &ownLock;
    // The shell's "Sinc" setting: windowed-sinc interpolation instead of linear.
    const ZRelaxed<bool>* sinc = nullptr;

protected:
    // A new row of the parameter table.
    ZPluginParameterInfo& Add(ZPluginParameterInfo& parameter) {
        info.parameters.Add(&parameter);
        return parameter;
    }
    intptr_t SendToHost(ZPluginMessage::ToHost message, intptr_t value = 0) {
        return ZSendPluginMessage(host, message, {{value}});
    }
    // Enables or disables a record's control.
    void SetParameterEnabled(ZPluginParameterInfo& parameter, bool enabled);
    bool IsSincOn() const { return sinc && sinc->Get(); }

private:
    ZLock ownLock;
    ZPluginDisplayState ownDisplayState;
    ZPluginLink host;
};

// An effect that processes audio: at most eight channels of floats, in any block length, in place or not.
class ZAudioEffectPlugin : public ZPlugin {
public:
    static constexpr int MaxChannels = ZPluginDisplayState::MaxChannels;

    intptr_t Dispatch(int message, const ZPluginMessageArguments& arguments) override;

    // Before processing starts and after every change of rate or channels; Update follows. Reserves all
    // memory that blocks and updates will want.
    virtual void Prepare(int newChannelCount, int newSampleRate) {
        channelCount = newChannelCount;
        sampleRate = newSampleRate;
    }
    virtual void Process(const ZHostTimeInfo& time, const float* const* inputs, float* const* outputs,
                         int count) = 0;
    // Called instead of Process when a bypassed effect is skipped: time goes on without audio.
    virtual void ProcessSilence(int /*count*/) {}
    // Called on the GUI thread, twenty times a second while the editor is open.
    virtual void ProcessUpdate() {}
    virtual void OnProcessingInitialized() {}
    // Whether no sound is left in the effect. While bypassed, it is skipped if it also has no tail.
    virtual bool IsSilent() { return true; }
    virtual int GetLatency() { return 0; }
    // In samples, -1 = for ever.
    virtual int GetTailSize() { return 0; }

protected:
    using Ramp = ZPluginParameterInfo::Ramp;

    // The gain of a level parameter over a block.
    Ramp ComputeGainRamp(ZPluginParameterInfo& level, int count, double factor = 1);
    void ApplyGain(ZPluginParameterInfo& level, float* const* channels, int count, double factor = 1);
    void MixGain(ZPluginParameterInfo& level, const float* const* inputs, float* const* outputs, int count,
                 double factor = 1, bool add = false);
    // Like MixGain, but also pans a stereo signal, to the panorama plus the offset: -1 = left, 1 = right.
    void ApplyGainAndPan(ZPluginParameterInfo& level, ZPluginParameterInfo& panorama,
                         const float* const* inputs, float* const* outputs, int count, double factor = 1,
                         double panoramaOffset = 0, bool add = false);
    void CopyInputToOutput(const float* const* inputs, float* const* outputs, int count);

    int channelCount = 0;
    int sampleRate = 0;
    // The answer to the message Prepare, for effects that report something there.
    int prepareResult = 0;
};

// The body of a product's factory export: constructs the effect when there is none, and passes messages to
// it.
template <typename Effect>
intptr_t ZEffectInterface(ZAudioEffectPlugin* effect, int message, const ZPluginMessageArguments* arguments) {
    if (!effect) effect = new Effect;
    if (message == ZPluginMessage::GetEffect) return reinterpret_cast<intptr_t>(effect);
    return effect->Dispatch(message, arguments ? *arguments : ZPluginMessageArguments());
}
using ZEffectFactory = intptr_t (*)(ZAudioEffectPlugin* effect, int message,
                                    const ZPluginMessageArguments* arguments);
