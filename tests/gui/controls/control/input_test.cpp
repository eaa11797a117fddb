#include "tests/gui/controls/control/probe.h"

namespace {

using Event = ZSystemEvent;

class InputTest : public ControlTest {
protected:
    void SetUp() override {
        ControlTest::SetUp();
        window = std::make_unique<ZWindow>(nullptr, "input", "Input");
        group = &window->Add<Probe>("group", ZRect{0, 0, 199, 49});
        group->tabStop = false;
        first = &group->Add<Probe>("first", ZRect{0, 0, 39, 39});
        second = &group->Add<Probe>("second", ZRect{50, 0, 89, 39});
        third = &window->Add<Probe>("third", ZRect{0, 60, 39, 99});
        window->ShowWindow();
    }

    std::unique_ptr<ZWindow> window;
    Probe* group;
    Probe* first;
    Probe* second;
    Probe* third;
};

TEST_F(InputTest, APressTakesFocusAndMouseUntilItsRelease) {
    Counter clicks(second->mouseEvents[ZControl::LeftClick]);
    hand.Press(*second);
    EXPECT_TRUE(second->HasFocus());
    EXPECT_EQ(first->Count(Event::FocusLost), 1);
    EXPECT_TRUE(second->GetDrawState() & ZDrawState::Pressed);

    hand.Move(*third);
    EXPECT_EQ(second->Count(Event::MouseMove), 1);
    EXPECT_TRUE(third->events.empty());

    hand.Release(*third);
    EXPECT_EQ(clicks.count, 0);
    EXPECT_EQ(second->GetDrawState(), ZDrawState::Enabled | ZDrawState::Focused);
    EXPECT_EQ(third->GetDrawState(), ZDrawState::Enabled | ZDrawState::Hot);

    hand.Click(*second);
    EXPECT_EQ(clicks.count, 1);
    EXPECT_TRUE(second->GetDrawState() & ZDrawState::Hot);
}

TEST_F(InputTest, TheCaptureEndsWithTheLastButton) {
    hand.Press(*first);
    hand.Press(*first, Hand::Right);
    hand.Release(*first, Hand::Right);
    EXPECT_TRUE(first->HasCapture());
    hand.Release(*first);
    EXPECT_FALSE(first->HasCapture());
}

TEST_F(InputTest, ALostCaptureEndsThePressWithoutAClick) {
    Counter clicks(first->mouseEvents[ZControl::LeftClick]);
    hand.Press(*first);
    hand.Move(*third);
    window->OnCaptureLost();
    EXPECT_EQ(first->Count(Event::MouseLeave), 1);
    EXPECT_FALSE(first->pressed);
    hand.Release(*first);
    EXPECT_EQ(first->Count(Event::LeftUp), 0);
    EXPECT_EQ(clicks.count, 0);
}

TEST_F(InputTest, UnusedEventsGoUpButPressesDoNot) {
    hand.Wheel(*first, 1);
    hand.Click(*first);
    EXPECT_EQ(group->Count(Event::MouseWheel), 1);
    EXPECT_EQ(group->Count(Event::LeftDown), 0);

    first->SetEnabled(false);
    hand.Click(*first);
    EXPECT_EQ(first->Count(Event::LeftDown), 1);
    EXPECT_EQ(group->Count(Event::LeftDown), 1);
}

TEST_F(InputTest, ADoubleClickLeavesNobodyPressed) {
    Counter doubleClicks(first->mouseEvents[ZControl::LeftDoubleClick]);
    hand.DoubleClick(*first);
    EXPECT_EQ(doubleClicks.count, 1);
    EXPECT_FALSE(first->pressed | group->pressed | window->pressed);
}

TEST_F(InputTest, TabGoesRoundAndPassesWhatCannotTakeTheFocus) {
    const auto focusAfter = [&](uint32_t key, uint8_t modifiers = 0) {
        hand.Key(*window, key, modifiers);
        return window->focusedControl;
    };
    EXPECT_EQ(window->focusedControl, first);
    EXPECT_EQ(focusAfter(ZKey::Tab, ZModifier::Shift), third);
    EXPECT_EQ(focusAfter(ZKey::Tab), first);
    EXPECT_EQ(focusAfter(ZKey::Right), second);

    group->childrenFollowEnabled = false;
    second->independent = true;
    EXPECT_EQ(focusAfter(ZKey::Down), third);
    EXPECT_EQ(focusAfter(ZKey::Down), second);
    group->SetVisible(false);
    EXPECT_EQ(window->focusedControl, third);
}

TEST_F(InputTest, KeysPassAFocusedControlThatIsDisabledOrHidden) {
    group->childrenFollowEnabled = false;
    hand.Key(*window, ZKey::End);
    group->childrenFollowEnabled = true;
    {
        const ZShownFlagGuard keepsTheFocus(*window);
        first->SetVisible(false);
    }
    hand.Key(*window, ZKey::Tab);
    EXPECT_EQ(first->Count(Event::KeyDown), 0);
    EXPECT_TRUE(second->HasFocus());
}

TEST_F(InputTest, ShortcutsComeBeforeOrAfterTheFocusedControl) {
    struct Listener : ZEventTarget {
        void OnKey(ZOnKeyboardShortcutParams& params) { keys += static_cast<char>(params.key); }
        std::string keys;
    } listener;
    window->shortcutEvent.AddHandler({.key = 'A', .beforeChildren = true}, &listener, &Listener::OnKey);
    window->shortcutEvent.AddHandler({.key = 'B'}, &listener, &Listener::OnKey);
    group->shortcutEvent.AddHandler({.key = 'C', .modifiers = ZModifier::Control}, &listener,
                                    &Listener::OnKey);
    first->onEvent = [](const Event& event) { return event.keyCode == 'A' || event.keyCode == 'B'; };

    for (const char key : {'A', 'B', 'C'}) hand.Key(*window, key);
    hand.Key(*window, 'C', ZModifier::Control);
    EXPECT_EQ(listener.keys, "AC");
}

TEST_F(InputTest, F1AsksForTheHelpOfWhatIsUnderTheMouse) {
    ZControlList asked;
    context->showHelp = [&](int, ZControl& control) { asked.Add(&control); };
    hand.Move(*second);
    hand.Key(*window, ZKey::F1);
    EXPECT_EQ(asked, ZControlList{second});
}

TEST_F(InputTest, EscapeClosesAfterTheQuestion) {
    Counter closings(window->closeEvent);
    window->confirmClose = true;
    for (const bool answer : {false, true}) {
        context->askQuestion = [=](const ZString&, ZControl&) { return answer; };
        EXPECT_TRUE(hand.Key(*window, ZKey::Escape));
        EXPECT_EQ(closings.count, answer);
    }
}

TEST_F(InputTest, AHandlerMayDestroyItsControlOrTheWindow) {
    const auto destroyAtPress = [](std::function<void()> destroy) {
        return [=](const Event& event) {
            if (event.type == Event::LeftDown) destroy();
            return event.type == Event::LeftDown;
        };
    };
    first->onEvent = destroyAtPress([&] { delete group; });
    hand.Click(*first);
    EXPECT_EQ(window->focusedControl, nullptr);
    hand.Click(*third);
    EXPECT_EQ(third->Count(Event::LeftUp), 1);

    third->onEvent = destroyAtPress([&] { window.reset(); });
    hand.Click(*third);
    EXPECT_FALSE(window);
}

TEST_F(InputTest, DroppedFilesGoToTheNearestControlThatTakesThem) {
    struct Target : Probe {
        using Probe::Probe;
        bool OnDropFiles(const ZStringList& paths) override { return (count += paths.Count()); }
        int count = 0;
    };
    auto& target = window->Add<Target>("target", ZRect{50, 60, 99, 99});
    auto& inner = target.Add<Probe>("inner", ZRect{0, 0, 19, 19});
    target.acceptsDroppedFiles = true;
    window->UpdateLayout();
    ZStringList paths;
    paths.Add("/a");
    hand.Move(*first);
    EXPECT_FALSE(window->DispatchDroppedFiles(paths));
    hand.Move(inner);
    EXPECT_TRUE(window->DispatchDroppedFiles(paths));
    EXPECT_EQ(target.count, 1);
}

}  // namespace
