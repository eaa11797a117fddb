#include "plugin/host_messages.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>

namespace {

// A host that writes down all that it hears: "(2 2=50 2)" is an edit of parameter 2 from its beginning to its
// end.
class Messages : public ZHostMessages {
public:
    explicit Messages(bool canReadAllAtOnce = false) : ZHostMessages(4), readsAllAtOnce(canReadAllAtOnce) {
        LearnParameters();
    }
    std::string TakeTold() {
        TellHost();
        return std::exchange(told, {});
    }
    void Move(int index, double value) {
        values[index] = value;
        SendAutomation(index, value);
    }
    using ZHostMessages::ForgetLatency;
    using ZHostMessages::IsHostHeard;
    using ZHostMessages::IsHostHeardOnBypass;
    using ZHostMessages::LearnParameter;

    std::function<void(int index)> onParameter = [](int) {};
    std::array<double, 4> values{};

private:
    double GetParameter(int index) const override { return values[index]; }
    void TellSettingsChange() override {
        if (!readsAllAtOnce) return ZHostMessages::TellSettingsChange();
        LearnParameters();
        told += "all ";
    }
    void TellBegin(int index) override { told += "(" + std::to_string(index) + " "; }
    void TellParameter(int index, double value) override {
        told += std::to_string(index) + "=" + std::to_string(int(value * 100)) + " ";
        // It may replace itself.
        const auto answer = onParameter;
        answer(index);
    }
    void TellEnd(int index) override { told += std::to_string(index) + ") "; }
    void TellBypass(bool bypassed) override { told += bypassed ? "bypass " : "play "; }
    void TellStateChange() override { told += "state "; }
    void TellLatency() override { told += "latency "; }
    void TellEditorSize(int width, int) override { told += "size " + std::to_string(width) + " "; }

    const bool readsAllAtOnce;
    std::string told;
};

TEST(HostMessages, TellWhatTheUserDoesInOrder) {
    const struct {
        const char* edit;
        std::function<void(Messages&)> run;
        std::string told;
        std::string toldAtOnce = told;  // to a host that can read all parameters at once
    } cases[] = {
        {"a drag", [](Messages& m) { m.Move(1, 0.25), m.Move(1, 0.5); }, "(1 1=50 "},
        {"a drag and its end", [](Messages& m) { m.Move(1, 0.5), m.EndEdits(); }, "(1 1=50 1) "},
        {"a drag that moves two", [](Messages& m) { m.Move(2, 1), m.Move(0, 1), m.EndEdits(); },
         "(0 0=100 (2 2=100 0) 2) "},
        {"neighbours that have not moved", [](Messages& m) { m.Move(1, 0), m.Move(2, 1), m.EndEdits(); },
         "(2 2=100 2) "},
        {"back where it was", [](Messages& m) { m.Move(1, 1), m.Move(1, 0), m.EndEdits(); }, ""},
        {"a note of a scale", [](Messages& m) { m.ShowSwitching(3), m.Move(3, 1), m.EndEdits(); },
         "(3 3=0 3=100 3) "},
        {"a letter typed during a drag", [](Messages& m) { m.StateChanged(), m.Move(1, 1); },
         "(1 1=100 state "},
        {"the bypass", [](Messages& m) { m.SendBypassAutomation(true); }, "bypass "},
        {"another slot",
         [](Messages& m) {
             m.values = {0, 1, 0, 1}, m.SettingsReplaced();
         },
         "1=100 3=100 state ", "all state "},
        {"another slot right after an edit",
         [](Messages& m) { m.Move(1, 0.5), m.values[1] = 1, m.SettingsReplaced(), m.EndEdits(); },
         "1=100 state ", "all state "},
        {"what the host has set itself",
         [](Messages& m) { m.values[1] = 1, m.LearnParameter(1), m.SettingsReplaced(); }, "state ",
         "all state "},
        {"a state that the host loads over an edit",
         [](Messages& m) { m.Move(1, 1), m.StateChanged(), m.PrepareProcessing(), m.ForgetAutomation(); },
         "latency "},
        {"all at once",
         [](Messages& m) {
             m.SettingsReplaced(), m.Move(1, 1), m.EndEdits(), m.ChangeEditorSize(300, 200),
                 m.PrepareProcessing();
         },
         "latency size 300 (1 1=100 1) state ", "latency size 300 all state "},
    };
    for (const auto& row : cases) {
        Messages first, second(true);
        row.run(first);
        row.run(second);
        EXPECT_EQ(first.TakeTold(), row.told) << row.edit;
        EXPECT_EQ(second.TakeTold(), row.toldAtOnce) << row.edit;
        EXPECT_EQ(first.TakeTold(), "") << row.edit;
    }
}

TEST(HostMessages, AnEditLastsUntilTheHandLetsGo) {
    Messages messages;
    messages.Move(1, 0.25);
    EXPECT_EQ(messages.TakeTold(), "(1 1=25 ");
    messages.Move(1, 0.5);
    EXPECT_EQ(messages.TakeTold(), "1=50 ");
    // A preset in the middle is no part of it.
    messages.values[2] = 1;
    messages.SettingsReplaced();
    EXPECT_EQ(messages.TakeTold(), "2=100 state ");
    messages.EndEdits();
    EXPECT_EQ(messages.TakeTold(), "1) ");
    messages.EndEdits();
    EXPECT_EQ(messages.TakeTold(), "");
}

TEST(HostMessages, UntilTheyAreToldTheHostsOwnValuesAreOlder) {
    Messages messages;
    messages.Move(2, 0.5);
    messages.SendAutomation(4, 0.5);
    messages.SendAutomation(-1, 0.5);
    messages.SendBypassAutomation(true);
    EXPECT_FALSE(messages.IsHostHeard(2));
    EXPECT_TRUE(messages.IsHostHeard(3));
    EXPECT_FALSE(messages.IsHostHeardOnBypass());

    EXPECT_EQ(messages.TakeTold(), "(2 2=50 bypass ");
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
        EXPECT_EQ(messages.TakeTold(), "(1 1=25 ");  // what has been told, not told again
        messages.SendAutomation(1, 0.5);
    };
    EXPECT_EQ(messages.TakeTold(), "1=50 ");
    EXPECT_TRUE(messages.IsHostHeard(1));
}

}  // namespace
