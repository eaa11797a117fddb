#include <thread>

#include "plugin/shell/morph.h"
#include "tests/plugin/changing_effect.h"
#include "tests/plugin/shell_fixture.h"

namespace {

constexpr ZProduct ChangingProduct = {"ZChanging",
                                      0,
                                      "Fx|Tools",
                                      300,
                                      100,
                                      {},
                                      ZEffectInterface<ChangingEffect>,
                                      {.presetSlots = true, .multiParameters = true}};

struct ChangingParameters : testing::Test {
    int Find(const ZString& id) const { return shell.FindParameterByID(id); }
    // Answers the output for a block of ones.
    std::vector<float> Play() {
        std::vector<float> samples(256, 1);
        float* channels[ZPorts::PlacesPerBus] = {samples.data()};
        shell.ProcessAudio(channels, channels, 256, true);
        return samples;
    }
    ZMultiParameter& Drive(std::initializer_list<const char*> ids) {
        ZMultiParameter& multiParameter = *shell.multiParameters[0];
        for (const char* id : ids) multiParameter.InsertTarget(multiParameter.GetTargetCount(), Find(id));
        multiParameter.RemoveTarget(0);
        return multiParameter;
    }

    ZTarvickAudioEffectPlugin shell{ChangingProduct};
    ChangingEffect& effect = static_cast<ChangingEffect&>(shell.GetEffect());
    const int visible = shell.GetParameterCount();
};

TEST_F(ChangingParameters, FollowThoseThatTheHostSees) {
    EXPECT_EQ(visible, 20);
    EXPECT_EQ(shell.GetTotalParameterCount(), visible + 2 + 4);
    EXPECT_EQ(Find("Y"), visible + 1);

    effect.Change("YZW");
    EXPECT_EQ(shell.GetParameterCount(), visible);
    EXPECT_EQ(shell.GetParameterID(0), "MultiParameter 1");
    EXPECT_EQ(shell.GetTotalParameterCount(), visible + 3 + 4);
    Play();
    shell.SetParameter(Find("W"), 0.25);
    EXPECT_EQ(effect.records[2].value, 0.25);
    const std::vector<float> ramp = Play();
    EXPECT_EQ(ramp.front(), 1);
    EXPECT_LT(ramp.back(), 0.5);

    effect.SendToHost(ZPluginMessage::ParametersWillChange);
    EXPECT_EQ(shell.GetTotalParameterCount(), visible);
    EXPECT_EQ(shell.GetParameterValueName(visible), "");
}

TEST_F(ChangingParameters, AreFoundAgainByWhatDrivesThem) {
    ZMultiParameter& multiParameter = Drive({"X", "Y"});
    ZControlledParameter& controlled = shell.controllers.noteSlots[3].parameter;
    controlled.Set(shell, "Y");

    effect.Change("YZ");
    ASSERT_EQ(multiParameter.GetTargetCount(), 1);
    EXPECT_EQ(controlled.GetIndex(), visible);
    shell.SetParameter(0, 0.25);
    EXPECT_EQ(effect.records[0].value, 0.25);
    EXPECT_EQ(effect.records[1].value, 1);

    // The last target stays, and moves nothing.
    effect.Change("Z");
    shell.SetParameter(0, 0.5);
    EXPECT_EQ(multiParameter.GetTarget(0).GetID(), "");
    EXPECT_EQ(effect.records[0].value, 1);
}

TEST_F(ChangingParameters, AreMorphedByTheirNames) {
    shell.SwitchPreset(1);
    effect.Change("YZ");
    shell.SetParameter(Find("Y"), 0.5);
    shell.SwitchPreset(0);
    shell.SetParameter(Find("X"), 0.25);

    ZMorph(shell).Blend(0.5, 0);
    EXPECT_EQ(shell.GetParameter(Find("X")), 0.25);
    EXPECT_EQ(shell.GetParameter(Find("Y")), 0.75);
}

TEST_F(ChangingParameters, ChangeWhileTheHostPlaysAndAsks) {
    Drive({"Y"}).valueMode = ZMultiParameterValueMode::ByFirstParameter;
    std::atomic<int> blocks = 0, calls = 0;
    const std::jthread audio([&](const std::stop_token& stop) {
        for (; !stop.stop_requested(); ++blocks) Play();
    });
    const std::jthread host([&](const std::stop_token& stop) {
        for (; !stop.stop_requested(); ++calls) {
            for (const int index : {0, 1, visible, visible + 3, visible + 8}) {
                shell.SetParameter(index, calls % 2);
                shell.GetParameterValueName(index);
                shell.GetParameterID(index);
            }
            EXPECT_EQ(shell.GetParameterID(0), "MultiParameter 1");
        }
    });
    for (int round = 0; round < 50 || blocks < 50 || calls < 50; ++round)
        effect.Change(round % 2 ? "Y" : "VWXYZ");
}

}  // namespace
