#include "plugin/host_messages.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <thread>

namespace {

// A host that writes down all that it hears: "(2 2=50 2)" is an edit of parameter 2 from its beginning to its
// end.
class Messages : public ZHostMessages {
public:
    explicit Messages(bool canReadAllAtOnce = false) : ZHostMessages(4), readsAllAtOnce(canReadAllAtOnce) {
        LearnParameters();
    }
    std::string TakeTold(Clock::time_point now = Clock::now()) {
        TellHost(now);
        return std::exchange(told, {});
    }
    void Move(int index, double value) {
        values[index] = value;
        SendAutomation(index, value);
    }
    void Lead(int index, double value) {
        values[index] = value;
        ParameterLed(index);
    }
    using ZHostMessages::ForgetLatency;
    using ZHostMessages::IsHostHeardOnBypass;
    using ZHostMessages::TakeParameter;
    using ZHostMessages::TellHostEverything;

    std::function<void()> onBegin = [] {};
    std::function<void(int index)> onParameter = [](int) {};
    std::array<double, 4> values{};
    std::string told;

private:
    double GetParameter(int index) const override { return values[index]; }
    void SetParameter(int index, double value) override { values[index] = value; }
    void TellSettingsChange() override {
        if (!readsAllAtOnce) return ZHostMessages::TellSettingsChange();
        LearnParameters();
        told += "all ";
    }
    void TellBegin(int index) override {
        told += "(" + std::to_string(index) + " ";
        onBegin();
    }
    void TellParameter(int index, double value) override {
        told += std::to_string(index) + "=" + std::to_string(int(value * 100)) + " ";
        // Copied, because the function may replace itself.
        const auto answer = onParameter;
        answer(index);
    }
    void TellEnd(int index) override { told += std::to_string(index) + ") "; }
    void TellBypass(bool bypassed) override { told += bypassed ? "bypass " : "play "; }
    void TellStateChange() override { told += "state "; }
    void TellLatency() override { told += "latency "; }
    void TellEditorSize(int width, int) override { told += "size " + std::to_string(width) + " "; }

    const bool readsAllAtOnce;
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
        {"what the host has set itself", [](Messages& m) { m.TakeParameter(1, 1), m.SettingsReplaced(); },
         "state ", "all state "},
        {"what the host has set over what it knew",
         [](Messages& m) { m.Move(1, 0), m.TakeParameter(1, 0.5), m.SettingsReplaced(); }, "state ",
         "all state "},
        {"what the host has set in vain",
         [](Messages& m) { m.Move(1, 1), m.TakeParameter(1, 0.5), m.Move(1, 0), m.EndEdits(); },
         "(1 1=0 1) "},
        {"a slot whose values the state has rounded",
         [](Messages& m) { m.values[1] = 1e-12, m.SettingsReplaced(); }, "state ", "all state "},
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
    // A preset that is loaded meanwhile is no part of the edit.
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
    const auto set = [&](double value) {
        for (int index = -1; index <= 4; ++index) messages.TakeParameter(index, value);
        return messages.values;
    };
    EXPECT_EQ(set(0.25), (std::array{0.25, 0.25, 0.5, 0.25}));
    EXPECT_FALSE(messages.IsHostHeardOnBypass());

    EXPECT_EQ(messages.TakeTold(), "(2 2=50 bypass ");
    EXPECT_EQ(set(0.75), (std::array{0.75, 0.75, 0.75, 0.75}));
    EXPECT_TRUE(messages.IsHostHeardOnBypass());

