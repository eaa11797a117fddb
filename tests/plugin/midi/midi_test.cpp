#include "tests/plugin/shell_fixture.h"
#include "tests/support/patience.h"

namespace {

struct Recorder : ZMIDIProcessorBase {
    void ProcessNote(int delta, double, int channel, int note, double velocity, bool on) override {
        Write("{0}:{1} note {2} {3} {4}", delta, channel, note, velocity, int(on));
    }
    void ProcessAftertouch(int delta, double, int channel, int note, double value) override {
        Write("{0}:{1} touch {2} {3}", delta, channel, note, value);
    }
    void ProcessProgramChange(int delta, double, int channel, int program) override {
        Write("{0}:{1} program {2}", delta, channel, program);
    }
    void ProcessPan(int delta, double, int channel, double value) override {
        Write("{0}:{1} pan {2}", delta, channel, value);
    }
    void ProcessPitchBend(int delta, double, int channel, double value) override {
        Write("{0}:{1} bend {2}", delta, channel, value);
    }
    template <typename... Arguments>
    void Write(const char* pattern, Arguments... arguments) {
        log.Add(ZFormat(pattern, arguments...));
    }
    ZString Take() {
        const ZString text = log.Join(", ");
        log.Clear();
        return text;
    }
    ZStringList log;
};

class MIDI : public testing::Test {
protected:
    MIDI() { plugin.shell.AddListener(recorder); }
    bool Send(int status, int data1 = 0, int data2 = 0, int delta = 0) {
        const uint8_t bytes[] = {uint8_t(status), uint8_t(data1), uint8_t(data2)};
        return plugin.shell.ProcessMIDIEvent(delta, bytes);
    }
    ShellFixture plugin;
    Recorder recorder;
};

TEST_F(MIDI, UnderstandsMessages) {
    struct {
        int status, data1, data2;
        const char* heard;
        bool answer;
    } const cases[] = {
        {0x91, 60, 127, "9:1 note 60 0.9921 1", true}, {0x91, 60, 0, "9:1 note 60 0.0000 0", true},
        {0x80, 61, 1, "9:0 note 61 0.0000 0", true},   {0xA0, 62, 127, "9:0 touch 62 1.0000", true},
        {0xD0, 127, 77, "9:0 touch -1 1.0000", true},  {0xC0, 5, 77, "9:0 program 5", false},
        {0xE0, 0, 0x40, "9:0 bend 0.0000", true},      {0xE0, 0x7F, 0x7F, "9:0 bend 0.9922", true},
        {0xB0, 10, 0, "9:0 pan -1.0000", true},        {0xF8, 0, 0, "", false},
    };
    for (const auto& row : cases) {
        EXPECT_EQ(Send(row.status, row.data1, row.data2, 10), row.answer) << row.heard;
        EXPECT_EQ(recorder.Take(), row.heard);
    }
}

TEST_F(MIDI, HoldsNotesWithThePedal) {
    Send(0x90, 60, 100);
    Send(0xB0, 64, 127);
    Send(0x80, 60);
    // The pedal of another channel.
    Send(0xB1, 64, 0);
    EXPECT_EQ(plugin.effect.notes.sounding, 1);
    Send(0xB0, 64, 0);
    EXPECT_EQ(plugin.effect.notes.sounding, 0);
    Send(0x80, 60);
    EXPECT_EQ(plugin.effect.notes.sounding, -1);
}

// The settings of another slot do not know the older of two notes, and would take its end for that of the
// newer one. So it ends before the newer one begins, not with the pedal.
TEST_F(MIDI, EndsOldNotesWhenTheirKeysAreStruckInAnotherSlot) {
    const char* const begins = "0:0 note 60 0.9921 1";
    const char* const ends = "0:0 note 60 0.0000 0";
    for (const int program : {0, 1}) {
        Send(0x90, 60, 127);
        Send(0xB0, 64, 127);
        Send(0x80, 60);
        Send(0xC0, program);
        recorder.Take();
        Send(0x90, 60, 127);
        Send(0xB0, 64, 0);
        ASSERT_TRUE(Becomes([&] {
            plugin.Process({Samples(64), Samples(64)});
            return recorder.log.Count() == 2;
        }));
        const bool isOther = program == 1;
        EXPECT_EQ(recorder.log[0], isOther ? ends : begins);
        EXPECT_EQ(recorder.log[1], isOther ? begins : ends);
        Send(0x80, 60);
        recorder.Take();
    }
}

TEST_F(MIDI, EndsEveryNoteThatSounds) {
    Send(0x80, 60);  // never started
    Send(0x90, 60, 100);
    Send(0x90, 60, 100);
    plugin.effect.notes.sounding = 2;
    Send(0xB0, 123);
    EXPECT_EQ(plugin.effect.notes.sounding, 0);
}

TEST_F(MIDI, ControllersDriveParameters) {
    Send(0xB3, 1, 64);
    EXPECT_NEAR(plugin.Get("Dry/wet"), 64 / 127.0, 1e-9) << "the wheel has it from the beginning";

    const auto movement = plugin.shell.controllers.TakeMovement();
    ASSERT_TRUE(movement);
    EXPECT_EQ(movement->channel, 4);
    EXPECT_EQ(movement->controller, 1);
    EXPECT_FALSE(plugin.shell.controllers.TakeMovement());

    auto& slots = plugin.shell.controllers.slots;
    slots[1].parameter.Set(plugin.shell, "Gain");
    slots[1].enabled = true;
    slots[1].channel = 2;
    slots[1].controller = ZMIDIControllerSlot::PitchBend;
    slots[1].rangeMode = ZRangeMode::Interval;
    slots[1].value = 0.2;
    slots[1].maxValue = 0.6;
    Send(0xE0, 0, 0);
    EXPECT_EQ(plugin.Get("Gain"), 0.5) << "another channel";
    Send(0xE1, 0, 0);
    EXPECT_NEAR(plugin.Get("Gain"), 0.2, 1e-9);
    Send(0xE1, 0, 0x40);
    EXPECT_NEAR(plugin.Get("Gain"), 0.4, 1e-4);

    // A song that is opened again finds the parameter anew.
    slots[1].parameter.Set(plugin.shell, "Dry/wet");
    ShellFixture reopened;
    reopened.Load(plugin.GetState());
    const uint8_t bend[] = {0xE1, 0, 0};
    reopened.shell.ProcessMIDIEvent(0, bend);
    EXPECT_NEAR(reopened.Get("Dry/wet"), 0.2, 1e-9);

    auto& keys = plugin.shell.controllers.noteSlots[0];
    keys.parameter.Set(plugin.shell, "Gain");
    keys.enabled = true;
    Send(0xE0, 0, 0x40);
    Send(0x90, 60, 100);
    EXPECT_NEAR(plugin.Get("Gain"), (std::log10(523.2511) - std::log10(20)) / 3, 1e-5);
}

}  // namespace
