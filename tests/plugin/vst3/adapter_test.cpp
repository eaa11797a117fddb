#include "plugin/vst3/adapter.h"

#include "plugin/shell/configuration.h"
#include "plugin/vst3/factory.h"
#include "tests/plugin/adapter_fixture.h"

using namespace Vst3;

namespace {

// The host's objects live on the test's stack, so `release` deletes nothing.
template <typename Interface>
class HostObject : public Interface {
public:
    Result queryInterface(const Identifier&, void** object) override {
        *object = nullptr;
        return kNoInterface;
    }
    uint32_t addRef() override { return ++references; }
    uint32_t release() override { return --references; }
    uint32_t references = 1;
};

struct Application : HostObject<IHostApplication> {
    explicit Application(std::u16string newName) : name(std::move(newName)) {}
    Result queryInterface(const Identifier& iid, void** object) override {
        if (iid != Id) return HostObject::queryInterface(iid, object);
        *object = this;
        addRef();
        return kResultOk;
    }
    Result getName(char16_t* text) override {
        std::copy_n(name.c_str(), name.size() + 1, text);
        return kResultOk;
    }
    Result createInstance(Identifier*, Identifier*, void**) override { return kResultFalse; }
    std::u16string name;
};

struct Handler : HostObject<IComponentHandler> {
    Result queryInterface(const Identifier& iid, void** object) override {
        if (knowsLittle || iid != IComponentHandler2::Id) return HostObject::queryInterface(iid, object);
        *object = &second;
        second.addRef();
        return kResultOk;
    }
    Result beginEdit(uint32_t id) override { return Note("begin", id); }
    Result performEdit(uint32_t id, double value) override {
        // Many hosts set the value that they are told, but in their own precision.
        if (controller) controller->setParamNormalized(id, value + 0.1);
        return Note("perform", id);
    }
    Result endEdit(uint32_t id) override { return Note("end", id); }
    Result restartComponent(int32_t flags) override { return Note("restart", uint32_t(flags)); }

    Result Note(const char* call, uint32_t number) {
        told += call + std::to_string(number) + " ";
        return kResultOk;
    }
    std::string TakeTold() { return std::exchange(told, {}); }

    struct Second : HostObject<IComponentHandler2> {
        explicit Second(Handler& owner) : handler(owner) {}
        Result setDirty(uint8_t state) override { return handler.Note("dirty", state); }
        Result requestOpenEditor(const char*) override { return kNotImplemented; }
        Result startGroupEdit() override { return kNotImplemented; }
        Result finishGroupEdit() override { return kNotImplemented; }
        Handler& handler;
    } second{*this};
    std::string told;
    bool knowsLittle = false;
    IEditController* controller = nullptr;
};

struct Stream : HostObject<IBStream> {
    Result read(void* buffer, int32_t count, int32_t* countRead) override {
        *countRead = int32_t(std::min<size_t>(count, state.size() - position));
        std::copy_n(state.data() + position, *countRead, static_cast<char*>(buffer));
        position += *countRead;
        return kResultOk;
    }
    Result write(const void* buffer, int32_t count, int32_t* countWritten) override {
        count = std::min(count, room);
        state.assign(static_cast<const char*>(buffer), count);
        if (countWritten) *countWritten = count;
        return kResultOk;
    }
    Result seek(int64_t, int32_t, int64_t*) override { return kNotImplemented; }
    Result tell(int64_t*) override { return kNotImplemented; }
    std::string state;
    size_t position = 0;
    int32_t room = INT32_MAX;
};

struct Changes : HostObject<IParameterChanges>, HostObject<IParamValueQueue> {
    Changes(uint32_t parameter, std::vector<double> values) : id(parameter), points(std::move(values)) {}
    int32_t getParameterCount() override { return 1; }
    IParamValueQueue* getParameterData(int32_t) override { return this; }
    IParamValueQueue* addParameterData(const uint32_t*, int32_t*) override { return nullptr; }
    uint32_t getParameterId() override { return id; }
    int32_t getPointCount() override { return int32_t(points.size()); }
    Result getPoint(int32_t index, int32_t* offset, double* value) override {
        if (index < 0 || index >= getPointCount()) return kInvalidArgument;
        *offset = index;
        *value = points[index];
        return kResultOk;
    }
    Result addPoint(int32_t, double, int32_t*) override { return kResultFalse; }
    uint32_t id;
    std::vector<double> points;
};

struct Events : HostObject<IEventList> {
    explicit Events(std::vector<Event> events) : list(std::move(events)) {}
    int32_t getEventCount() override { return int32_t(list.size()); }
    Result getEvent(int32_t index, Event* event) override {
        *event = list[index];
        return kResultOk;
    }
    Result addEvent(Event* event) override {
        list.push_back(*event);
        return kResultOk;
    }
    std::vector<Event> list;
};

class VST3Adapter : public testing::Test {
protected:
    VST3Adapter() { adapter.setComponentHandler(&handler); }
    ~VST3Adapter() override {
        adapter.release();
        EXPECT_EQ(handler.references, 1u);
    }

