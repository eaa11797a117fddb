#include "plugin/vst3/adapter.h"

#include <bit>
#include <cmath>
#include <string_view>
#include <utility>

#include "core/text/number.h"
#include "plugin/host_state.h"
#include "plugin/product.h"
#include "plugin/vst3/text.h"
#include "plugin/vst3/view.h"
#include "values/format.h"

namespace Vst3 {

namespace {

// Parameters of the plug-in have their index as identifier. MIDI controllers reach a VST 3 plug-in as
// parameters too.
constexpr uint32_t BypassIdentifier = 0x7FFF;
constexpr uint32_t FirstControllerIdentifier = 10000;

int GetController(uint32_t id) {
    const uint32_t controller = id - FirstControllerIdentifier;
    return controller < IMidiMapping::kControllerCount ? static_cast<int>(controller) : -1;
}

// Nothing for a message that is no note: the format has no event for the others.
std::optional<Event> MakeNoteEvent(const ZMIDIQueue::Event& queued) {
    const auto [status, pitch, strength] = queued.message;
    const int kind = status & 0xF0;
    if (kind != 0x80 && kind != 0x90) return std::nullopt;
    const auto channel = static_cast<int16_t>(status & 0x0F);
    const float velocity = strength / 127.0f;
    Event event{.sampleOffset = queued.delta};
    if (kind == 0x90 && strength > 0) {
        event.type = Event::kNoteOnEvent;
        event.noteOn = {.channel = channel, .pitch = pitch, .velocity = velocity, .noteId = -1};
    } else {
        event.type = Event::kNoteOffEvent;
        event.noteOff = {.channel = channel, .pitch = pitch, .velocity = velocity, .noteId = -1};
    }
    return event;
}

struct Release {
    void operator()(FUnknown* object) const { object->release(); }
};

// Null for hosts without IComponentHandler2. Such hosts do not read the state again when the plug-in has
// changed it, but save the old one. Only after an edit do they ask for the state.
std::unique_ptr<IComponentHandler2, Release> FindSecondHandler(IComponentHandler* handler) {
    void* found = nullptr;
    const bool isFound = handler && handler->queryInterface(IComponentHandler2::Id, &found) == kResultOk;
    return {isFound ? static_cast<IComponentHandler2*>(found) : nullptr, {}};
}

}  // namespace

ZAudioPluginVST3Adapter::ZAudioPluginVST3Adapter(std::unique_ptr<ZAudioPlugin> newPlugin)
    : ZHostMessages(newPlugin->GetParameterCount()), plugin(std::move(newPlugin)) {
    plugin->formatText = "VST3";
    plugin->SetHostAdapter(this);
    for (auto& buses : arrangements) buses.fill(kStereo);
    controllerValues[kPitchBend] = 0.5;
    plugin->SetChannelCounts(2, 2);
    plugin->InitProcessing();
    ForgetLatency();
    LearnParameters();
    titles = plugin->GetParameterTitles();
}

ZAudioPluginVST3Adapter::~ZAudioPluginVST3Adapter() {
    plugin.End();
    setComponentHandler(nullptr);
}

Result ZAudioPluginVST3Adapter::queryInterface(const Identifier& iid, void** object) {
    *object = nullptr;
    const auto offer = [&](const Identifier& offered, void* offeredObject) {
        if (iid == offered) *object = offeredObject;
    };
    offer(FUnknown::Id, static_cast<IComponent*>(this));
    offer(IPluginBase::Id, static_cast<IComponent*>(this));
    offer(IComponent::Id, static_cast<IComponent*>(this));
    offer(IAudioProcessor::Id, static_cast<IAudioProcessor*>(this));
    offer(IEditController::Id, static_cast<IEditController*>(this));
    offer(IMidiMapping::Id, static_cast<IMidiMapping*>(this));
    offer(IConnectionPoint::Id, static_cast<IConnectionPoint*>(this));
    if (!*object) return kNoInterface;
    addRef();
    return kResultOk;
}

uint32_t ZAudioPluginVST3Adapter::release() {
    const uint32_t left = --references;
    if (left == 0) delete this;
    return left;
}

Result ZAudioPluginVST3Adapter::initialize(FUnknown* context) {
    ZBoundary("ZAudioPluginVST3Adapter::initialize", [&] {
        void* object = nullptr;
        if (!context || !plugin->hostName.IsEmpty()) return;
        if (context->queryInterface(IHostApplication::Id, &object) != kResultOk || !object) return;
        auto* const application = static_cast<IHostApplication*>(object);
        Text name{};
        const bool isNamed = application->getName(name) == kResultOk;
        application->release();
        name[std::size(name) - 1] = 0;
        if (isNamed) plugin->hostName = ZString(static_cast<const char16_t*>(name));
        if (IsInCarla() || plugin->hostName == "ossia score")
            sentValues.resize(plugin->GetParameterCount() + 1);
    });
    return kResultOk;
}

// Buses. Their names keep the word "Stereo" whatever their arrangement, since hosts store them.

int32_t ZAudioPluginVST3Adapter::getBusCount(int32_t media, int32_t direction) {
    if (media == kAudio && direction == kInput) return plugin->channels.GetInputBusCount();
    if (media == kAudio && direction == kOutput) return 1;
    if (media != kEvent) return 0;
    const ZProduct::Features& features = plugin->GetProduct().features;
    return direction == kInput ? features.midi : direction == kOutput && features.sendsMIDI;
}

Result ZAudioPluginVST3Adapter::getBusInfo(int32_t media, int32_t direction, int32_t index, BusInfo* info) {
    if (index < 0 || index >= getBusCount(media, direction)) return kInvalidArgument;
    *info = {.mediaType = media, .direction = direction, .channelCount = 1, .flags = BusInfo::kDefaultActive};
    if (media == kEvent) {
        ZCopyText(direction == kInput ? "Midi In" : "Midi Out", info->name);
        return kResultOk;
    }
    info->channelCount = std::popcount(arrangements[direction][index].Get());
    if (index > 0) {
        info->busType = BusInfo::kAux;
        info->flags = 0;
        ZCopyText("Sidechain", info->name);
    } else {
        ZCopyText(direction == kInput ? "Stereo In" : "Stereo Out", info->name);
    }
    return kResultOk;
}

Result ZAudioPluginVST3Adapter::activateBus(int32_t media, int32_t direction, int32_t index, uint8_t) {
    return index >= 0 && index < getBusCount(media, direction) ? kResultOk : kInvalidArgument;
}

Result ZAudioPluginVST3Adapter::getBusArrangement(int32_t direction, int32_t index, uint64_t* arrangement) {
    if (index < 0 || index >= getBusCount(kAudio, direction)) return kInvalidArgument;
    *arrangement = arrangements[direction][index];
    return kResultOk;
}

Result ZAudioPluginVST3Adapter::setBusArrangements(uint64_t* inputs, int32_t inputCount, uint64_t* outputs,
                                                   int32_t outputCount) {
    return ZBoundary("ZAudioPluginVSTAdapter::setBusArrangements", kResultFalse, [&] {
        const bool areInputsGranted = Arrange(kInput, inputs, inputCount);
        const bool areOutputsGranted = Arrange(kOutput, outputs, outputCount);
        plugin->SetChannelCounts(std::popcount(arrangements[kInput][0].Get()),
                                 std::popcount(arrangements[kOutput][0].Get()));
        ForgetLatency();
        return areInputsGranted && areOutputsGranted ? kResultOk : kResultFalse;
    });
}

// A side-chain need not be like the main input: hosts make it mono, or empty while nothing is connected, and
// each block fills in missing channels. After a refusal the host asks which arrangement it got instead.
bool ZAudioPluginVST3Adapter::Arrange(BusDirection direction, const uint64_t* wanted, int count) {
    const int width = plugin->channels.channelsPerBus;
    const uint64_t widest = width == 2 ? kStereo : k80Music;
    const int busCount = getBusCount(kAudio, direction);
    bool isGranted = count <= busCount;
    for (int bus = 0; bus < std::min(count, busCount); ++bus) {
        const bool fits = std::popcount(wanted[bus]) <= width;
        arrangements[direction][bus] = fits ? wanted[bus] : widest;
        isGranted &= fits;
    }
    return isGranted;
}

// Preparation. The host asks for the latency afterwards.

Result ZAudioPluginVST3Adapter::setActive(uint8_t state) {
    isActive = state != 0;
    if (!state) return kResultOk;
    plugin->InitProcessing();
    ForgetLatency();
    return kResultOk;
}

Result ZAudioPluginVST3Adapter::setupProcessing(ProcessSetup* setup) {
    isSetUpOffline = setup->processMode == ProcessSetup::kOffline;
    if (plugin->SetSampleRate(setup->sampleRate)) {
        plugin->SetBlockSize(setup->maxSamplesPerBlock);
        plugin->InitProcessing();
        ForgetLatency();
    }
    return canProcessSampleSize(setup->symbolicSampleSize);
}

uint32_t ZAudioPluginVST3Adapter::getTailSamples() {
    const int tail = plugin->GetTailSize();
    return tail < 0 ? kInfiniteTail : static_cast<uint32_t>(tail);
}

// Blocks.

Result ZAudioPluginVST3Adapter::process(ProcessData* data) {
    isUnused = false;
    ZBoundary("ZAudioPluginVST3Adapter::process", [&] {
        isOffline = isSetUpOffline || data->processMode == ProcessSetup::kOffline;
        if (data->processContext) ReadTime(*data->processContext);
        heldControllers.TakeAll([this](int controller, double value) { ApplyController(controller, value); });
        if (data->inputParameterChanges) ApplyChanges(*data->inputParameterChanges);
        if (data->inputEvents) ProcessEvents(*data->inputEvents);
        if (data->numSamples > 0 && data->outputs) ProcessAudio(*data);
        SendQueuedNotes(*data);
    });
    return kResultOk;
}

void ZAudioPluginVST3Adapter::ReadTime(const ProcessContext& context) {
    if (!plugin->NeedsHostTime()) return;
    const auto read = [&context](double value, ProcessContext::Flags valid) {
        return context.state & valid ? value : -1;
    };
    const bool hasSignature = context.state & ProcessContext::kTimeSigValid;
    // Sushi and Csound tell the tempo without its flag. In other hosts that may be only a default.
    flagsTempo |= (context.state & ProcessContext::kTempoValid) != 0;
    const double tempo = flagsTempo ? read(context.tempo, ProcessContext::kTempoValid) : context.tempo;
    plugin->SetHostTime({.tempo = tempo,
                         .position = read(context.projectTimeMusic, ProcessContext::kProjectTimeMusicValid),
                         .barPosition = read(context.barPositionMusic, ProcessContext::kBarPositionValid),
                         .signatureNumerator = hasSignature ? context.timeSigNumerator : -1,
                         .signatureDenominator = hasSignature ? context.timeSigDenominator : -1,
                         .samplePosition = static_cast<double>(context.projectTimeSamples)});
    plugin->SetTransport(context.state & ProcessContext::kPlaying,
                         read(context.cycleStartMusic, ProcessContext::kCycleActive),
                         read(context.cycleEndMusic, ProcessContext::kCycleActive));
}

void ZAudioPluginVST3Adapter::ApplyChanges(IParameterChanges& changes) {
    ++block;
    for (int i = 0; i < changes.getParameterCount(); ++i) {
        IParamValueQueue* const queue = changes.getParameterData(i);
        if (!queue) continue;
        const uint32_t id = queue->getParameterId();
        const int controller = GetController(id);
        if (IsOnlyRepeated(id, *queue)) continue;
        // The plug-in ramps to the last point. Of the pitch bend all points count: notes lie between them.
        const int last = queue->getPointCount() - 1;
        for (int point = controller == kPitchBend ? 0 : last; point <= last; ++point) {
            int32_t offset = 0;
            double value = 0;
            if (queue->getPoint(point, &offset, &value) != kResultOk) continue;
            if (controller >= 0)
                ApplyController(controller, value, offset);
            else
                ApplyPluginChange(id, value);
        }
    }
}

// A value that did not come with the previous block was set anew, even if it is the same as before.
bool ZAudioPluginVST3Adapter::IsOnlyRepeated(uint32_t id, IParamValueQueue& queue) {
    if (id == BypassIdentifier) id = static_cast<uint32_t>(plugin->GetParameterCount());
    int32_t offset = 0;
    double value = 0;
    if (id >= sentValues.size() || queue.getPoint(0, &offset, &value) != kResultOk) return false;
    SentValue& sent = sentValues[id];
    const bool isSame = std::exchange(sent.value, value) == value;
    const bool hasJustCome = std::exchange(sent.block, block) + 1 == block;
    return isSame && hasJustCome && queue.getPointCount() == 1;
}

void ZAudioPluginVST3Adapter::ApplyPluginChange(uint32_t id, double value) {
    if (id == BypassIdentifier) {
        if (IsHostHeardOnBypass()) plugin->SetBypass(value > 0.5);
    } else if (IsPluginParameter(id)) {
        TakeParameter(static_cast<int>(id), value);
    }
}

void ZAudioPluginVST3Adapter::ApplyController(int controller, double value, int delta) {
    if (!(value >= 0 && value <= 1)) return;
    controllerValues[controller] = value;
    // Other controllers, such as a pedal, act at the start of the block, before its notes are read.
    if (controller == kPitchBend)
        plugin->ProcessPitchBend(delta, plugin->GetBeats(delta), 0, value * 2 - 1);
    else
        plugin->ProcessMIDIController(0, plugin->GetBeats(0), 0, controller, value);
}

void ZAudioPluginVST3Adapter::ProcessEvents(IEventList& events) {
    for (int i = 0; i < events.getEventCount(); ++i) {
        Event event;
        if (events.getEvent(i, &event) != kResultOk) continue;
        const int delta = event.sampleOffset;
        const double beats = plugin->GetBeats(delta);
        if (event.type == Event::kNoteOnEvent) {
            const auto& note = event.noteOn;
            plugin->ProcessNotePerform(delta, beats, note.channel, note.pitch, note.velocity, true);
        } else if (event.type == Event::kNoteOffEvent) {
            const auto& note = event.noteOff;
            plugin->ProcessNotePerform(delta, beats, note.channel, note.pitch, note.velocity, false);
        } else if (event.type == Event::kDataEvent) {
            std::array<uint8_t, 3> message{};
            std::copy_n(event.data.bytes, std::min<size_t>(event.data.size, message.size()), message.begin());
            plugin->ProcessMIDIEvent(delta, message.data());
        }
    }
}

void ZAudioPluginVST3Adapter::ProcessAudio(const ProcessData& data) {
    constexpr int places = ZPorts::PlacesPerBus;
    std::array<const float*, ZChannelLayout::MaxBuses * places> inputs{};
    std::array<float*, places> outputs{};
    const auto connect = [&](const AudioBusBuffers& bus, auto* target) {
        if (bus.channelBuffers32)
            std::copy_n(bus.channelBuffers32, std::clamp(bus.numChannels, 0, places), target);
    };
    const int inputCount = data.inputs ? std::min(data.numInputs, plugin->channels.GetInputBusCount()) : 0;
    for (int bus = 0; bus < inputCount; ++bus) connect(data.inputs[bus], &inputs[bus * places]);
    if (data.numOutputs > 0) connect(data.outputs[0], outputs.data());
    plugin->ProcessAudio(inputs.data(), outputs.data(), data.numSamples, true);
    for (int bus = 0; bus < data.numOutputs; ++bus) data.outputs[bus].silenceFlags = 0;
}

void ZAudioPluginVST3Adapter::SendQueuedNotes(const ProcessData& data) {
    for (const ZMIDIQueue::Event& queued : outgoingMIDI.Take(data.numSamples))
        if (auto event = MakeNoteEvent(queued); event && data.outputEvents)
            data.outputEvents->addEvent(&*event);
}

// State.

Result ZAudioPluginVST3Adapter::setState(IBStream* stream) {
    return ZBoundary("ZAudioPluginVSTAdapter::setState", kResultFalse, [&] {
        const auto state = std::make_shared<ZMemoryStream>();
        char piece[1024];
        int32_t count = 0;
        while (stream->read(piece, sizeof piece, &count) == kResultOk && count > 0) {
            state->Write(piece, count);
            count = 0;
        }
        state->Seek(0, ZSeekOrigin::Start);
        const bool isLoaded = plugin.Run(false, [=, this] { return ZLoadHostState(*plugin, *state); });
        LearnParameters();
        // Some hosts hold their audio thread's lock while they load a preset, and would deadlock if told of a
        // new latency now, so they are told at a later call. When a project is opened, such a call may never
        // come: the plug-in is active but unused then, and tells the host at once. Hosts ask an inactive
        // plug-in for its latency later anyway.
        if (isActive && isUnused.exchange(false)) TellHost();
        return isLoaded ? kResultOk : kResultFalse;
    });
}

Result ZAudioPluginVST3Adapter::getState(IBStream* stream) {
    return ZBoundary("ZAudioPluginVSTAdapter::getState", kResultFalse, [&] {
        // Set to Kept meanwhile, so that OnAllTold sends no second edit yet: the host reads the states of
        // component and controller before it stores them.
        const bool isSavedAgain = latestEdit.exchange(LatestEdit::Kept) != LatestEdit::Kept;
        TellHostEverything();
        if (isSavedAgain || latestEdit == LatestEdit::Told) latestEdit = LatestEdit::Saved;
        ZMemoryStream state = plugin.Run(ZMemoryStream(), [this] { return ZSaveHostState(*plugin); });
        const auto size = static_cast<int32_t>(state.GetSize());
        if (size == 0) return kResultFalse;
        int32_t written = size;
        const Result result = stream->write(state.Data(), size, &written);
        return result == kResultOk && written != size ? kResultFalse : result;
    });
}

// Parameters: those of the plug-in, then the bypass, then the MIDI controllers.

int32_t ZAudioPluginVST3Adapter::getParameterCount() {
    return plugin->GetParameterCount() + 1 + kControllerCount;
}

bool ZAudioPluginVST3Adapter::IsSwitch(uint32_t id) const {
    if (!IsPluginParameter(id)) return id == BypassIdentifier;
    return plugin->GetParameterType(static_cast<int>(id)) == ZPluginParameterInfo::Type::Switch;
}

Result ZAudioPluginVST3Adapter::getParameterInfo(int32_t index, ParameterInfo* info) {
    const int count = plugin->GetParameterCount();
    if (index < 0 || index >= getParameterCount()) return kResultFalse;
    *info = {.flags = ParameterInfo::kCanAutomate};
    if (index < count) {
        info->id = static_cast<uint32_t>(index);
        info->defaultNormalizedValue = plugin->GetParameterDefaultValue(index);
        ZCopyText(titles[index], info->title);
    } else if (index == count) {
        info->id = BypassIdentifier;
        info->flags |= ParameterInfo::kIsBypass;
        ZCopyText("Bypass", info->title);
    } else {
        const int controller = index - count - 1;
        info->id = FirstControllerIdentifier + static_cast<uint32_t>(controller);
        // Carla would show them as knobs, and its "Reset" would move whatever the controllers drive.
        info->flags = IsInCarla() ? ParameterInfo::kIsHidden : 0;
        if (controller == kPitchBend) info->defaultNormalizedValue = 0.5;
        // Some hosts save all parameters and restore them, which would move whatever the controllers drive.
        // They leave out parameters with such names.
        ZCopyText("MIDI CC " + ZString::FromInteger(controller), info->title);
    }
    info->stepCount = IsSwitch(info->id);
    return kResultOk;
}

Result ZAudioPluginVST3Adapter::getParamStringByValue(uint32_t id, double value, char16_t* text) {
    return ZBoundary("ZAudioPluginVST3Adapter::getParamStringByValue", kResultFalse, [&] {
        TellHost();
        ZString shown;
        if (IsPluginParameter(id))
            shown = plugin->GetParameterValueNameFrom01(static_cast<int>(id), value);
        else
            shown = id == BypassIdentifier ? ZString(value > 0.5 ? "On" : "Off") : ZString::FromDouble(value);
        ZCopyText(shown, *reinterpret_cast<Text*>(text));
        return kResultOk;
    });
}

Result ZAudioPluginVST3Adapter::getParamValueByString(uint32_t id, const char16_t* text, double* value) {
    return ZBoundary("ZAudioPluginVST3Adapter::getParamValueByString", kResultFalse, [&] {
        const ZString typed(text);
        std::optional<double> position;
        if (IsPluginParameter(id))
            position = plugin->ParseParameterValueName(static_cast<int>(id), typed);
        else
            position = id == BypassIdentifier ? ZReadSwitch(typed) : ZReadTypedNumber(typed);
        // A text that names no value leaves the parameter where it is.
        *value = std::clamp(position ? *position : getParamNormalized(id), 0.0, 1.0);
        return kResultOk;
    });
}

double ZAudioPluginVST3Adapter::normalizedParamToPlain(uint32_t id, double value) {
    return IsSwitch(id) ? value >= 0.5 : value;
}

double ZAudioPluginVST3Adapter::getParamNormalized(uint32_t id) {
    if (id == BypassIdentifier) return plugin->IsBypassed();
    if (const int controller = GetController(id); controller >= 0)
        return heldControllers.Find(controller).value_or(controllerValues[controller]);
    return IsPluginParameter(id) ? plugin->GetParameter(static_cast<int>(id)) : 0;
}

Result ZAudioPluginVST3Adapter::setParamNormalized(uint32_t id, double value) {
    if (const int controller = GetController(id); controller >= 0) {
        // Hosts write back values that they have read: then no controller has moved.
        if (value != getParamNormalized(id)) heldControllers.Hold(controller, value);
        return kResultTrue;
    }
    if (!IsPluginParameter(id) && id != BypassIdentifier) return kResultFalse;
    // Ignores a value that the host knows already: host windows repeat it at any time, such as when a song
    // opens, and the parameter may have moved since. Real changes by the host also come with a block. But
    // where the host repeats all values with every block (sentValues), a real change may be lost among them,
    // so this call counts.
    if (sentValues.empty() && IsPluginParameter(id) && IsKnownToHost(static_cast<int>(id), value))
        return kResultTrue;
    ApplyPluginChange(id, value);
    return kResultTrue;
}

Result ZAudioPluginVST3Adapter::getMidiControllerAssignment(int32_t, int16_t, int16_t controller,
                                                            uint32_t* id) {
    if (controller < 0 || controller >= kControllerCount) return kResultFalse;
    *id = FirstControllerIdentifier + static_cast<uint32_t>(controller);
    return kResultOk;
}

// The editor.

IPlugView* ZAudioPluginVST3Adapter::createView(const char* name) {
    isUnused = false;
    const bool isEditor = name && std::string_view(name) == "editor";
    return isEditor && GetEditor() ? new ZEditorView(*this) : nullptr;
}

void ZAudioPluginVST3Adapter::SetView(ZEditorView* newView) {
    std::lock_guard guard(viewMutex);
    view = newView;
}

bool ZAudioPluginVST3Adapter::IsAttached(const ZEditorView* askedView) {
    std::lock_guard guard(viewMutex);
    return view == askedView;
}

void ZAudioPluginVST3Adapter::ForgetView(const ZEditorView* oldView) {
    std::lock_guard guard(viewMutex);
    if (view == oldView) view = nullptr;
}

void ZAudioPluginVST3Adapter::WakeHost() {
    std::lock_guard guard(viewMutex);
    if (view) view->WakeHost();
}

void ZAudioPluginVST3Adapter::TellEditorSize(int width, int height) {
    // Needs no lock: views are destroyed on this thread too, the host's GUI thread.
    if (view) view->ChangeSize(width, height);
}

// Messages to the host.

Result ZAudioPluginVST3Adapter::setComponentHandler(IComponentHandler* newHandler) {
    if (newHandler) newHandler->addRef();
    IComponentHandler* const old = std::exchange(handler, newHandler);
    if (old) old->release();
    return kResultOk;
}

void ZAudioPluginVST3Adapter::TellBegin(int index) {
    if (handler) handler->beginEdit(static_cast<uint32_t>(index));
}

void ZAudioPluginVST3Adapter::TellParameter(int index, double value) {
    if (handler) PerformEdit(static_cast<uint32_t>(index), value);
}

void ZAudioPluginVST3Adapter::TellEnd(int index) {
    if (handler) handler->endEdit(static_cast<uint32_t>(index));
}

void ZAudioPluginVST3Adapter::TellBypass(bool bypassed) {
    if (!handler) return;
    handler->beginEdit(BypassIdentifier);
    PerformEdit(BypassIdentifier, bypassed);
    handler->endEdit(BypassIdentifier);
}

void ZAudioPluginVST3Adapter::PerformEdit(uint32_t id, double value) {
    latestEdit = LatestEdit::Told;
    handler->performEdit(id, value);
}

void ZAudioPluginVST3Adapter::TellStateChange() {
    if (const auto second = FindSecondHandler(handler))
        second->setDirty(true);
    else
        TellBypass(plugin->IsBypassed());
}

// At the end of an edit, some hosts without IComponentHandler2 store the state that they have, and only then
// read the new one. So a second edit follows, without a value, which makes them store that too.
void ZAudioPluginVST3Adapter::OnAllTold() {
    auto saved = LatestEdit::Saved;
    if (!latestEdit.compare_exchange_strong(saved, LatestEdit::Kept)) return;
    if (!handler || FindSecondHandler(handler)) return;
    handler->beginEdit(BypassIdentifier);
    handler->endEdit(BypassIdentifier);
}

void ZAudioPluginVST3Adapter::TellSettingsChange() {
    // Ardour gets single values: while it reads all parameters again, it leaves out blocks, and the dry sound
    // passes.
    if (plugin->hostName == "Ardour" || !FindSecondHandler(handler))
        return ZHostMessages::TellSettingsChange();
    LearnParameters();
    handler->restartComponent(IComponentHandler::kParamValuesChanged);
}

void ZAudioPluginVST3Adapter::TellLatency() {
    if (handler) handler->restartComponent(IComponentHandler::kLatencyChanged);
}

}  // namespace Vst3