    messages.PrepareProcessing();
    messages.ForgetLatency();
    EXPECT_EQ(messages.TakeTold(), "");
}

// While hosts are told of a value, they may set the same parameter again, and move others.
TEST(HostMessages, IgnoreOnlyTheEcho) {
    Messages messages;
    messages.Move(1, 0.25);
    messages.onParameter = [&](int index) {
        messages.TakeParameter(index, 1);
        messages.TakeParameter(index + 1, 1);
        EXPECT_EQ(messages.values, (std::array{0.0, 0.25, 1.0, 0.0}));
        messages.onParameter = [](int) {};
        EXPECT_EQ(messages.TakeTold(), "(1 1=25 ");  // what has been told is not told again
        messages.Move(1, 0.5);
    };
    EXPECT_EQ(messages.TakeTold(), "1=50 ");
    messages.TakeParameter(1, 1);
    EXPECT_EQ(messages.values[1], 1);
}

TEST(HostMessages, TellOfAHandThatGoesBackMeanwhile) {
    Messages messages;
    messages.onBegin = [&] { messages.Move(1, 0); };
    messages.Move(1, 0.5);
    EXPECT_EQ(messages.TakeTold(), "(1 1=50 1=0 ");
}

TEST(HostMessages, WhatWasLedIsToldOnceItRests) {
    Messages messages;
    const auto before = Messages::Clock::now(), later = before + std::chrono::hours(1);
    messages.ParameterLed(4);
    messages.Lead(1, 0.5);
    messages.Lead(2, 1);
    EXPECT_EQ(messages.TakeTold(before), "");
    messages.Lead(1, 0);
    messages.Move(3, 1);
    EXPECT_EQ(messages.TakeTold(later), "(3 3=100 ") << "The hand may be on what leads them.";
    messages.EndEdits();
    EXPECT_EQ(messages.TakeTold(later), "2=100 3) ");

    messages.Lead(1, 1);
    messages.TakeParameter(1, 0.5);
    EXPECT_EQ(messages.TakeTold(later), "");
    messages.Lead(1, 1);
    messages.TellHostEverything();
    EXPECT_EQ(messages.told, "1=100 ");
}

// The host's automation runs on another thread.
TEST(HostMessages, AHostHearsAgainWhatItHasSetInTheSameMoment) {
    Messages messages;
    messages.onParameter = [&](int index) {
        messages.onParameter = [](int) {};
        std::jthread([&, index] { messages.TakeParameter(index, 1); });
    };
    messages.Move(1, 0.5);
    messages.EndEdits();
    EXPECT_EQ(messages.TakeTold(), "(1 1=50 1) ");
    EXPECT_EQ(messages.TakeTold(Messages::Clock::now() + std::chrono::hours(1)), "1=50 ");
}

// Most hosts send what they have been told back to the processor, a block or two later.
TEST(HostMessages, ARepetitionTakesNothingBack) {
    Messages messages;
    const auto soon = Messages::Clock::now(), later = soon + std::chrono::hours(1);
    messages.Lead(1, 0.5);
    EXPECT_EQ(messages.TakeTold(later), "1=50 ");
    messages.Lead(1, 1);
    messages.TakeParameter(1, 0.5, soon);
    messages.TakeParameter(1, 0.5, soon);
    EXPECT_EQ(messages.values[1], 1);
    EXPECT_EQ(messages.TakeTold(later), "1=100 ");
    // Another value is the host's own automation, not a repetition.
    messages.TakeParameter(1, 0.25, soon);
    messages.Lead(1, 1);
    messages.TakeParameter(1, 0.25, soon);
    EXPECT_EQ(messages.values[1], 0.25);
    // Nor is the same value a repetition long afterwards.
    messages.Lead(1, 1);
    EXPECT_EQ(messages.TakeTold(later), "1=100 ");
    messages.Lead(1, 0.5);
    messages.TakeParameter(1, 1, later);
    EXPECT_EQ(messages.values[1], 1);
}

TEST(HostMessages, ARepetitionOfTheLastSlotIsNoneOfTheNext) {
    Messages messages;
    const auto soon = Messages::Clock::now();
    messages.Move(1, 0.5);
    EXPECT_EQ(messages.TakeTold(), "(1 1=50 ");
    messages.values[1] = 0.25;  // the effect has loaded it, and the host is told in a moment
    messages.TakeParameter(1, 0.5, soon);
    messages.SettingsReplaced();
    messages.TakeParameter(1, 0.5, soon);
    EXPECT_EQ(messages.values[1], 0.25);
    EXPECT_EQ(messages.TakeTold(), "1=25 state ");
}

}  // namespace
