#include "plugin/host_messages.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>

namespace {

class Messages : public ZHostMessages {
public:
    Messages() : ZHostMessages(4) {}
    std::string TakeTold() {
        TellHost();
        return std::exchange(told, {});
    }
    using ZHostMessages::ForgetLatency;
    using ZHostMessages::IsHostHeard;
    using ZHostMessages::IsHostHeardOnBypass;

    std::function<void(int index)> onParameter = [](int) {};

private:
    void TellParameter(int index, double value) override {
        told += std::to_string(index) + "=" + std::to_string(int(value * 100)) + " ";
        // It may replace itself.
        const auto answer = onParameter;
        answer(index);
    }
    void TellBypass(bool bypassed) override { told += bypassed ? "bypass " : "play "; }
    void TellLatency() override { told += "latency "; }

    std::string told;
};

TEST(HostMessages, WaitForTheHostAndAreItsNewest) {
    Messages messages;
    messages.SendAutomation(2, 0.25);
    messages.SendAutomation(2, 0.5);
    messages.SendAutomation(4, 0.5);
    messages.SendAutomation(-1, 0.5);
    messages.SendBypassAutomation(true);
    messages.PrepareProcessing();
    EXPECT_FALSE(messages.IsHostHeard(2));
    EXPECT_TRUE(messages.IsHostHeard(3));
    EXPECT_FALSE(messages.IsHostHeardOnBypass());

    EXPECT_EQ(messages.TakeTold(), "latency 2=50 bypass ");
    EXPECT_EQ(messages.TakeTold(), "");
    EXPECT_TRUE(messages.IsHostHeard(2));
    EXPECT_TRUE(messages.IsHostHeardOnBypass());

    messages.PrepareProcessing();
    messages.ForgetLatency();
    EXPECT_EQ(messages.TakeTold(), "");
}

// Hosts set the parameter once more while they are told, and may move others.
TEST(HostMessages, IgnoreOnlyTheEcho) {
    Messages messages;
    messages.SendAutomation(1, 0.25);
    messages.onParameter = [&](int index) {
        EXPECT_FALSE(messages.IsHostHeard(index));
        EXPECT_TRUE(messages.IsHostHeard(index + 1));
        messages.onParameter = [](int) {};
        EXPECT_EQ(messages.TakeTold(), "1=25 ");  // what has been told, not told again
        messages.SendAutomation(1, 0.5);
    };
    EXPECT_EQ(messages.TakeTold(), "1=50 ");
    EXPECT_TRUE(messages.IsHostHeard(1));
}

}  // namespace
