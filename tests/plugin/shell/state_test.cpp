#include <future>
#include <thread>

#include "core/files/files.h"
#include "core/streams/file_stream.h"
#include "core/text/formatter.h"
#include "plugin/shell/configuration.h"
#include "tests/plugin/shell_fixture.h"
#include "tests/support/patience.h"
#include "tests/support/print.h"
#include "tests/support/thrown.h"

namespace {

class State : public testing::Test {
protected:
    // Every test finds an untouched home.
    ~State() override { ZDeleteDirectoryTree(ZGetSystemPath(ZSystemPath::UserData), true); }
};

TEST_F(State, OfANewInstance) {
    ShellFixture plugin;
    ZXMLItem item("settings");
    plugin.shell.Store(ZStoreContext::Saving(item));
    EXPECT_EQ(item.GetAttribute("Version"), "329216");
    EXPECT_EQ(item.GetAttribute("ChannelMode"), "Left + Right");
    EXPECT_EQ(item.GetAttribute("MaxLFOBlockSize"), "32");
    EXPECT_EQ(item.GetAttribute("hqupsampling"), "1");
    EXPECT_EQ(item.GetAttribute("parametermodeEnum"), "Normal");
    EXPECT_FALSE(item.HasAttribute("Bypass"));
    EXPECT_FALSE(item.HasSubItem("Preset0"));
    for (int slot = 1; slot < 8; ++slot) EXPECT_TRUE(item.HasSubItem("Preset" + ZString::FromInteger(slot)));
    EXPECT_TRUE(item.FindSubItem("ActivePreset")->GetAttributes().IsEmpty());

    const ZXMLItem& controllers = *item.FindSubItem("Controllers");
    EXPECT_EQ(controllers.FindSubItem("Controller0")->GetAttribute("ParameterName"), "Dry/wet");
    ZXMLItem& unused = *controllers.FindSubItem("Controller15");
    EXPECT_EQ(unused.GetAttributes().Count(), 2);
    EXPECT_EQ(unused.GetAttribute("FullRange"), "2");
}

TEST_F(State, SurvivesInAnotherInstance) {
    ShellFixture plugin;
    plugin.shell.GenerateRandomSettings(1);
    plugin.effect.note.textValue = u"Grüße & <Küsse>";
    plugin.shell.SetUpsampling(2, false);
    plugin.shell.SetChannelMode(ZChannelMode::Mono);
    plugin.shell.SetBypass(true);
    plugin.shell.SetSinc(true);
    plugin.shell.controllers.noteSlots[3].enabled = true;
    ZMultiParameter& multi = *plugin.shell.multiParameters[2];
    multi.name = "Size";
    multi.mode = ZMultiParameterMode::Trigger;
    multi.StartLearning(false);
    for (double value : {0.2, 0.9}) plugin.shell.SendAutomation(plugin.Find("Gain"), value);
    multi.StopLearning();
    plugin.shell.SwitchPreset(3);
    EXPECT_TRUE(plugin.shell.IsSinc());
    plugin.shell.GenerateRandomSettings(1);

    const auto state = plugin.GetState();
    ShellFixture other;
    other.Load(state);
    other.ExpectState(state);
    EXPECT_EQ(other.effect.PreparedRate(), 2 * 48000);
    EXPECT_EQ(other.effect.PreparedChannels(), 1);
    other.shell.SwitchPreset(0);
    EXPECT_EQ(other.shell.multiParameters[2]->GetTargetCount(), 1);
}

// Most settings that a state does not mention are reset.
TEST_F(State, WithoutAttributes) {
    ShellFixture plugin;
    plugin.shell.SetBypass(true);
    plugin.shell.SetUpsampling(4, false);
    plugin.shell.SetChannelMode(ZChannelMode::Right);
    plugin.shell.controllers.slots[5].enabled = true;
    plugin.Set("Gain", 1);
    plugin.Load(R"(<settings Version="328448"/>)");
    EXPECT_FALSE(plugin.shell.IsBypassed());
    EXPECT_TRUE(plugin.shell.IsUpsamplingHighQuality());
    EXPECT_FALSE(plugin.shell.controllers.slots[0].enabled);
    EXPECT_FALSE(plugin.shell.controllers.slots[5].enabled);
    EXPECT_TRUE(plugin.shell.activePresets.editing);
    EXPECT_EQ(plugin.Get("Gain"), 0.5);
    // These stay.
    EXPECT_EQ(plugin.shell.GetUpsampling(), 4);
    EXPECT_EQ(plugin.shell.channels.mode, ZChannelMode::Right);
    EXPECT_NE(plugin.GetState()[1].find("Version=\"328448\""), std::string::npos);
}

TEST_F(State, WithNumbersThatCannotBe) {
    ShellFixture plugin;
    plugin.Load(
        R"(<settings MaxLFOBlockSize="0" upsampling="0" PresetIndex="8" parametergain="1e999" ChannelMode="Surround"
             parametermode="7" parametermodeEnum="Loud" parameteramount="99999999999">
           <ActivePreset CurrentActivePreset="-5"/>
           <Controllers><Controller0 Enabled="1" ParameterName="nothing" FullRange="77"/></Controllers>
           <MultiParameters><MultiParameter0 SwitchTime="-1" Value="nan" FullRange="-9"/></MultiParameters>
           </settings>)");
    EXPECT_EQ(plugin.shell.GetUpsampling(), 1);
    EXPECT_EQ(plugin.shell.GetPresetSlot(), 0);
    EXPECT_EQ(plugin.Get("Gain"), 1);
    EXPECT_EQ(plugin.effect.mode.value, 1);
    EXPECT_EQ(plugin.effect.amount.value, 44);
    EXPECT_EQ(plugin.shell.channels.mode, ZChannelMode::LeftAndRight);
    EXPECT_EQ(plugin.GetState()[1].find("MaxLFOBlockSize"), std::string::npos);
    plugin.shell.LoadActivePreset();
    plugin.Set("Gain", 0);
    plugin.Process({Samples(2000), Samples(2000)}, 2000);
}

TEST_F(State, PresetSlotsAnswerProgramChanges) {
    ShellFixture plugin;
    plugin.Set("Gain", 0.25);
    const auto change = [&](int program, int slot) {
        const uint8_t message[] = {0xC0, uint8_t(program)};
        const size_t before = AllocationCount();
        plugin.shell.ProcessMIDIEvent(0, message);
        EXPECT_EQ(AllocationCount(), before);
        EXPECT_TRUE(Becomes([&] { return plugin.shell.GetPresetSlot() == slot; })) << slot;
        // A save waits until the switch is complete.
        plugin.GetState();
    };
    change(10, 2);
    EXPECT_EQ(plugin.Get("Gain"), 0.5);
    plugin.Set("Gain", 0.75);
    change(0, 0);
    EXPECT_EQ(plugin.Get("Gain"), 0.25);
    EXPECT_EQ(plugin.shell.GetPreviousPresetSlot(), 2);
    plugin.shell.SwitchPreset(2);
    EXPECT_EQ(plugin.Get("Gain"), 0.75);
}

// Keeps the thread that switches presets busy as long as it lives.
class LateSwitch {
public:
    LateSwitch() {
        task.Request();
        hasBegun.Acquire();
    }
    ~LateSwitch() { mayEnd.Release(); }

private:
    ZSemaphore hasBegun, mayEnd;
    ZDeferredTask task{[this] {
        hasBegun.Release();
        mayEnd.Acquire();
    }};
};

TEST_F(State, AProgramChangeOutlastsASaveAndTakesWhatIsPlayedAfterIt) {
    ShellFixture plugin;
    {
        const LateSwitch late;
        const uint8_t messages[][3] = {{0xC0, 2}, {0xB0, 1, 100}, {0xB0, 1, 0}, {0x90, 72, 100}};
        for (const uint8_t* message : messages) plugin.shell.ProcessMIDIEvent(40, message);
        // A value that the host sets meanwhile is meant for the new slot.
        plugin.shell.SetParameterIfChanged(plugin.Find("Gain"), 0.25);
        plugin.Process({Samples(64), Samples(64)});
        plugin.shell.ProcessNote(10, 0, 0, 60, 1, true);
        plugin.GetState();
        EXPECT_EQ(plugin.effect.notes.last, -1);
    }
    EXPECT_TRUE(Becomes([&] {
        plugin.Process({Samples(64), Samples(64)});
        return plugin.Get("Dry/wet") == 0;
    }));
    EXPECT_EQ(plugin.shell.GetPresetSlot(), 2);
    EXPECT_EQ(plugin.effect.notes.last, 60);
    EXPECT_EQ(plugin.Get("Gain"), 0.25);
    plugin.shell.SwitchPreset(0);
    EXPECT_EQ(plugin.Get("Dry/wet"), 1);
    EXPECT_EQ(plugin.Get("Gain"), 0.5);
}

// Has a curve with one point, which stores whether a block could be played meanwhile.
class WatchedWhileSaving : public ZTestAudioEffectPlugin {
    void SerializeSettings(ZStoreContext& context) override {
        ZList<ZSynchronizer*> points;
        points.Add(lock);
        context.Children("Point", points, [](const ZStoreContext& element, ZSynchronizer* guarded) {
            const auto tryBlock = [guarded] {
                const bool isFree = guarded->Acquire(0) == 0;
                if (isFree) guarded->Release();
                return isFree;
            };
            element.GetItem().SetIntAttribute("isFree", std::async(std::launch::async, tryBlock).get());
        });
    }
};

TEST_F(State, BlocksGoOnWhileCurvesAreWritten) {
    ZProduct product = ShellFixture::product;
    product.createEffect = ZEffectInterface<WatchedWhileSaving>;
    product.features.presetSlots = false;
    ZTarvickAudioEffectPlugin shell(product);
    ZXMLItem item("settings");
    shell.Store(ZStoreContext::Saving(item));
    EXPECT_EQ(item.GetRequiredSubItem("Point")->GetAttribute("isFree"), "1");
}

// Not every host says that it exports.
TEST_F(State, AProgramChangeComesInTimeWhenBlocksRunAhead) {
    ShellFixture plugin;
    const uint8_t message[] = {0xC0, 2};
    plugin.shell.ProcessMIDIEvent(0, message);
    plugin.Process({Samples(4800), Samples(4800)});
    EXPECT_EQ(plugin.shell.GetPresetSlot(), 2);
}

TEST_F(State, AutomationWaitsForNoPreparation) {
    ShellFixture plugin;
    const ZString ids[] = {"LFO Shape smoothness", "Envelope sustain", "MultiParameter 1"};
    std::future<void> automation;
    plugin.effect.whilePreparing = [&] {
        automation = std::async(std::launch::async, [&] {
            for (const ZString& id : ids)
                for (const double value : {0.25, 0.75}) plugin.Set(id, value);
        });
        EXPECT_EQ(automation.wait_for(Patience), std::future_status::ready);
    };
    plugin.shell.InitProcessing();
    automation.get();
    EXPECT_EQ(plugin.effect.shape.smoothness, 0.75);
    EXPECT_EQ(plugin.effect.envelope.sustain, 0.75);
    EXPECT_EQ(plugin.shell.multiParameters[0]->value.value, 0.75);
}

TEST_F(State, ATargetWithoutADrawingLosesItsOld) {
    const auto state = R"(<settings><MultiParameters><MultiParameter0><Parameter/></MultiParameter0>
                          </MultiParameters></settings>)";
    ShellFixture plugin;
    plugin.Load(state);
    const auto expected = plugin.GetState();
    plugin.Load(R"(<settings><MultiParameters><MultiParameter0><Parameter ShapeEnabled="1">
                   <Shape><Point x="0" y="1"/><Point x="1" y="0"/></Shape>
                   </Parameter></MultiParameter0></MultiParameters></settings>)");
    plugin.Load(state);
    plugin.ExpectState(expected);
}

