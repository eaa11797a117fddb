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

}  // namespace