    Result Arrange(std::vector<uint64_t> inputs, std::vector<uint64_t> outputs) {
        return adapter.setBusArrangements(inputs.data(), int32_t(inputs.size()), outputs.data(),
                                          int32_t(outputs.size()));
    }
    uint64_t GetArrangement(BusDirection direction, int bus = 0) {
        uint64_t arrangement = 0;
        EXPECT_EQ(adapter.getBusArrangement(direction, bus, &arrangement), kResultOk);
        return arrangement;
    }
    void Change(uint32_t id, std::vector<double> points) {
        Changes changes(id, std::move(points));
        ProcessData data{.inputParameterChanges = &changes};
        EXPECT_EQ(adapter.process(&data), kResultOk);
    }
    void SendEvents(std::vector<Event> list) {
        Events events(std::move(list));
        ProcessData data{.inputEvents = &events};
        adapter.process(&data);
    }
    // Answers what the effect gets of it.
    const ZHostTimeInfo& TellTime(ProcessContext context) {
        float samples[16] = {};
        float* channels[] = {samples};
        AudioBusBuffers output{.numChannels = 1, .channelBuffers32 = channels};
        ProcessData data{.numSamples = 16, .numOutputs = 1, .outputs = &output, .processContext = &context};
        adapter.process(&data);
        return plugin.effect->time;
    }

