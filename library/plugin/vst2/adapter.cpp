#include "plugin/vst2/adapter.h"

#include <algorithm>
#include <string_view>

#include "plugin/host_state.h"
#include "plugin/shell/product_shell.h"

namespace Vst2 {

namespace {

// Hosts do not tell the size of their text buffers. These lengths are safe.
constexpr int ParameterRoom = 24;
constexpr int UnitRoom = 8;
constexpr int EffectNameRoom = 31;
constexpr int VendorRoom = 63;
constexpr int PinRoom = 63;

intptr_t WriteText(void* target, const ZString& text, size_t room) {
    if (!target) return 0;
    const std::string bytes = text.ToStdString();
    size_t length = std::min(bytes.size(), room);
    // Never cuts a UTF-8 sequence in two.
    while (length < bytes.size() && (bytes[length] & 0xC0) == 0x80) --length;
    *std::copy_n(bytes.data(), length, static_cast<char*>(target)) = 0;
    return 1;
}

// Older hosts know no surround, or no plug-ins without inputs.
constexpr int FirstVersionWithSurround = 2300;
constexpr int FirstVersionWithoutInputs = 100;

// The label of the ZBoundary around a call to the editor.
const char* GetEditorLabel(int32_t opcode) {
    switch (opcode) {
        case effEditGetRect:
            return "ZAudioPluginVSTAdapter::ZEditor::getRect";
        case effEditOpen:
            return "ZAudioPluginVSTAdapter::ZEditor::open";
        case effEditClose:
            return "ZAudioPluginVSTAdapter::ZEditor::close";
        case effEditKeyDown:
            return "ZAudioPluginVSTAdapter::ZEditor::onKeyDown";
        default:
            return "ZAudioPluginVSTAdapter::ZEditor::onKeyUp";
    }
}

// The time information that the host is asked for before notes, and before a block.
constexpr int EventTimes = kVstPpqPosValid | kVstTempoValid | kVstBarsValid | kVstTimeSigValid;
constexpr int BlockTimes = EventTimes | kVstCyclePosValid | kVstTransportChanged | kVstTransportPlaying |
                           kVstTransportCycleActive | kVstAutomationWriting | kVstAutomationReading;

}  // namespace

ZAudioPluginVSTAdapter::ZAudioPluginVSTAdapter(HostCallback* hostCallback,
                                               std::unique_ptr<ZAudioPlugin> newPlugin)
    : ZHostMessages(newPlugin->GetParameterCount()), host(hostCallback), plugin(std::move(newPlugin)) {
    const int hostVersion = static_cast<int>(CallHost(audioMasterVersion));
    ZChannelLayout& channels = plugin->channels;
    if (hostVersion < FirstVersionWithSurround && channels.channelsPerBus > 2)
        channels.Build(channels.GetInputBusCount(), false);

    effect.object = this;
    effect.numParams = plugin->GetParameterCount();
    effect.numInputs = channels.inputNames.Count();
    effect.numOutputs = channels.outputNames.Count();
    effect.flags = effFlagsCanReplacing | effFlagsProgramChunks;
    if (AcceptsMIDI() && effect.numInputs == 0) effect.flags |= effFlagsIsSynth;
    if (plugin.GetEditor()) effect.flags |= effFlagsHasEditor;
    if (hostVersion < FirstVersionWithoutInputs) effect.numInputs = std::max(effect.numInputs, 2);
    effect.uniqueID = static_cast<int32_t>(plugin->GetProduct().identifier);
    effect.version = 1;
    ConnectFunctions();

    plugin->formatText = "VST";
    plugin->SetHostAdapter(this);
    plugin->InitProcessing();
    PrepareProcessing();
    ForgetLatency();
    LearnParameters();
    names = plugin->GetShortParameterNames(ParameterRoom);
}

void ZAudioPluginVSTAdapter::ConnectFunctions() {
    effect.dispatcher = [](AEffect* record, int32_t opcode, int32_t index, intptr_t value, void* data,
                           float number) {
        return From(record).Dispatch(opcode, index, value, data, number);
    };
    effect.setParameter = [](AEffect* record, int32_t index, float value) {
        From(record).TakeParameter(index, value);
    };
    effect.getParameter = [](AEffect* record, int32_t index) {
        return static_cast<float>(From(record).plugin->GetParameter(index));
    };
    effect.process = [](AEffect* record, float** inputs, float** outputs, int32_t count) {
        From(record).Process(inputs, outputs, count, false);
    };
    effect.processReplacing = [](AEffect* record, float** inputs, float** outputs, int32_t count) {
        From(record).Process(inputs, outputs, count, true);
    };
}

intptr_t ZAudioPluginVSTAdapter::CallHost(HostOpcode opcode, int32_t index, intptr_t value, float number) {
    return host(&effect, opcode, index, value, nullptr, number);
}

intptr_t ZAudioPluginVSTAdapter::Dispatch(int32_t opcode, int32_t index, intptr_t value, void* data,
                                          float number) {
    switch (opcode) {
        case effClose:
            delete this;
            return 1;
        case effSetSampleRate:
            SetSampleRate(number);
            return 0;
        case effSetBlockSize:
            plugin->SetBlockSize(static_cast<int>(value));
            return 0;
        case effSetBlockSizeAndSampleRate:
            plugin->SetBlockSize(static_cast<int>(value));
            SetSampleRate(number);
            return 1;
        case effMainsChanged:
            if (value) Resume();
            return 0;
        case effEditIdle:
        case effIdle:
            hostCallsIdle = true;
            TellHost();
            return 0;
        case effGetChunk:
            return GetChunk(static_cast<const void**>(data));
        case effSetChunk:
            return SetChunk(data, static_cast<int>(value));
        case effProcessEvents:
            if (data) ProcessEvents(*static_cast<const VstEvents*>(data));
            return 1;
        case effSetSpeakerArrangement:
            return SetSpeakerArrangement(reinterpret_cast<const VstSpeakerArrangement*>(value),
                                         static_cast<const VstSpeakerArrangement*>(data));
        case effGetSpeakerArrangement:
            if (value) *reinterpret_cast<void**>(value) = nullptr;
            if (data) *static_cast<void**>(data) = nullptr;
            return 0;
        case effSetTotalSampleToProcess:
            return value;
        case effEditGetRect:
        case effEditOpen:
        case effEditClose:
        case effEditKeyDown:
        case effEditKeyUp:
            if (!plugin.GetEditor()) return 0;
            return ZBoundary(GetEditorLabel(opcode), intptr_t(0),
                             [&] { return DispatchToEditor(opcode, index, value, data); });
        default:
            return ZBoundary("ZAudioPluginVSTAdapter::dispatcher", intptr_t(0),
                             [&] { return Describe(opcode, index, data); });
    }
}

intptr_t ZAudioPluginVSTAdapter::DispatchToEditor(int32_t opcode, int32_t index, intptr_t value, void* data) {
    ZPluginEditor& editor = *plugin.GetEditor();
    switch (opcode) {
        case effEditGetRect: {
            const auto size = editor.GetSize();
            if (!size || !data) return 0;
            editorRect = {.bottom = static_cast<int16_t>(size->height),
                          .right = static_cast<int16_t>(size->width)};
            *static_cast<ERect**>(data) = &editorRect;
            return 1;
        }
        case effEditOpen:
            return editor.Open(reinterpret_cast<uintptr_t>(data));
        case effEditClose:
            editor.Close();
            TellHostEverything();
            return 0;
        default:
            // Some hosts send the codes of X11 for keys that write nothing, such as Caps Lock and accents.
            constexpr int32_t firstSilentKey = 0xFD00, lastSilentKey = 0xFFFF;
            const bool isSilent = firstSilentKey <= index && index <= lastSilentKey;
            return editor.SendKey({.virtualKey = static_cast<int>(value),
                                   .character = isSilent ? u'\0' : static_cast<char16_t>(index),
                                   .isDown = opcode == effEditKeyDown});
    }
}

// Requests for information, which change nothing.
intptr_t ZAudioPluginVSTAdapter::Describe(int32_t opcode, int32_t index, void* data) {
    const ZProduct& product = plugin->GetProduct();
    const ZChannelLayout& channels = plugin->channels;
    switch (opcode) {
        case effGetParamName:
            return WriteText(data, index >= 0 && index < names.Count() ? names[index] : ZString(),
                             ParameterRoom);
        case effGetParamDisplay: {
            TellHost();
            // LMMS counts the letters of a text where bytes were written, and would hang at a degree sign.
            ZString text = plugin->GetParameterValueName(index);
            text.ReplaceChar(u'°', {});
            return WriteText(data, text, ParameterRoom);
        }
        case effGetParamLabel:
            return WriteText(data, plugin->GetParameterUnitsName(index), UnitRoom);
        case effCanBeAutomated:
            return 1;
        case effGetProgramName:
            return WriteText(data, {}, 0);
        case effGetEffectName:
            return WriteText(data, product.name, EffectNameRoom);
        case effGetProductString:
            return WriteText(data, product.name, VendorRoom);
        case effGetVendorString:
            return WriteText(data, ZProduct::Maker, VendorRoom);
        case effGetVendorVersion:
            return effect.version;
        case effGetVstVersion:
            return Version;
        case effIdentify:
            return IdentifyAnswer;
        case effGetPlugCategory:
            return effect.flags & effFlagsIsSynth ? PlugCategorySynth : 0;
        case effCanDo:
            return data ? CanDo(static_cast<const char*>(data)) : 0;
        case effGetInputProperties:
            return GetPinProperties(channels.inputNames, index, static_cast<VstPinProperties*>(data));
        case effGetOutputProperties:
            return GetPinProperties(channels.outputNames, index, static_cast<VstPinProperties*>(data));
        default:
            return 0;
    }
}

int ZAudioPluginVSTAdapter::CanDo(const char* question) const {
    static constexpr std::string_view ReceiveMIDI[] = {"receiveVstEvents", "receiveVstEvent",
                                                       "receiveVstMidiEvents", "receiveVstMidiEvent"};
    static constexpr std::string_view Yes[] = {"plugAsChannelInsert", "canMono", "plugAsSend",
                                               "receiveVstTimeInfo"};
    static constexpr std::string_view SendMIDI[] = {"sendVstEvents", "sendVstEvent", "sendVstMidiEvents",
                                                    "sendVstMidiEvent"};
    static constexpr std::string_view No[] = {"bypass"};
    const auto isIn = [question](const auto& list) {
        return std::find(std::begin(list), std::end(list), question) != std::end(list);
    };
    if (isIn(ReceiveMIDI)) return AcceptsMIDI() ? 1 : -1;
    if (isIn(SendMIDI)) return plugin->GetProduct().features.sendsMIDI ? 1 : -1;
    if (isIn(Yes)) return 1;
    return isIn(No) ? -1 : 0;
}

bool ZAudioPluginVSTAdapter::GetPinProperties(const ZStringList& names, int index,
                                              VstPinProperties* pin) const {
    if (!pin || index < 0 || index >= names.Count()) return false;
    const bool isStereo = plugin->channels.channelsPerBus == 2;
    WriteText(pin->label, names[index], PinRoom);
    pin->flags = kVstPinIsActive | (isStereo ? kVstPinIsStereo : kVstPinUseSpeaker);
    pin->arrangementType = isStereo ? kSpeakerArrStereo : kSpeakerArr80Music;
    return true;
}

// The numbers of channels that the host connects, of the main input and of the output.
bool ZAudioPluginVSTAdapter::SetSpeakerArrangement(const VstSpeakerArrangement* input,
                                                   const VstSpeakerArrangement* output) {
    const ZChannelLayout& channels = plugin->channels;
    if (input && input->numChannels > channels.inputNames.Count()) return false;
    if (output && output->numChannels > channels.outputNames.Count()) return false;
    const int width = channels.channelsPerBus;
    const bool hasInput = channels.GetInputBusCount() > 0;
    const int inputs = input ? std::min(input->numChannels, width) : width;
    const int outputs = output ? std::clamp(output->numChannels, 1, width) : 1;
    plugin->SetChannelCounts(hasInput ? inputs : 0, outputs);
    return true;
}

void ZAudioPluginVSTAdapter::SetSampleRate(double rate) {
    if (!plugin->SetSampleRate(rate)) return;
    plugin->InitProcessing();
    ForgetLatency();
}

void ZAudioPluginVSTAdapter::Resume() {
    if (AcceptsMIDI()) CallHost(audioMasterWantMidi, 0, 1);
    plugin->InitProcessing();
    ForgetLatency();
}

int ZAudioPluginVSTAdapter::GetChunk(const void** data) {
    if (!data) return 0;
    return ZBoundary("ZAudioPluginVSTAdapter::getChunk", 0, [&] {
        TellHostEverything();
        chunk = plugin.Run(ZMemoryStream(), [this] { return ZSaveHostState(*plugin); });
        *data = chunk.Data();
        return static_cast<int>(chunk.GetSize());
    });
}

bool ZAudioPluginVSTAdapter::SetChunk(const void* data, int size) {
    return ZBoundary("ZAudioPluginVSTAdapter::setChunk", false, [&] {
        if (!data || size <= 0) return false;
        // A copy, since the host's bytes may be gone when a dialog of the editor lets this call return early.
        const auto state = std::make_shared<ZMemoryStream>();
        state->Write(data, size);
        state->Seek(0, ZSeekOrigin::Start);
        const bool isLoaded = plugin.Run(false, [=, this] { return ZLoadHostState(*plugin, *state); });
        LearnParameters();
        TellHost();
        return isLoaded;
    });
}

const VstTimeInfo* ZAudioPluginVSTAdapter::ReadTime(int32_t wanted) {
    if (!plugin->NeedsHostTime()) return nullptr;
    const auto* time = reinterpret_cast<const VstTimeInfo*>(CallHost(audioMasterGetTime, 0, wanted));
    if (!time) return nullptr;
    // Some hosts fill the fields and forget the flags.
    const auto read = [time](double value, TimeFlags valid) {
        return time->flags & valid || value != 0 ? value : -1;
    };
    plugin->SetHostTime({.tempo = read(time->tempo, kVstTempoValid),
                         .position = read(time->ppqPos, kVstPpqPosValid),
                         .barPosition = read(time->barStartPos, kVstBarsValid),
                         .signatureNumerator = time->timeSigNumerator,
                         .signatureDenominator = time->timeSigDenominator,
                         .samplePosition = time->samplePos});
    return time;
}

void ZAudioPluginVSTAdapter::ProcessEvents(const VstEvents& events) {
    if (events.numEvents <= 0) return;
    ReadTime(EventTimes);
    // The array is longer than its declaration.
    VstMidiEvent* const* const list = events.events;
    for (int i = 0; i < events.numEvents; ++i)
        if (list[i]->type == VstMidiEvent::Type)
            plugin->ProcessMIDIEvent(list[i]->deltaFrames, list[i]->midiData);
}

void ZAudioPluginVSTAdapter::Process(const float* const* inputs, float* const* outputs, int count,
                                     bool replacing) {
    if (count <= 0 || !outputs) return;
    if (const VstTimeInfo* const time = ReadTime(BlockTimes))
        plugin->SetTransport(time->flags & kVstTransportPlaying, time->cycleStartPos, time->cycleEndPos);

    // The host's channels follow each other without gaps; the plug-in wants eight places for each bus. A host
    // that does not connect the whole first bus passes no further ones.
    const ZChannelLayout& channels = plugin->channels;
    const int width = channels.channelsPerBus;
    const int inputCount = inputs ? channels.inputNames.Count() : 0;
    const int given = channels.GetGivenInputs() < width ? channels.GetGivenInputs() : inputCount;
    std::array<const float*, ZChannelLayout::MaxBuses * ZPorts::PlacesPerBus> places;
    for (int first = 0, place = 0; first < inputCount; first += width, place += ZPorts::PlacesPerBus)
        for (int i = 0; i < width; ++i) places[place + i] = first + i < given ? inputs[first + i] : nullptr;
    plugin->ProcessAudio(inputCount > 0 ? places.data() : nullptr, outputs, count, replacing);
    SendQueuedMIDIEvents(count);
}

void ZAudioPluginVSTAdapter::SendQueuedMIDIEvents(int blockLength) {
    const auto events = outgoingMIDI.Take(blockLength);
    if (events.empty()) return;
    sentList.numEvents = 0;
    for (const auto& [delta, message] : events) {
        VstMidiEvent& sent = sentEvents[sentList.numEvents];
        sent = {.deltaFrames = delta, .midiData = {message[0], message[1], message[2]}};
        sentList.events[sentList.numEvents++] = &sent;
    }
    host(&effect, audioMasterProcessEvents, 0, 0, &sentList, 0);
}

// Called on any thread that has changed the latency.
void ZAudioPluginVSTAdapter::ShowLatency() {
    std::atomic_ref(effect.initialDelay).store(plugin->GetTotalLatency(), std::memory_order_relaxed);
}

void ZAudioPluginVSTAdapter::PrepareProcessing() {
    ShowLatency();
    ZHostMessages::PrepareProcessing();
}

// To record automation, some hosts need a tempo map, of which each thread keeps its own. The thread that
// serves editors only gets one when the plug-in asks for the tempo. audioMasterGetTime would do too, but
// rewrites a record that blocks are reading.
void ZAudioPluginVSTAdapter::PrepareHost() {
    CallHost(audioMasterTempoAt);
}

void ZAudioPluginVSTAdapter::TellParameter(int index, double value) {
    CallHost(audioMasterAutomate, index, 0, static_cast<float>(value));
}

void ZAudioPluginVSTAdapter::TellLatency() {
    // Written again, since of two changes at once the older value may have been written last.
    ShowLatency();
    CallHost(audioMasterIOChanged);
}

// Without idle calls the host would be told of the size only when it saves, so its window is resized here.
void ZAudioPluginVSTAdapter::ChangeEditorSize(int width, int height) {
    ZHostMessages::ChangeEditorSize(width, height);
    if (!hostCallsIdle) plugin.GetEditor()->ResizeHostWindow({width, height});
}

void ZAudioPluginVSTAdapter::TellEditorSize(int width, int height) {
    // Some hosts leave the resizing to the plug-in.
    if (!CallHost(audioMasterSizeWindow, width, height))
        plugin.GetEditor()->ResizeHostWindow({width, height});
}

AEffect* ZCreateVSTPlugin(const ZProduct& product, HostCallback* host) {
    return ZBoundary("VST Plugin main", static_cast<AEffect*>(nullptr), [&]() -> AEffect* {
        if (!host || host(nullptr, audioMasterVersion, 0, 0, nullptr, 0) == 0) return nullptr;
        std::unique_ptr<ZAudioPlugin> plugin = ZCreateProductShell(product);
        if (!plugin) return nullptr;
        return (new ZAudioPluginVSTAdapter(host, std::move(plugin)))->GetEffect();
    });
}

}  // namespace Vst2
