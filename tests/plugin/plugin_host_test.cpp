#include "plugin/plugin_host.h"

#include <gtest/gtest.h>

#include "tests/plugin/test_effect.h"
#include "tests/support/print.h"

namespace {

struct Talker : ZTestAudioEffectPlugin {
    ~Talker() override { ++ends; }
    void Initialize() override { latency = 7; }
    intptr_t Say(int message, int value = 0) {
        return SendToHost(static_cast<ZPluginMessage::ToHost>(message), value);
    }
    static inline int ends = 0;
};

template <int Refused>
intptr_t Refusing(ZAudioEffectPlugin* effect, int message, const ZPluginMessageArguments* arguments) {
    return message == Refused ? 0 : ZEffectInterface<Talker>(effect, message, arguments);
}

TEST(PluginHost, TellsWhyThereIsNoEffect) {
    using Result = ZPluginSystem::Result;
    std::unique_ptr<ZAudioEffectPluginHost> host;
    Talker::ends = 0;
    EXPECT_EQ(ZPluginSystem::CreatePlugin(nullptr, "", host), Result::NoFactory);
    EXPECT_EQ(ZPluginSystem::CreatePlugin(Refusing<ZPluginMessage::AttachHost>, "", host),
              Result::NotConnected);
    EXPECT_EQ(ZPluginSystem::CreatePlugin(Refusing<ZPluginMessage::GetInfo>, "", host),
              Result::NoDescription);
    EXPECT_EQ(host, nullptr);
    EXPECT_EQ(Talker::ends, 1);
}

TEST(PluginHost, CarriesTheEffectsMessages) {
    std::unique_ptr<ZAudioEffectPluginHost> host;
    ZPluginSystem::CreatePlugin(ZEffectInterface<Talker>, "Talker", host);
    EXPECT_EQ(host->GetName(), "Talker");
    EXPECT_EQ(host->Send(ZPluginMessage::GetLatency), 7);
    EXPECT_EQ(host->Send(ZPluginMessage::CreateEditor), -1);

    int edits = 0;
    host->notifications[ZPluginMessage::Edited] = [&] { ++edits; };
    auto& effect = static_cast<Talker&>(host->GetEffect());
    effect.Say(ZPluginMessage::Edited);
    for (const int index : {2, -5, 1000}) effect.Say(ZPluginMessage::RecordChanged, index);
    EXPECT_EQ(edits, 1);
    EXPECT_FALSE(host->TakeRefreshAll());
    EXPECT_TRUE(host->TakeParameterChange(-1));
    EXPECT_TRUE(host->TakeParameterChange(2));
    EXPECT_FALSE(host->TakeParameterChange(2));
    EXPECT_EQ(host->Dispatch(8, {}), -1);
}

TEST(PluginHost, HandsOverTheValuesOfMessages) {
    std::unique_ptr<ZAudioEffectPluginHost> host;
    ZPluginSystem::CreatePlugin(ZEffectInterface<Talker>, "", host);
    std::vector<intptr_t> heard;
    host->onRequest = [&](intptr_t value) { heard.push_back(value); };
    host->onRecordChanged = [&](int index) { heard.push_back(-index); };
    auto& effect = static_cast<Talker&>(host->GetEffect());
    EXPECT_EQ(effect.Say(ZPluginMessage::Request, 5), 0);
    EXPECT_EQ(effect.Say(ZPluginMessage::RecordChanged, 2), 0);
    EXPECT_EQ(heard, (std::vector<intptr_t>{5, -2}));
}

TEST(PluginHost, GetsTheAnswersOfExtensions) {
    struct Extended : ZTestAudioEffectPlugin {
        void ExtensionNotify() override { prepareResult = 9; }
        intptr_t ExtensionQuery(intptr_t question) override { return question + 1; }
        intptr_t ExtensionCommand(intptr_t command, intptr_t value) override { return command - value; }
    };
    using namespace ZPluginMessage;
    const auto getAnswers = [](ZEffectFactory factory) {
        std::unique_ptr<ZAudioEffectPluginHost> host;
        ZPluginSystem::CreatePlugin(factory, "", host);
        return std::vector{host->Send(ExtensionNotify), host->Send(ExtensionQuery, {{4}}),
                           host->Send(ExtensionCommand, {{10, 3}}), host->Send(Prepare, {{2, 48000}})};
    };
    EXPECT_EQ(getAnswers(ZEffectInterface<Talker>), (std::vector<intptr_t>{0, -1, -1, 0}));
    EXPECT_EQ(getAnswers(ZEffectInterface<Extended>), (std::vector<intptr_t>{0, 5, 7, 9}));
}

TEST(DisplayState, BeginsANewPeriod) {
    ZPluginDisplayState state;
    state.counters[0] = {.flag = true, .count = 2, .maximum = 3, .value = 0.5};
    state.counters[3] = {.flag = true, .count = 3, .maximum = 3};
    state.RollOver();
    EXPECT_FALSE(state.counters[0].flag);
    EXPECT_EQ(state.counters[0].previousValue, 0.5);
    EXPECT_TRUE(state.counters[3].flag);
    EXPECT_EQ(state.counters[3].count, 0);
}

}  // namespace
