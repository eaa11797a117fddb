#include "host/vst3_plugin.h"

#include <poll.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <stdexcept>

#include "core/text/string.h"

using namespace Vst3;

// Objects that the host hands to the plug-in.

class ZVST3Plugin::Stream final : public HostObject<IBStream> {
public:
    explicit Stream(State bytes = {}) : state(std::move(bytes)) {}

    Result read(void* buffer, int32_t count, int32_t* countRead) override {
        count = static_cast<int32_t>(std::min<size_t>(count, state.size() - position));
        std::copy_n(state.data() + position, count, static_cast<uint8_t*>(buffer));
        position += count;
        if (countRead) *countRead = count;
        return kResultOk;
    }
    Result write(const void* buffer, int32_t count, int32_t* countWritten) override {
        state.resize(std::max(state.size(), position + count));
        std::copy_n(static_cast<const uint8_t*>(buffer), count, state.data() + position);
        position += count;
        if (countWritten) *countWritten = count;
        return kResultOk;
    }
    Result seek(int64_t offset, int32_t mode, int64_t* result) override {
        const int64_t starts[] = {0, static_cast<int64_t>(position), static_cast<int64_t>(state.size())};
        if (mode < 0 || mode > 2) return kInvalidArgument;
        position = static_cast<size_t>(std::clamp<int64_t>(starts[mode] + offset, 0, state.size()));
        return result ? tell(result) : kResultOk;
    }
    Result tell(int64_t* result) override {
        *result = static_cast<int64_t>(position);
        return kResultOk;
    }

    State state;

private:
    size_t position = 0;
};

// One value for each parameter, at the start of the block.
class ZVST3Plugin::Changes final : public HostObject<IParameterChanges> {
public:
    explicit Changes(const std::vector<Change>& list) {
        for (const Change& change : list) queues.emplace_back(change);
    }

    int32_t getParameterCount() override { return static_cast<int32_t>(queues.size()); }
    IParamValueQueue* getParameterData(int32_t index) override { return &queues[index]; }
    IParamValueQueue* addParameterData(const uint32_t*, int32_t*) override { return nullptr; }

private:
    class Queue final : public HostObject<IParamValueQueue> {
    public:
        explicit Queue(const Change& onlyChange) : change(onlyChange) {}
        uint32_t getParameterId() override { return change.id; }
        int32_t getPointCount() override { return 1; }
        Result getPoint(int32_t index, int32_t* sampleOffset, double* value) override {
            if (index != 0) return kInvalidArgument;
            *sampleOffset = 0;
            *value = change.value;
            return kResultOk;
        }
        Result addPoint(int32_t, double, int32_t*) override { return kResultFalse; }

    private:
        Change change;
    };
    std::vector<Queue> queues;
};

class ZVST3Plugin::Events final : public HostObject<IEventList> {
public:
    explicit Events(std::vector<Event> events) : list(std::move(events)) {}
    int32_t getEventCount() override { return static_cast<int32_t>(list.size()); }
    Result getEvent(int32_t index, Event* event) override {
        *event = list[index];
        return kResultOk;
    }
    Result addEvent(Event*) override { return kResultFalse; }

private:
    std::vector<Event> list;
};

ZVST3Plugin::File::File(const std::filesystem::path& path) : ZModuleFile(path) {
    auto* const enter = Find<bool(void*)>("ModuleEntry");
    if (!enter) throw std::runtime_error("This is no VST 3 plug-in: " + path.string());
    if (!enter(GetHandle())) throw std::runtime_error("The plug-in refused to start: " + path.string());
}

ZVST3Plugin::File::~File() {
    if (auto* const leave = Find<bool()>("ModuleExit")) leave();
}

template <typename Interface>
ZVST3Plugin::Reference<Interface> ZVST3Plugin::Ask(FUnknown& object) {
    void* found = nullptr;
    if (object.queryInterface(Interface::Id, &found) != kResultOk) found = nullptr;
    return Reference<Interface>(static_cast<Interface*>(found));
}

ZVST3Plugin::ZVST3Plugin(const std::filesystem::path& path) : file(path), component(MakeComponent()) {
    if (component) {
        processor = Ask<IAudioProcessor>(*component);
        controller = Ask<IEditController>(*component);
        mapping = Ask<IMidiMapping>(*component);
    }
    if (!processor || !controller)
        throw std::runtime_error("This is no plug-in of one piece: " + path.string());

    component->initialize(nullptr);
    controller->initialize(nullptr);
    controller->setComponentHandler(&handler);
    FindParameters();
    inputBuses = FindBuses(kInput);
    outputBuses = FindBuses(kOutput);
}

ZVST3Plugin::~ZVST3Plugin() {
    controller->setComponentHandler(nullptr);
    controller->terminate();
    component->terminate();
}

