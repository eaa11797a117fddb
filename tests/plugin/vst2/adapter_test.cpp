#include "plugin/vst2/adapter.h"

#include "plugin/shell/configuration.h"
#include "tests/plugin/adapter_fixture.h"

using namespace Vst2;

namespace {

// The host's callback: answers as hosts do, and logs what they are told.
struct Host {
    static intptr_t Answer(AEffect* effect, int32_t opcode, int32_t index, intptr_t, void* data,
                           float number) {
        switch (opcode) {
            case audioMasterProcessEvents:
                Receive(*static_cast<const VstEventList<ZMIDIQueue::Capacity>*>(data));
                return 1;
            case audioMasterWantMidi:
                return 1;
            case audioMasterVersion:
                return version;
            case audioMasterGetCurrentProcessLevel:
                return kVstProcessLevelOffline;
            case audioMasterGetTime:
                return reinterpret_cast<intptr_t>(time);
            case audioMasterAutomate:
                // Many hosts set the value that they are told, but in their own precision.
                effect->setParameter(effect, index, number + 0.1f);
                break;
            case audioMasterTempoAt:
                isPrepared = true;
                return 0;
            default:
                break;
        }
        EXPECT_TRUE(isPrepared) << "some hosts have no tempos on this thread, and end where they need them";
        told.push_back({opcode, index, number});
        return 1;
    }

    static void Receive(const VstEventList<ZMIDIQueue::Capacity>& list) {
        for (const VstMidiEvent* event : std::span(list.events, list.numEvents))
            received.push_back(
                {event->deltaFrames, event->midiData[0], event->midiData[1], event->midiData[2]});
    }

    using Events = std::vector<std::array<int, 4>>;  // the time, then the message
    static inline Events received;
    struct Message {
        int opcode, index;
        float number;
        bool operator==(const Message&) const = default;
    };
    static inline std::vector<Message> told;
    static inline bool isPrepared = false;
    static inline int version;
    static inline VstTimeInfo* time;
};

class Adapter {
public:
    explicit Adapter(int hostVersion = 2400, int inputBuses = 2, bool sendsMIDI = false,
                     ZEditorFactory createEditor = nullptr)
        : plugin(inputBuses, createEditor, sendsMIDI) {
        Host::received.clear();
        Host::version = hostVersion;
        Host::time = nullptr;
        Host::told.clear();
        effect = (new ZAudioPluginVSTAdapter(Host::Answer, plugin.Give()))->GetEffect();
        Call(effSetSampleRate, 0, 0, nullptr, 48000);
        Call(effMainsChanged, 0, 1);
    }
    ~Adapter() { Call(effClose); }

    intptr_t Call(int opcode, int index = 0, intptr_t value = 0, void* data = nullptr, float number = 0) {
        return effect->dispatcher(effect, opcode, index, value, data, number);
    }
    std::vector<char> GetChunk() {
        const char* data = nullptr;
        const intptr_t size = Call(effGetChunk, 0, 0, &data);
        return {data, data + size};
    }
    intptr_t SetChunk(std::vector<char> chunk) {
        return Call(effSetChunk, 0, intptr_t(chunk.size()), chunk.data());
    }
    void Play(std::vector<float*> channels, int count) {
        effect->processReplacing(effect, channels.data(), channels.data(), count);
    }