TEST_F(State, NewInstancesBeginWithTheDefaults) {
    {
        ShellFixture plugin;
        plugin.shell.SwitchPreset(3);
        plugin.Set("Gain", 0.25);
        plugin.shell.SetBypass(true);
        plugin.shell.SetDefaultSettingsToCurrent();
    }
    EXPECT_FALSE(ShellFixture().shell.IsBypassed());
    EXPECT_EQ(ShellFixture().shell.GetPresetSlot(), 0);
    // The default to which a host resets a parameter does not depend on the user's defaults.
    EXPECT_EQ(ShellFixture().shell.GetParameterDefaultValue(0), 0.5);
    EXPECT_EQ(ShellFixture().Get("Gain"), 0.25);

    // A file that cannot be read counts as missing, but is never overwritten.
    const ZString file = ZCombinePath(ZGetDataFolder("Tarvick ZTest"), "GlobalConfiguration.xml");
    ZReplaceFile(file, "<Conf", 5);
    ShellFixture plugin;
    EXPECT_EQ(plugin.Get("Gain"), 0.5);
    EXPECT_THROW(plugin.shell.SetDefaultSettingsToCurrent(), ZException);
    EXPECT_EQ(ZStdFileStream(file, ZFileMode::Read).GetSize(), 5);
}