// The first plug-in in the file.
ZVST3Plugin::Reference<IComponent> ZVST3Plugin::MakeComponent() {
    auto* const getFactory = file.Find<IPluginFactory*()>("GetPluginFactory");
    const Reference<IPluginFactory> factory(getFactory ? getFactory() : nullptr);
    for (int index = 0; factory && index < factory->countClasses(); ++index) {
        PClassInfo info{};
        factory->getClassInfo(index, &info);
        if (std::strcmp(info.category, PClassInfo::AudioModule) != 0) continue;
        name = info.name;
        void* made = nullptr;
        factory->createInstance(info.cid, IComponent::Id, &made);
        return Reference<IComponent>(static_cast<IComponent*>(made));
    }
    return nullptr;
}

void ZVST3Plugin::FindParameters() {
    for (int index = 0; index < controller->getParameterCount(); ++index) {
        ParameterInfo info{};
        if (controller->getParameterInfo(index, &info) != kResultOk) continue;
        // Leaves out what hosts cannot automate, such as parameters that only stand for MIDI controllers.
        if (info.flags & ParameterInfo::kCanAutomate)
            parameters.push_back({info.id, ZString(info.title).ToStdString(), info.stepCount});
    }
}

ZVST3Plugin::Buses ZVST3Plugin::FindBuses(BusDirection direction) {
    Buses buses;
    for (int index = 0; index < component->getBusCount(kAudio, direction); ++index) {
        BusInfo info{};
        component->getBusInfo(kAudio, direction, index, &info);
        component->activateBus(kAudio, direction, index, true);
        buses.push_back({.numChannels = info.channelCount});
    }
    return buses;
}

int ZVST3Plugin::CountChannels(const Buses& buses) {
    int count = 0;
    for (const AudioBusBuffers& bus : buses) count += bus.numChannels;
    return count;
}

std::string ZVST3Plugin::GetParameterText(int index) {
    Text text{};
    controller->getParamStringByValue(parameters[index].id, GetParameter(index), text);
    return ZString(text).ToStdString();
}

void ZVST3Plugin::SetParameter(int index, double position) {
    const uint32_t id = parameters[index].id;
    controller->setParamNormalized(id, position);
    SendChange(id, position);
}

void ZVST3Plugin::SendChange(uint32_t id, double value) {
    const std::lock_guard guard(mutex);
    changes.push_back({id, value});
}

std::optional<double> ZVST3Plugin::FindPosition(int index, const std::string& text) {
    ZString typed = ZString::FromUTF8(text);
    typed.Reserve(typed.Length() + 1);
    double position = 0;
    const Result result = controller->getParamValueByString(parameters[index].id, typed.Units(), &position);
    return result == kResultOk ? std::optional(position) : std::nullopt;
}

// The editor.

// The host passes the controller's edits on to the processor, since the two need not be one object.
Result ZVST3Plugin::Handler::performEdit(uint32_t id, double value) {
    plugin.SendChange(id, value);
    const auto parameter = std::ranges::find(plugin.parameters, id, &Parameter::id);
    if (parameter != plugin.parameters.end() && plugin.onEdit)
        plugin.onEdit(static_cast<int>(parameter - plugin.parameters.begin()), value);
    return kResultOk;
}

std::optional<ZHostedPlugin::EditorSize> ZVST3Plugin::GetEditorSize() {
    if (!view) view.reset(controller->createView("editor"));
    if (!view || view->isPlatformTypeSupported(IPlugView::X11Window) != kResultTrue) return {};
    view->setFrame(&frame);
    ViewRect rect;
    if (view->getSize(&rect) != kResultTrue) return {};
    return EditorSize{rect.right - rect.left, rect.bottom - rect.top};
}

bool ZVST3Plugin::OpenEditor(uintptr_t hostWindow) {
    return view && view->attached(reinterpret_cast<void*>(hostWindow), IPlugView::X11Window) == kResultTrue;
}

void ZVST3Plugin::CloseEditor() {
    if (!view) return;
    view->removed();
    view->setFrame(nullptr);
    view.reset();
}

std::optional<ZHostedPlugin::EditorSize> ZVST3Plugin::SetEditorSize(EditorSize size) {
    if (!view) return {};
    ViewRect rect{0, 0, size.width, size.height};
    view->checkSizeConstraint(&rect);
    view->onSize(&rect);
    return EditorSize{rect.right, rect.bottom};
}

bool ZVST3Plugin::SendKey(int virtualKey, char16_t character) {
    const auto key = static_cast<int16_t>(virtualKey);
    const bool isUsed = view && view->onKeyDown(character, key, 0) == kResultTrue;
    return (view && view->onKeyUp(character, key, 0) == kResultTrue) || isUsed;
}

Result ZVST3Plugin::Frame::queryInterface(const Identifier& iid, void** object) {
    *object = nullptr;
    if (iid == IPlugFrame::Id || iid == FUnknown::Id) *object = static_cast<IPlugFrame*>(this);
    if (iid == IRunLoop::Id) *object = static_cast<IRunLoop*>(this);
    return *object ? kResultOk : kNoInterface;
}

Result ZVST3Plugin::Frame::resizeView(IPlugView* view, ViewRect* newSize) {
    if (!plugin.onEditorSize) return kResultFalse;
    plugin.onEditorSize(newSize->right - newSize->left, newSize->bottom - newSize->top);
    return view->onSize(newSize);
}