    AdaptedPlugin plugin;
    Handler handler;
    ZAudioPluginVST3Adapter& adapter = *new ZAudioPluginVST3Adapter(plugin.Give());
};

constexpr uint32_t Bypass = 0x7FFF;
constexpr uint64_t Mono = 0x80000, Surround51 = 0x3F, Surround71 = 0xFF, Speakers12 = 0xFFF;

TEST_F(VST3Adapter, ArrangesItsBuses) {
    BusInfo info;
    ASSERT_EQ(adapter.getBusInfo(kAudio, kInput, 1, &info), kResultOk);
    EXPECT_EQ(info.busType, BusInfo::kAux);
    EXPECT_EQ(info.channelCount, 2);
    EXPECT_EQ(adapter.getBusInfo(kAudio, kInput, 2, &info), kInvalidArgument);
    EXPECT_EQ(adapter.getBusInfo(kAudio, -1, 0, &info), kInvalidArgument);
    EXPECT_EQ(adapter.getBusCount(kEvent, kInput), 1);
    EXPECT_EQ(adapter.getBusCount(kEvent, kOutput), 0);

    struct {
        std::vector<uint64_t> inputs, outputs;
        Result answer;
        uint64_t input, sideChain, output;
    } const cases[] = {
        {{kStereo, kStereo}, {kStereo}, kResultOk, kStereo, kStereo, kStereo},
        {{Surround51}, {kStereo}, kResultFalse, kStereo, kStereo, kStereo},
        {{Mono, Mono}, {Mono}, kResultOk, Mono, Mono, Mono},
        {{Mono}, {kStereo}, kResultOk, Mono, Mono, kStereo},
        {{Mono, 0}, {Mono}, kResultOk, Mono, 0, Mono},
        {{kStereo, Mono}, {kStereo}, kResultOk, kStereo, Mono, kStereo},
        {{Mono, Surround51}, {Mono}, kResultFalse, Mono, kStereo, Mono},
        {{Mono, Mono, Mono}, {Mono}, kResultFalse, Mono, Mono, Mono},
        {{Surround71}, {Surround71}, kResultFalse, kStereo, Mono, kStereo},
    };
    for (const auto& row : cases) {
        EXPECT_EQ(Arrange(row.inputs, row.outputs), row.answer);
        EXPECT_EQ(GetArrangement(kInput), row.input);
        EXPECT_EQ(GetArrangement(kInput, 1), row.sideChain);
        EXPECT_EQ(GetArrangement(kOutput), row.output);
        EXPECT_EQ(plugin.shell->channels.GetConnectedOutputs(), std::popcount(row.output));
    }
}

TEST(VST3AdapterSurround, ArrangesItsBuses) {
    ZPluginConfiguration().SetSurroundEnabled(true);
    AdaptedPlugin plugin;
    auto& adapter = *new ZAudioPluginVST3Adapter(plugin.Give());
    ZPluginConfiguration().SetSurroundEnabled(false);
    uint64_t wide = Surround71, widest = Speakers12, arrangement = 0;
    EXPECT_EQ(adapter.setBusArrangements(&wide, 1, &wide, 1), kResultOk);
    EXPECT_EQ(plugin.shell->channels.GetChannelCount(), 8);
    EXPECT_EQ(adapter.setBusArrangements(&widest, 1, &widest, 1), kResultFalse);
    adapter.getBusArrangement(kOutput, 0, &arrangement);
    EXPECT_EQ(arrangement, k80Music);
    adapter.release();
}

// Also in a block without samples.
TEST_F(VST3Adapter, TakesTheLastPointOfEachParameter) {
    Change(0, {0.1, 0.2, 0.75});
    EXPECT_EQ(adapter.getParamNormalized(0), 0.75);
    Change(0, {});
    EXPECT_EQ(adapter.getParamNormalized(0), 0.75);
    Change(Bypass, {1});
    EXPECT_TRUE(plugin.shell->IsBypassed());
    EXPECT_EQ(adapter.getParamNormalized(Bypass), 1);
}

TEST_F(VST3Adapter, ListsParametersBypassAndControllers) {
    ParameterInfo info;
    const int count = plugin.shell->GetParameterCount();
    ASSERT_EQ(adapter.getParameterCount(), count + 131);
    ASSERT_EQ(adapter.getParameterInfo(count, &info), kResultOk);
    EXPECT_EQ(info.id, Bypass);
    EXPECT_EQ(info.stepCount, 1);
    ASSERT_EQ(adapter.getParameterInfo(count + 130, &info), kResultOk);
    EXPECT_EQ(info.id, 10129u);
    EXPECT_EQ(ZString(info.title), "MIDI CC 129");
    EXPECT_EQ(info.defaultNormalizedValue, 0.5) << "a pitch wheel that is reset stands in the middle";
    EXPECT_EQ(adapter.getParameterInfo(count + 131, &info), kResultFalse);
    EXPECT_EQ(adapter.setParamNormalized(uint32_t(count), 0.5), kResultFalse);

    uint32_t id = 0;
    EXPECT_EQ(adapter.getMidiControllerAssignment(0, 5, 74, &id), kResultOk);
    EXPECT_EQ(id, 10074u);

    Text text;
    double value = 0;
    for (const auto& [parameter, position, shown] :
         {std::tuple(0u, 0.75, "+12.00 dB"), {Bypass, 1.0, "On"}, {10001u, 0.5, "0.5000"}}) {
        adapter.getParamStringByValue(parameter, position, text);
        EXPECT_EQ(ZString(text), shown);
        EXPECT_EQ(adapter.getParamValueByString(parameter, text, &value), kResultOk);
        EXPECT_NEAR(value, position, 1e-9);
    }
}

TEST_F(VST3Adapter, KeepsWhatIsSetWhenATextNamesNoValue) {
    for (const uint32_t parameter : {0u, Bypass}) {
        adapter.setParamNormalized(parameter, 1);
        double value = 0;
        EXPECT_EQ(adapter.getParamValueByString(parameter, u"abc", &value), kResultOk);
        EXPECT_EQ(value, 1) << parameter;
    }
}

TEST_F(VST3Adapter, TellsDefaultsThatANewInstanceHas) {
    for (int index = 0; index < plugin.shell->GetParameterCount(); ++index) {
        const double initial = adapter.getParamNormalized(index);
        adapter.setParamNormalized(index, initial < 0.5);
        ParameterInfo info;
        adapter.getParameterInfo(index, &info);
        EXPECT_EQ(info.defaultNormalizedValue, initial) << index;
    }
}

TEST_F(VST3Adapter, TakesControllersOutsideBlocks) {
    const int dryWet = plugin.shell->FindParameterByID("Dry/wet");
    for (const double wheel : {0.5, 0.25}) EXPECT_EQ(adapter.setParamNormalized(10001, wheel), kResultOk);
    EXPECT_EQ(adapter.getParamNormalized(dryWet), 1);
    SendEvents({});
    EXPECT_EQ(adapter.getParamNormalized(dryWet), 0.25);

    // Some hosts write back all that they read.
    adapter.setParamNormalized(dryWet, 0.75);
    for (uint32_t id = 10000; id < 10130; ++id)
        adapter.setParamNormalized(id, adapter.getParamNormalized(id));
    SendEvents({});
    EXPECT_EQ(adapter.getParamNormalized(dryWet), 0.75);
}

// The host's own changes come with a block. Outside blocks, its window may only repeat what it knows.
TEST_F(VST3Adapter, LetsNoWindowRepeatWhatTheHostKnows) {
    const int dryWet = plugin.shell->FindParameterByID("Dry/wet");
    Change(dryWet, {0.5});
    Change(10001, {0.25});  // the modulation wheel, which moves "Dry/wet"
    adapter.setParamNormalized(dryWet, 0.5);
    EXPECT_EQ(adapter.getParamNormalized(dryWet), 0.25);
    Change(dryWet, {0.5});
    EXPECT_EQ(adapter.getParamNormalized(dryWet), 0.5);
}

// The pedal holds notes, whichever way they come.
TEST_F(VST3Adapter, PassesMIDIOn) {
    const ZTestAudioEffectPlugin::Notes& notes = plugin.effect->notes;
    Event on{.type = Event::kNoteOnEvent, .noteOn = {.pitch = 60, .velocity = 1}};
    Event off{.type = Event::kNoteOffEvent, .noteOff = {.pitch = 60}};
    Change(10064, {1});
    SendEvents({on});
    SendEvents({off});
    EXPECT_EQ(notes.sounding, 1);
    Change(10064, {0});
    EXPECT_EQ(notes.sounding, 0);

    const uint8_t message[] = {0x90, 61, 100};
    Event data{.type = Event::kDataEvent, .data = {.size = 3, .bytes = message}};
    Event empty{.type = Event::kDataEvent};
    SendEvents({data, empty});
    EXPECT_EQ(notes.last, 61);
}

// Between two renders some hosts do not deactivate the plug-in.
TEST_F(VST3Adapter, ARenderBeginsWithItsFirstSample) {
    std::array<float, 64> samples;
    float* channels[] = {samples.data(), samples.data()};
    AudioBusBuffers bus{.numChannels = 2, .channelBuffers32 = channels};
    ProcessData data{.numSamples = 64, .numInputs = 1, .numOutputs = 1, .inputs = &bus, .outputs = &bus};
    for (int render = 0; render < 2; ++render) {
        static_cast<ZTarvickAudioEffectPlugin*>(plugin.shell)->SwitchPreset(1 + render);
        EXPECT_EQ(adapter.setProcessing(1), kResultOk) << "some hosts would play nothing";
        samples.fill(0.5f);
        adapter.process(&data);
        EXPECT_EQ(samples[0], 0.5f);
        adapter.setProcessing(0);
    }
}

TEST_F(VST3Adapter, AnOfflineBlockWaitsForAProgramChange) {
    std::array<float, 64> samples{};
    float* channels[] = {samples.data(), samples.data()};
    AudioBusBuffers output{.numChannels = 2, .channelBuffers32 = channels};
    // Some hosts tell of an export once, others with each block.
    for (const auto& [setupMode, blockMode] : {std::pair{ProcessSetup::kOffline, ProcessSetup::kRealtime},
                                               {ProcessSetup::kRealtime, ProcessSetup::kOffline}}) {
        ProcessSetup setup{setupMode, kSample32, 64, 48000};
        EXPECT_EQ(adapter.setupProcessing(&setup), kResultOk);
        const uint8_t message[] = {0xC0, static_cast<uint8_t>(3 + blockMode)};
        Events events({{.type = Event::kDataEvent, .data = {.size = 2, .bytes = message}}});
        ProcessData data{.processMode = blockMode,
                         .numSamples = 64,
                         .numOutputs = 1,
                         .outputs = &output,
                         .inputEvents = &events};
        adapter.process(&data);
        EXPECT_EQ(static_cast<ZTarvickAudioEffectPlugin*>(plugin.shell)->GetPresetSlot(), message[1]);
    }
}

TEST(VST3AdapterWithMIDIOutput, SendsNotesAlone) {
    AdaptedPlugin plugin(2, nullptr, true);
    auto& adapter = *new ZAudioPluginVST3Adapter(plugin.Give());
    BusInfo bus;
    ASSERT_EQ(adapter.getBusInfo(kEvent, kOutput, 0, &bus), kResultOk);
    EXPECT_EQ(ZString(bus.name), "Midi Out");

    auto& notes = plugin.effect->notes;
    notes.GenerateNoteEvent(0, 0, 1, 1, true);
    ProcessData data{.numSamples = 64};
    adapter.process(&data);  // no host takes the note, and the next block does not send it

    notes.GenerateNoteEvent(3, 2, 60, 1, true);
    notes.GenerateMIDIEvent(4, {0xB0, 7, 100});
    notes.GenerateMIDIEvent(5, {0x80, 60, 64});
    notes.GenerateMIDIEvent(6, {0x90, 61, 0});
    Events sent({});
    data.outputEvents = &sent;
    adapter.process(&data);
    ASSERT_EQ(sent.list.size(), 3u);
    const Event &on = sent.list[0], &off = sent.list[1];
    EXPECT_EQ(std::tuple(on.type, on.sampleOffset, on.noteOn.channel, on.noteOn.pitch, on.noteOn.velocity),
              std::tuple(Event::kNoteOnEvent, 3, 2, 60, 1));
    EXPECT_EQ(std::tuple(off.type, off.noteOff.pitch, off.noteOff.velocity, off.noteOff.noteId),
              std::tuple(Event::kNoteOffEvent, 60, 64 / 127.0f, -1));
    EXPECT_EQ(sent.list[2].type, Event::kNoteOffEvent);
    adapter.release();
}

TEST_F(VST3Adapter, KnowsItsHost) {
    Application application(u"Studio");
    EXPECT_EQ(adapter.initialize(&handler), kResultOk);
    EXPECT_EQ(adapter.initialize(&application), kResultOk);
    EXPECT_EQ(plugin.shell->hostName, "Studio");
    EXPECT_EQ(plugin.shell->formatText, "VST3");
    EXPECT_EQ(application.references, 1u);
}

// Carla sends the latest value of each parameter again with every block.
TEST_F(VST3Adapter, KeepsItsOwnChangesInCarla) {
    Application carla(u"Carla");
    adapter.initialize(&carla);
    const auto expect = [&](double value) { EXPECT_NEAR(adapter.getParamNormalized(0), value, 1e-6); };
    Change(0, {0.2});
    plugin.shell->SetParameter(0, 0.7);
    Change(0, {0.2});
    expect(0.7);
    Change(0, {0.2, 0.4});  // from a MIDI controller
    expect(0.4);
    Change(Bypass, {1});
    Change(0, {0.2});  // not repeated: the block before had none
    expect(0.2);
    plugin.shell->SetParameter(0, 0.7);
    adapter.setParamNormalized(0, 0.2);  // the user wants the former value back
    Change(0, {0.2});
    expect(0.2);
    adapter.setParamNormalized(0, 0.9);  // from a MIDI controller; the blocks go on with the former value
    Change(0, {0.2});
    expect(0.9);
    Change(Bypass, {1});
    plugin.shell->SetBypass(false);
    Change(Bypass, {1});
    EXPECT_FALSE(plugin.shell->IsBypassed());

    ParameterInfo info;
    adapter.getParameterInfo(plugin.shell->GetParameterCount() + 2, &info);
    EXPECT_EQ(info.flags, ParameterInfo::kIsHidden) << "the modulation wheel is no knob";
}

TEST_F(VST3Adapter, HasACycleOnlyWhileThatIsActive) {
    for (const bool active : {true, false}) {
        ProcessContext context{.state = ProcessContext::kPlaying, .cycleStartMusic = 4, .cycleEndMusic = 8};
        if (active) context.state |= ProcessContext::kCycleActive;
        const ZHostTransport transport = TellTime(context).transport;
        EXPECT_TRUE(transport.isPlaying);
        EXPECT_EQ(transport.cycleEnd, active ? 8 : -1);
    }
}

TEST_F(VST3Adapter, KnowsWhetherSamplesAreLeftOut) {
    EXPECT_FALSE(TellTime({.projectTimeSamples = 1000}).transport.isContinuous);
    // Some hosts change parameters in a block without samples.
    ProcessContext ahead{.projectTimeSamples = 2000};
    ProcessData empty{.processContext = &ahead};
    adapter.process(&empty);
    EXPECT_FALSE(TellTime(ahead).transport.isContinuous);
    EXPECT_TRUE(TellTime({.projectTimeSamples = 2016}).transport.isContinuous);
}

TEST_F(VST3Adapter, BelievesATempoWithoutItsFlagInHostsThatSetNone) {
    EXPECT_EQ(TellTime({.tempo = 90}).tempo, 90);
    EXPECT_EQ(TellTime({.state = ProcessContext::kTempoValid, .tempo = 80}).tempo, 80);
    EXPECT_EQ(TellTime({.tempo = 120}).tempo, 80);
}

TEST_F(VST3Adapter, TakesOnlyStates) {
    adapter.setParamNormalized(0, 0.75);
    Stream saved;
    EXPECT_EQ(adapter.getState(&saved), kResultOk);
    adapter.setParamNormalized(0, 0.25);

    Stream stranger, full;
    stranger.state = "no state";
    EXPECT_EQ(adapter.setState(&stranger), kResultFalse);
    EXPECT_EQ(adapter.getParamNormalized(0), 0.25);
    full.room = 10;
    EXPECT_EQ(adapter.getState(&full), kResultFalse);

    EXPECT_EQ(adapter.setState(&saved), kResultOk);
    EXPECT_EQ(adapter.getParamNormalized(0), 0.75);
}

TEST_F(VST3Adapter, TellsTheHostWhenItListens) {
    handler.controller = &adapter;
    plugin.effect->latency = 64;
    adapter.setActive(true);
    EXPECT_EQ(adapter.getLatencySamples(), 64u);
    Text text;
    const auto listen = [&] {
        adapter.getParamStringByValue(0, 0, text);
        return handler.TakeTold();
    };
    EXPECT_EQ(listen(), "");

    plugin.ChangeLatency(128);
    plugin.shell->SetParameter(0, 0.75);
    plugin.shell->SendAutomation(0, 0.75);
    EXPECT_EQ(listen(), "restart8 begin0 perform0 ");
    EXPECT_EQ(adapter.getParamNormalized(0), 0.75);
    plugin.shell->EndEdits();
    EXPECT_EQ(listen(), "end0 ");

    plugin.shell->SetParameter(0, 0.25);
    plugin.shell->SendAllParametersToHost();
    EXPECT_EQ(listen(), "restart4 dirty1 ");
    plugin.shell->hostName = "Ardour";  // would leave out blocks after restart4
    plugin.shell->SetParameter(0, 0.5);
    plugin.shell->SendAllParametersToHost();
    EXPECT_EQ(listen(), "perform0 dirty1 ");
    plugin.shell->SendStateChange();
    EXPECT_EQ(listen(), "dirty1 ");
    plugin.shell->SendBypass();
    EXPECT_EQ(listen(), "begin32767 perform32767 end32767 ");

    // A host without setDirty would keep the old state, and set it back when the song plays.
    plugin.shell->hostName = {};
    handler.knowsLittle = true;
    plugin.shell->SetParameter(0, 0.25);
    plugin.shell->SendAllParametersToHost();
    EXPECT_EQ(listen(), "perform0 begin32767 perform32767 end32767 ");
    // When an edit ends, such a host keeps the state that it knows, and asks for the new one only afterwards,
    // once for each half. An empty edit then makes it keep the new one.
    for (const char* told : {"begin32767 end32767 ", ""}) {
        Stream state, same;
        adapter.getState(&state);
        adapter.getState(&same);
        EXPECT_EQ(listen(), told);
    }
    plugin.shell->SetParameter(0, 0.75);
    plugin.shell->SendAutomation(0, 0.75);
    EXPECT_EQ(listen(), "begin0 perform0 ");
    Stream state;
    adapter.getState(&state);
    EXPECT_EQ(listen(), "");
    plugin.shell->EndEdits();
    EXPECT_EQ(listen(), "end0 begin32767 end32767 ");
}

// Notes may lie between the wheel's movements.
TEST_F(VST3Adapter, FollowsEveryMovementOfTheWheel) {
    struct : ZMIDIProcessorBase {
        void ProcessPitchBend(int delta, double, int, double value) override {
            movements.emplace_back(delta, value);
        }
        std::vector<std::pair<int, double>> movements;
    } wheel;
    plugin.shell->AddListener(wheel);
    Change(10129, {1, 0.75, 0.5});
    EXPECT_EQ(wheel.movements, (std::vector<std::pair<int, double>>{{0, 1}, {1, 0.5}, {2, 0}}));
}

// While a host loads one of its own presets, it may hold a lock that it needs when it is told of a latency.
// When it opens a project it may ask for the latency once, and then give an active plug-in its state.
TEST_F(VST3Adapter, TellsOfALoadedLatencyAtOnceOnlyWhenAProjectOpens) {
    Stream state;
    EXPECT_EQ(adapter.getState(&state), kResultOk);
    const auto load = [&] {
        ++plugin.effect->latency;
        state.position = 0;
        EXPECT_EQ(adapter.setState(&state), kResultOk);
        return handler.TakeTold();
    };
    EXPECT_EQ(load(), "");
    adapter.setActive(true);
    EXPECT_EQ(load(), "restart8 ");
    EXPECT_EQ(load(), "");
    EXPECT_EQ(adapter.getState(&state), kResultOk);
    EXPECT_EQ(handler.TakeTold(), "restart8 ");
}

TEST(VST3AdapterInUse, TellsOfALoadedLatencyLater) {
    ProcessData block{};
    const std::function<void(ZAudioPluginVST3Adapter&)> uses[] = {
        [&](auto& adapter) { adapter.process(&block); },
        [](auto& adapter) { adapter.createView("editor"); },
    };
    for (const auto& use : uses) {
        AdaptedPlugin plugin;
        Handler handler;
        Stream state;
        auto& adapter = *new ZAudioPluginVST3Adapter(plugin.Give());
        adapter.setComponentHandler(&handler);
        EXPECT_EQ(adapter.getState(&state), kResultOk);
        adapter.setActive(true);
        use(adapter);
        plugin.effect->latency = 64;
        EXPECT_EQ(adapter.setState(&state), kResultOk);
        EXPECT_EQ(handler.TakeTold(), "");
        EXPECT_EQ(adapter.getState(&state), kResultOk);
        EXPECT_EQ(handler.TakeTold(), "restart8 ");
        adapter.release();
    }
}

TEST(VST3View, TheAttachedOneCounts) {
    struct Frame : HostObject<IPlugFrame> {
        Result resizeView(IPlugView*, ViewRect* size) override {
            width = size->right;
            return kResultOk;
        }
        int width = 0;
    } frame;
    AdaptedPlugin plugin(2, EditorWithoutWindow::Create);
    auto& adapter = *new ZAudioPluginVST3Adapter(plugin.Give());
    IPlugView* const view = adapter.createView("editor");
    EXPECT_EQ(view->setFrame(&frame), kResultOk);
    view->attached(nullptr, IPlugView::X11Window);
    IPlugView* const other = adapter.createView("editor");
    other->removed();
    other->release();
    const auto& editor = static_cast<EditorWithoutWindow&>(*adapter.GetEditor());
    EXPECT_TRUE(editor.isOpen);

    plugin.shell->ChangeEditorSize(400, 300);
    adapter.TellHost();
    EXPECT_EQ(frame.width, 400);
    EXPECT_EQ(view->removed(), kResultOk) << "some hosts would end";
    EXPECT_FALSE(editor.isOpen);
    view->release();
    adapter.release();
}

TEST(VST3Factory, MakesPluginsOfOnePiece) {
    IPluginFactory* const factory = ZGetPluginFactory(ShellFixture::product);
    EXPECT_EQ(ZGetPluginFactory(ShellFixture::product), factory);
    PClassInfo info;
    ASSERT_EQ(factory->getClassInfo(0, &info), kResultOk);
    EXPECT_STREQ(info.name, "ZTest");

    void* object = nullptr;
    EXPECT_EQ(factory->createInstance({}, IComponent::Id, &object), kNoInterface);
    EXPECT_EQ(factory->createInstance(info.cid, IPluginFactory::Id, &object), kNoInterface);
    ASSERT_EQ(factory->createInstance(info.cid, IComponent::Id, &object), kResultOk);
    auto* const component = static_cast<IComponent*>(object);
    for (const Identifier& id : {FUnknown::Id, IPluginBase::Id, IAudioProcessor::Id, IEditController::Id,
                                 IMidiMapping::Id, IConnectionPoint::Id}) {
        ASSERT_EQ(component->queryInterface(id, &object), kResultOk);
        EXPECT_EQ(static_cast<FUnknown*>(object)->release(), 1u);
    }
    // Hosts initialise both halves, component and controller, which are one object.
    for (int half = 0; half < 2; ++half) EXPECT_EQ(component->initialize(nullptr), kResultOk);
    for (int half = 0; half < 2; ++half) EXPECT_EQ(component->terminate(), kResultOk);
    EXPECT_EQ(component->release(), 0u);
}

}  // namespace