TEST_F(State, SettingsThatCannotBeReadAreNotReplaced) {
    const ZPluginConfiguration configuration;
    configuration.SetConfirmationEnabled(true);
    const ZString file = ZCombinePath(ZGetSystemPath(ZSystemPath::UserData), "ZPluginConfiguration.xml");
    for (const std::string damaged : {"text", "<Configuration Surround=\"1\">", "<Configuration Surr"}) {
        ZReplaceFile(file, damaged.data(), std::ssize(damaged));
        EXPECT_EQ(ThrownMessage([&] { configuration.SetConfirmationEnabled(false); }),
                  ZFormat("The settings file \"{0}\" cannot be read, so it is left as it is.", file));
        EXPECT_EQ(ZStdFileStream(file, ZFileMode::Read).ReadAllAsText(true).ToStdString(), damaged);
    }
    ZReplaceFile(file, "", 0);
    configuration.SetConfirmationEnabled(false);
    EXPECT_FALSE(configuration.IsConfirmationEnabled());
}

TEST_F(State, ActivePresetsComeFromTheUsersFile) {
    ZXMLItem list("presets");
    for (const char* gain : {"12", "-12"}) {
        ZXMLItem settings("settings");
        settings.SetAttribute("parametergain", gain);
        ZXMLItem& preset = *list.AddSubItem("preset");
        preset.SetTextFromItem(settings, false);
        list.AddSubItem("group");
    }
    list.SaveToFile(ZCombinePath(ZGetSystemPath(ZSystemPath::UserData), "ZTestpresets.active"),
                    ZXMLFormat::Compact);

    ShellFixture plugin;
    EXPECT_EQ(plugin.Get("Gain"), 0.75);
    EXPECT_FALSE(plugin.shell.activePresets.editing);
    plugin.shell.activePresets.current = 1;
    plugin.shell.LoadActivePreset();
    EXPECT_EQ(plugin.Get("Gain"), 0.25);
    EXPECT_EQ(plugin.shell.activePresets.current, 1);
    // The wheel plays the first multiparameter then.
    const uint8_t wheel[] = {0xB0, 1, 127};
    plugin.shell.ProcessMIDIEvent(0, wheel);
    EXPECT_EQ(plugin.Get("MultiParameter 1"), 1);
}