Result ZVST3Plugin::Frame::registerEventHandler(IEventHandler* handler, int32_t descriptor) {
    descriptors.emplace_back(handler, descriptor);
    return kResultOk;
}

Result ZVST3Plugin::Frame::unregisterEventHandler(IEventHandler* handler) {
    std::erase_if(descriptors, [=](const auto& entry) { return entry.first == handler; });
    return kResultOk;
}

Result ZVST3Plugin::Frame::registerTimer(ITimerHandler* handler, uint64_t) {
    timers.push_back(handler);
    return kResultOk;
}

Result ZVST3Plugin::Frame::unregisterTimer(ITimerHandler* handler) {
    std::erase(timers, handler);
    return kResultOk;
}

// Calls every timer each time, whatever its interval, since timers need not be exact.
void ZVST3Plugin::Frame::Serve() {
    for (const auto& [handler, descriptor] : std::vector(descriptors)) {
        pollfd source{descriptor, POLLIN, 0};
        if (poll(&source, 1, 0) == 1) handler->onFDIsSet(descriptor);
    }
    for (ITimerHandler* const handler : std::vector(timers)) handler->onTimer();
}

ZHostedPlugin::State ZVST3Plugin::SaveState() {
    Stream stream;
    if (component->getState(&stream) != kResultOk)
        throw std::runtime_error("The plug-in could not save its state.");
    return std::move(stream.state);
}

bool ZVST3Plugin::LoadState(const State& state) {
    Stream stream(state);
    return component->setState(&stream) == kResultOk;
}

void ZVST3Plugin::Start(double newRate, int longestBlock) {
    sampleRate = newRate;
    ProcessSetup setup{.maxSamplesPerBlock = longestBlock, .sampleRate = newRate};
    processor->setupProcessing(&setup);
    component->setActive(true);
    processor->setProcessing(true);
}

void ZVST3Plugin::Stop() {
    processor->setProcessing(false);
    component->setActive(false);
}

// Notes are sent as events, everything else as a change of the parameter that stands for it.
void ZVST3Plugin::SendMIDI(int delta, std::array<uint8_t, 3> message) {
    const auto channel = static_cast<int16_t>(message[0] & 0x0F);
    const auto sendController = [&](int16_t number, double value) {
        uint32_t id = 0;
        if (mapping && mapping->getMidiControllerAssignment(0, channel, number, &id) == kResultOk)
            SendChange(id, value);
    };
    Event event{.sampleOffset = delta};
    switch (message[0] & 0xF0) {
        case 0x80:
        case 0x90:
            if ((message[0] & 0xF0) == 0x90 && message[2] > 0) {
                event.type = Event::kNoteOnEvent;
                event.noteOn = {channel, message[1], 0, message[2] / 127.0f, 0, -1};
            } else {
                event.type = Event::kNoteOffEvent;
                event.noteOff = {channel, message[1], message[2] / 127.0f, -1, 0};
            }
            break;
        case 0xB0:
            return sendController(message[1], message[2] / 127.0);
        case 0xD0:
            return sendController(IMidiMapping::kAftertouch, message[1] / 127.0);
        case 0xE0:
            return sendController(IMidiMapping::kPitchBend, (message[2] << 7 | message[1]) / 16383.0);
        default:
            return;
    }
    const std::lock_guard guard(mutex);
    events.push_back(event);
}

void ZVST3Plugin::Process(const float* const* inputs, float* const* outputs, int count) {
    std::unique_lock lock(mutex);
    Changes blockChanges(std::exchange(changes, {}));
    Events blockEvents(std::exchange(events, {}));
    lock.unlock();

    const auto connect = [](Buses& buses, const float* const* channels) {
        for (AudioBusBuffers& bus : buses) {
            bus.channelBuffers32 = const_cast<float**>(channels);
            channels += bus.numChannels;
        }
    };
    connect(inputBuses, inputs);
    connect(outputBuses, outputs);

    ProcessContext context{
        .state = ProcessContext::kPlaying | ProcessContext::kProjectTimeMusicValid |
                 ProcessContext::kTempoValid | ProcessContext::kBarPositionValid |
                 ProcessContext::kTimeSigValid,
        .sampleRate = sampleRate,
        .projectTimeMusic = position,
        .barPositionMusic = position - std::fmod(position, 4),
        .tempo = tempo,
        .timeSigNumerator = 4,
        .timeSigDenominator = 4,
    };
    ProcessData data{
        .numSamples = count,
        .numInputs = static_cast<int32_t>(inputBuses.size()),
        .numOutputs = static_cast<int32_t>(outputBuses.size()),
        .inputs = inputBuses.data(),
        .outputs = outputBuses.data(),
        .inputParameterChanges = &blockChanges,
        .inputEvents = &blockEvents,
        .processContext = &context,
    };
    processor->process(&data);
    AdvanceSong(count, sampleRate);
}