    AdaptedPlugin plugin;
    AEffect* effect;
};

// Old hosts know neither surround nor plug-ins without inputs.
TEST(VST2Adapter, ShowsAsManyChannelsAsTheHostUnderstands) {
    struct {
        bool surround;
        int version, inputBuses, inputs, outputs;
        bool isSynth;
    } const cases[] = {
        {false, 2400, 2, 4, 2, false}, {false, 2, 2, 4, 2, false},   {true, 2400, 2, 16, 8, false},
        {true, 2200, 2, 4, 2, false},  {false, 2400, 0, 0, 2, true}, {false, 2, 0, 2, 2, true},
    };
    for (const auto& row : cases) {
        ZPluginConfiguration().SetSurroundEnabled(row.surround);
        const Adapter adapter(row.version, row.inputBuses);
        EXPECT_EQ(adapter.effect->numInputs, row.inputs);
        EXPECT_EQ(adapter.effect->numOutputs, row.outputs);
        EXPECT_EQ((adapter.effect->flags & effFlagsIsSynth) != 0, row.isSynth);
    }
    ZPluginConfiguration().SetSurroundEnabled(false);
}

TEST(VST2Adapter, KeepsTextsWithinTheHostsRoom) {
    Adapter adapter;
    for (int index = 0; index < adapter.effect->numParams; ++index) {
        for (const auto& [opcode, room] :
             {std::pair(effGetParamName, 24), {effGetParamDisplay, 24}, {effGetParamLabel, 8}}) {
            char text[64];
            std::fill(std::begin(text), std::end(text), '#');
            adapter.Call(opcode, index, 0, text);
            EXPECT_LE(strnlen(text, sizeof text), size_t(room));
        }
    }
    char name[32];
    adapter.Call(effGetEffectName, 0, 0, name);
    EXPECT_STREQ(name, "ZTest");
    VstPinProperties pin;
    EXPECT_TRUE(adapter.Call(effGetInputProperties, 3, 0, &pin));
    EXPECT_STREQ(pin.label, "Sidechain R");
    EXPECT_FALSE(adapter.Call(effGetInputProperties, 4, 0, &pin));
}

TEST(VST2Adapter, SaysWhatItCanDo) {
    Adapter adapter;
    for (const auto& [question, answer] : {std::pair("receiveVstMidiEvent", 1),
                                           {"sendVstMidiEvent", -1},
                                           {"bypass", -1},
                                           {"plugAsSend", 1},
                                           {"receiveVstMidiEventX", 0},
                                           {"", 0}})
        EXPECT_EQ(adapter.Call(effCanDo, 0, 0, const_cast<char*>(question)), answer) << question;
}

TEST(VST2Adapter, ReadsNoMoreChannelsThanAreConnected) {
    Adapter adapter;
    VstSpeakerArrangement mono{.numChannels = 1}, stereo{.numChannels = 2};
    EXPECT_EQ(adapter.Call(effSetSpeakerArrangement, 0, intptr_t(&mono), &stereo), 1);
    std::vector<float> input(64, 0.5f), left(64), right(64);
    float* const nowhere = reinterpret_cast<float*>(sizeof(float));
    float* inputs[] = {input.data(), nowhere, nowhere, nowhere};
    float* outputs[] = {left.data(), right.data()};
    adapter.effect->processReplacing(adapter.effect, inputs, outputs, 64);
    EXPECT_EQ(left, input);
    EXPECT_EQ(right, input);
}

TEST(VST2Adapter, TakesTheHostsTime) {
    struct {
        VstTimeInfo host;
        ZHostTimeInfo expected;
    } const cases[] = {
        {{.ppqPos = 13, .tempo = 90, .barStartPos = 12.3, .timeSigNumerator = 7, .timeSigDenominator = 8},
         {90, 13, 12.5, 7, 8}},
        {{.ppqPos = 10, .tempo = 90, .barStartPos = 12, .timeSigNumerator = 4, .timeSigDenominator = 4},
         {90, 10, 8, 4, 4}},
        // Without the host's tempo, the last one stays.
        {{}, {90, -1, -1, 0, 0}},
        {{.flags = kVstPpqPosValid | kVstBarsValid}, {90, 0, 0, 0, 0}},
        {{.ppqPos = std::nan(""), .tempo = INFINITY, .barStartPos = std::nan("")}, {90, -1, -1, 0, 0}},
    };
    Adapter adapter;
    std::vector<float> left(64), right(64);
    for (const auto& row : cases) {
        VstTimeInfo time = row.host;
        Host::time = &time;
        adapter.Play({left.data(), right.data(), left.data(), right.data()}, 64);
        const ZHostTimeInfo& heard = adapter.plugin.effect->time;
        EXPECT_EQ(heard.tempo, row.expected.tempo);
        EXPECT_EQ(heard.position, row.expected.position);
        EXPECT_EQ(heard.barPosition, row.expected.barPosition);
        EXPECT_EQ(heard.signatureNumerator, row.expected.signatureNumerator);
    }
}

// The user may play along while the song is stopped.
TEST(VST2Adapter, TimeGoesOnWhileTheSongStands) {
    Adapter adapter;
    VstTimeInfo time{.ppqPos = 7, .tempo = 60};
    Host::time = &time;
    std::vector<float> samples(480);
    for (int block = 0; block < 5; ++block) {
        adapter.Play(std::vector(4, samples.data()), 480);
        EXPECT_NEAR(adapter.plugin.effect->time.position, 7 + 0.01 * block, 1e-9);
    }
}

TEST(VST2Adapter, PassesMIDIOn) {
    Adapter adapter;
    VstMidiEvent on{.midiData = {0x90, 60, 100}}, strange{.type = 6, .midiData = {0x90, 61, 100}},
        off{.midiData = {0x80, 60}};
    VstEvents events{.numEvents = 2, .events = {&strange, &on}};
    EXPECT_EQ(adapter.Call(effProcessEvents, 0, 0, &events), 1);
    EXPECT_EQ(adapter.plugin.effect->notes.sounding, 1);
    EXPECT_EQ(adapter.plugin.effect->notes.last, 60);
    events = {.numEvents = 1, .events = {&off}};
    adapter.Call(effProcessEvents, 0, 0, &events);
    EXPECT_EQ(adapter.plugin.effect->notes.sounding, 0);
}

TEST(VST2Adapter, AnOfflineBlockWaitsForAProgramChange) {
    Adapter adapter;
    VstMidiEvent change{.midiData = {0xC0, 3}};
    VstEvents events{.numEvents = 1, .events = {&change}};
    adapter.Call(effProcessEvents, 0, 0, &events);
    std::vector<float> samples(64);
    adapter.Play(std::vector(4, samples.data()), 64);
    EXPECT_EQ(static_cast<ZTarvickAudioEffectPlugin*>(adapter.plugin.shell)->GetPresetSlot(), 3);
}

TEST(VST2Adapter, SendsMIDIAfterTheBlock) {
    std::vector<float> samples(64);
    const std::vector<float*> channels(4, samples.data());
    for (const bool sends : {false, true}) {
        Adapter adapter(2400, 2, sends);
        EXPECT_EQ(adapter.Call(effCanDo, 0, 0, const_cast<char*>("sendVstEvents")), sends ? 1 : -1);
        auto& notes = adapter.plugin.effect->notes;
        notes.GenerateNoteEvent(1000, 2, 60, 0.5, false);
        notes.GenerateNoteEvent(5, 2, 60, 1, true);
        notes.GenerateMIDIEvent(5, {0xB0, 7, 100});
        EXPECT_TRUE(Host::received.empty());
        for (int block = 0; block < 2; ++block) adapter.Play(channels, 64);
        const Host::Events expected = {{5, 0x92, 60, 127}, {5, 0xB0, 7, 100}, {63, 0x82, 60, 63}};
        EXPECT_EQ(Host::received, sends ? expected : Host::Events());
    }
}

TEST(VST2Adapter, SendsAsMuchMIDIAsItHasRoomFor) {
    Adapter adapter(2400, 2, true);
    std::vector<float> samples(64);
    std::vector<float*> channels(4, samples.data());
    Host::received.reserve(ZMIDIQueue::Capacity);
    const size_t before = AllocationCount();
    for (int i = 0; i < 2 * ZMIDIQueue::Capacity; ++i)
        adapter.plugin.effect->notes.GenerateNoteEvent(0, 0, 1, 1, true);
    adapter.Play(std::move(channels), 64);
    EXPECT_EQ(AllocationCount(), before);
    EXPECT_EQ(std::ssize(Host::received), ZMIDIQueue::Capacity);
}

// Also in a block that is longer than announced, up-sampled, and cut into pieces for the effect.
TEST(VST2Adapter, TimesMIDIByTheHostsBlock) {
    Adapter adapter(2400, 2, true);
    adapter.Call(effSetBlockSize, 0, 64);
    static_cast<ZTarvickAudioEffectPlugin*>(adapter.plugin.shell)->SetUpsampling(2, true);
    ZTestAudioEffectPlugin& effect = *adapter.plugin.effect;
    effect.info.maximumBlockLength = 64;
    effect.SendToHost(ZPluginMessage::BlockLengthChanged);
    effect.whileProcessing = [&] { effect.notes.GenerateNoteEvent(10, 0, 60, 1, true); };
    std::vector<float> samples(128);
    adapter.Play(std::vector(4, samples.data()), 128);
    std::vector<int> times;
    for (const auto& event : Host::received) times.push_back(event[0]);
    EXPECT_EQ(times, (std::vector{5, 37, 69, 101}));
}

TEST(VST2Adapter, FollowsTheTransport) {
    constexpr int playing = kVstTransportPlaying;
    struct {
        VstTimeInfo host;
        ZHostTransport expected;
    } const blocks[] = {
        {{.ppqPos = 1, .cycleStartPos = 4, .cycleEndPos = 4}, {}},
        {{.ppqPos = 1, .cycleStartPos = 4, .cycleEndPos = 8, .flags = playing}, {true, true, false, 4, 8}},
        {{.samplePos = 64, .ppqPos = 10, .flags = playing},
         {.isPlaying = true, .hasJumped = true, .isContinuous = true}},
        {{.ppqPos = 10}, {.hasChanged = true}},
        {{.ppqPos = 13.5, .flags = playing}, {.hasJumped = true}},
        {{.ppqPos = 13.6, .flags = playing}, {.isPlaying = true, .hasChanged = true}},
    };
    const auto tie = [](const ZHostTransport& t) {
        return std::tie(t.isPlaying, t.hasChanged, t.hasJumped, t.cycleStart, t.cycleEnd, t.isContinuous);
    };
    Adapter adapter;
    EXPECT_EQ(adapter.plugin.shell->formatText, "VST");
    std::vector<float> samples(64);
    VstMidiEvent note{.midiData = {0x80, 60}};
    VstEvents events{.numEvents = 1, .events = {&note}};
    for (auto [time, expected] : blocks) {
        Host::time = &time;
        // Events ask for the time too, and must not hide the transport's change from the block.
        adapter.Call(effProcessEvents, 0, 0, &events);
        adapter.Play(std::vector(4, samples.data()), 64);
        EXPECT_EQ(tie(adapter.plugin.effect->time.transport), tie(expected)) << time.ppqPos;
    }
}

TEST(VST2Adapter, TakesOnlyStates) {
    Adapter adapter;
    adapter.effect->setParameter(adapter.effect, 0, 0.75f);
    const std::vector<char> chunk = adapter.GetChunk();
    adapter.effect->setParameter(adapter.effect, 0, 0.25f);

    const std::vector<char> truncated(chunk.begin(), chunk.end() - 20);
    for (const std::vector<char>& stranger : {std::vector<char>(), std::vector<char>(100, 'x'), truncated}) {
        EXPECT_EQ(adapter.SetChunk(stranger), 0);
        EXPECT_EQ(adapter.effect->getParameter(adapter.effect, 0), 0.25f);
    }
    EXPECT_EQ(adapter.SetChunk(chunk), 1);
    EXPECT_EQ(adapter.effect->getParameter(adapter.effect, 0), 0.75f);
}

TEST(VST2Adapter, AStateOutdatesWhatTheHostHasNotHeardYet) {
    Adapter adapter;
    const std::vector<char> chunk = adapter.GetChunk();
    adapter.plugin.shell->SendAutomation(0, 1);
    EXPECT_EQ(adapter.SetChunk(chunk), 1);
    adapter.Call(effEditIdle);
    EXPECT_EQ(Host::told, std::vector<Host::Message>());
}

// The host asks for the latency after it has resumed the plug-in, and is told only of later changes.
TEST(VST2Adapter, AnnouncesANewLatency) {
    Adapter adapter;
    adapter.plugin.effect->latency = 64;
    adapter.Call(effMainsChanged, 0, 1);
    EXPECT_EQ(adapter.effect->initialDelay, 64);
    adapter.Call(effEditIdle);
    EXPECT_EQ(Host::told, std::vector<Host::Message>());

    adapter.plugin.ChangeLatency(128);
    EXPECT_EQ(adapter.effect->initialDelay, 128);
    EXPECT_EQ(Host::told, std::vector<Host::Message>());
    adapter.Call(effEditIdle);
    EXPECT_EQ(Host::told, (std::vector<Host::Message>{{audioMasterIOChanged, 0, 0}}));
}

TEST(VST2Adapter, TellsOfAnEditAndIgnoresItsEcho) {
    Adapter adapter;
    ZAudioPlugin& shell = *adapter.plugin.shell;
    shell.SetParameter(0, 0.75);
    shell.SendAutomation(0, 0.75);
    shell.EndEdits();
    shell.SendStateChange();
    adapter.Call(effEditIdle);
    EXPECT_EQ(Host::told, (std::vector<Host::Message>{{audioMasterBeginEdit, 0, 0},
                                                      {audioMasterAutomate, 0, 0.75f},
                                                      {audioMasterEndEdit, 0, 0},
                                                      {audioMasterUpdateDisplay, 0, 0}}));
    EXPECT_EQ(adapter.effect->getParameter(adapter.effect, 0), 0.75f);

    Host::told.clear();
    shell.SetParameter(0, 0.25);
    shell.SendAllParametersToHost();
    adapter.Call(effEditIdle);
    EXPECT_EQ(Host::told, (std::vector<Host::Message>{{audioMasterAutomate, 0, 0.25f},
                                                      {audioMasterUpdateDisplay, 0, 0}}));
}

TEST(VST2Adapter, AHostThatWritesBackWhatItHasHeardChangesNothing) {
    Adapter adapter;
    auto& shell = static_cast<ZTarvickAudioEffectPlugin&>(*adapter.plugin.shell);
    const int gain = shell.FindParameterByID("Gain"), dryWet = shell.FindParameterByID("Dry/wet");
    for (const int index : {gain, dryWet}) {
        shell.SetParameter(index, 0.75);
        shell.SendAutomation(index, 0.75);
    }
    adapter.Call(effEditIdle);
    // A multiparameter moves "Gain", and the modulation wheel moves "Dry/wet".
    ZMultiParameter& multi = *shell.multiParameters[0];
    multi.SetTargetParameter(0, gain);
    multi.value.Set(0.25);
    multi.OnValueEdited();
    shell.ProcessMIDIController(0, 0, 0, 1, 0.5);

    const std::vector<char> chunk = adapter.GetChunk();
    for (const auto& [opcode, index, value] : std::vector(Host::told))
        if (opcode == audioMasterAutomate) adapter.effect->setParameter(adapter.effect, index, value);
    EXPECT_EQ(shell.GetParameter(gain), 0.25);
    EXPECT_EQ(shell.GetParameter(dryWet), 0.5);
    EXPECT_EQ(adapter.GetChunk(), chunk);
}

// Some hosts send the X11 code of a key in place of its character.
TEST(VST2Adapter, KnowsKeysThatWriteNothing) {
    Adapter adapter(2400, 2, false, EditorWithoutWindow::Create);
    constexpr int capsLock = 0xFFE5, deadAcute = 0xFE51, levelThreeShift = 0xFE03;
    for (const int key : {capsLock, deadAcute, levelThreeShift})
        EXPECT_FALSE(adapter.Call(effEditKeyDown, key)) << key;
    for (const char16_t character : {u'a', u'é', u'€'})
        EXPECT_TRUE(adapter.Call(effEditKeyDown, character)) << int(character);
}

TEST(VST2Adapter, NeedsAHost) {
    Host::version = 0;
    EXPECT_EQ(ZCreateVSTPlugin(ShellFixture::product, Host::Answer), nullptr);
    EXPECT_EQ(ZCreateVSTPlugin(ShellFixture::product, nullptr), nullptr);
}

}  // namespace