TEST_F(State, ConfigurationsKeepWhatOthersHaveSet) {
    const ZModuleUse use(ShellFixture::product);
    const ZGlobalConfiguration product("Z Test");
    EXPECT_EQ(product.GetDefaultSize(), (ZVector2DT<int>{0, 0}));
    product.SetDefaultSize({500, 480});
    EXPECT_EQ(ZGlobalConfiguration("ZTest").GetDefaultSize(), (ZVector2DT<int>{500, 480}));

    ZDeleteDirectoryTree(ZGetSystemPath(ZSystemPath::UserData), false);
    const ZPluginConfiguration user;
    EXPECT_FALSE(user.IsSurroundEnabled());
    EXPECT_TRUE(user.IsConfirmationEnabled());
    user.SetConfirmationEnabled(false);
    ZPluginConfiguration().SetSurroundEnabled(true);
    EXPECT_FALSE(user.IsConfirmationEnabled());
    ShellFixture plugin(8);
    EXPECT_EQ(plugin.shell.channels.inputNames.Count(), 16);
    plugin.shell.SetChannelMode(ZChannelMode::Surround);
    EXPECT_EQ(plugin.effect.PreparedChannels(), 8);
    const Samples sine = MakeSine(440, 512);
    EXPECT_EQ(plugin.Process(Audio(8, sine))[7], sine);
}

// A musician plays on while the host saves, loads and changes everything.
TEST_F(State, ChangesWhileItPlays) {
    ShellFixture plugin;
    const auto state = plugin.GetState();
    std::atomic<bool> done = false;
    std::thread audio([&] {
        while (!done) {
            const uint8_t wheel[] = {0xB0, 1, 100};
            plugin.shell.ProcessMIDIEvent(0, wheel);
            plugin.Process({Samples(512), Samples(512)}, 128);
            plugin.TakePieces();
        }
    });
    for (int round = 0; round < 10; ++round) {
        plugin.shell.GenerateRandomSettings(0.5);
        plugin.shell.SetUpsampling(round % 2 + 1, false);
        plugin.shell.SetChannelMode(static_cast<ZChannelMode>(round % 7));
        plugin.Set("MultiParameter 1", 0.1 * round);
        plugin.Set("LFO Shape", 0.1 * round);
        plugin.shell.SwitchPreset(round % 8);
        plugin.GetState();
        plugin.Load(state);
    }
    done = true;
    audio.join();
    plugin.Load(state);
    plugin.ExpectState(state);
}

}  // namespace
