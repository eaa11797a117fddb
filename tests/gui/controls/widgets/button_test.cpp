#include "gui/controls/widgets/button_bars.h"
#include "gui/controls/widgets/caption_button.h"
#include "gui/controls/widgets/static.h"
#include "tests/gui/controls/control/probe.h"
#include "tests/gui/controls/markup/markup.h"

namespace {

// A window with an empty row. Each test adds controls to the row, then shows the window.
template <typename Fixture>
class WithRow : public Fixture {
protected:
    void SetUp() override {
        Fixture::SetUp();
        window = std::make_unique<ZWindow>(nullptr, "", "Buttons");
        row = &window->AddLayout<ZLayoutTop>();
    }

    std::unique_ptr<ZWindow> window;
    ZLayout* row = nullptr;
};
using ButtonTest = WithRow<ControlTest>;
using RealButtonTest = WithRow<WindowTest>;

bool LooksPressed(const ZButton& button) {
    return button.GetDrawState() & ZDrawState::Pressed;
}

TEST_F(ButtonTest, ClicksOnlyWhenItsOwnPressIsReleased) {
    auto& button = row->Add<ZButton>("button", "Button");
    auto& other = row->Add<ZButton>("other", "Other");
    window->ShowWindow();
    const Counter clicks(button.clickEvent);

    const auto press = [&] { hand.Press(button); };
    const auto release = [&] { hand.Release(button); };
    const auto enterDown = [&] { hand.KeyDown(button, ZKey::Enter); };
    const auto enterUp = [&] { hand.KeyUp(button, ZKey::Enter); };
    const auto deactivate = [&] { window->DispatchEvent({.type = ZSystemEvent::Activation}); };
    const struct {
        const char* name;
        std::vector<std::function<void()>> steps;
        int clicks;
    } cases[] = {
        {"mouse", {press, release}, 1},
        {"Enter, held", {enterDown, enterDown, enterUp}, 1},
        {"right click in between", {press, [&] { hand.Click(button, Hand::Right); }, release}, 1},
        {"released elsewhere", {press, [&] { hand.Release(other); }}, 0},
        {"pressed elsewhere", {[&] { hand.Press(other); }, release}, 0},
        {"capture lost", {press, [&] { window->OnCaptureLost(); }, release}, 0},
        {"Enter of a menu", {enterUp}, 0},
        {"focus lost", {enterDown, [&] { other.SetFocus(); }, [&] { button.SetFocus(); }, enterUp}, 0},
        {"deactivated", {enterDown, deactivate, enterUp}, 0},
        {"disabled meanwhile", {press, [&] { button.SetEnabled(false); }, release}, 0},
    };
    for (const auto& [name, steps, expected] : cases) {
        button.SetFocus();
        const int before = clicks.count;
        for (const auto& step : steps) {
            EXPECT_EQ(clicks.count, before) << name;
            step();
        }
        EXPECT_EQ(clicks.count - before, expected) << name;
        EXPECT_FALSE(LooksPressed(button)) << name;
    }
}

TEST_F(ButtonTest, ASwitchWritesItsVariableAndNotifiesBeforeTheClick) {
    ZRelaxed<double> parameter = 0;
    auto& button = row->Add<ZButton>("switch", "Off");
    LoadMarkup(button, "<button switchable='1'/>");
    button.SetSwitchedSource(&parameter);
    button.SetSwitchedContent("On");
    std::string heard;
    button.clickEvent.AddHandler(&button, [&heard] { heard += "click "; });
    button.notifyEvent.AddHandler(&button, [&heard] { heard += "notify "; });
    window->ShowWindow();

    hand.Click(button);
    EXPECT_EQ(parameter, 1);
    EXPECT_TRUE(LooksPressed(button));
    EXPECT_EQ(button.GetShownContent().GetText(), "On");

    button.SetSwitchedSource(false);
    DeliverPosted();
    EXPECT_EQ(parameter, 0);
    EXPECT_EQ(button.GetShownContent().GetText(), "Off");
    EXPECT_EQ(heard, "notify click ");
}

TEST_F(ButtonTest, AGroupSharesOneValue) {
    int choice = 0;
    std::vector<ZButton*> buttons;
    for (int value = 0; value < 3; ++value) {
        buttons.push_back(&row->Add<ZButton>("", "Choice"));
        buttons.back()->SetGroupValue(&choice, value, buttons.front());
    }
    window->ShowWindow();
    Photograph(*window);

    buttons[2]->SetSwitched(true);
    EXPECT_FALSE(buttons[0]->pendingRect.IsEmpty());
    EXPECT_TRUE(buttons[1]->pendingRect.IsEmpty());
    delete buttons[2];
    hand.Click(*buttons[1]);
    hand.Click(*buttons[1]);
    EXPECT_EQ(choice, 1);

    buttons[1]->unswitchable = true;
    for (ZButton* button : {buttons[0], buttons[1]}) {
        ZXMLItem state;
        EXPECT_TRUE(button->SaveState(state));
        button->LoadState(state);
        EXPECT_EQ(choice, 1);
    }
    hand.Click(*buttons[1]);
    EXPECT_EQ(choice, -1);
}

TEST_F(ButtonTest, OnlySwitchesHaveAState) {
    auto& button = row->Add<ZButton>("button");
    const auto on = ParseMarkup("<state switched='1' Lock='1'/>");
    button.LoadState(*on);
    EXPECT_FALSE(button.IsSwitched());
    button.switchable = true;
    button.LoadState(*on);
    button.LoadState(ZXMLItem());
    EXPECT_TRUE(button.IsSwitched());

    bool isLocked = false;
    ZCaptionButton lock("Lock", ZStdIcon::Enable, &isLocked), copy("Copy", ZStdIcon::ClipboardCopy);
    lock.LoadState(*on);
    lock.LoadState(ZXMLItem());
    EXPECT_TRUE(isLocked);
    ZXMLItem saved;
    EXPECT_TRUE(lock.SaveState(saved));
    EXPECT_FALSE(copy.SaveState(saved));
    ASSERT_EQ(saved.GetAttributes().Count(), 1);
    EXPECT_EQ(saved.GetAttribute("Lock"), "1");
}

TEST_F(ButtonTest, StandardButtonsEndTheirDialog) {
    using enum ZButton::Standard;
    for (const auto& [kind, result] :
         {std::pair{Ok, 1}, {Cancel, 2}, {Close, 2}, {Yes, 3}, {No, 4}, {Process, 9}}) {
        ZWindow dialog(nullptr, "", "");
        auto& button = dialog.AddLayout<ZLayoutTop>().Add<ZButton>("", kind);
        WhenDialogOpens([&](ZControl&) {
            hand.Click(button);
            if (dialog.modalResult == 0) dialog.EndModal(9);
        });
        EXPECT_EQ(dialog.ShowModal(), result);
    }
}

TEST_F(ButtonTest, AnEnterThatNobodyWantsPressesTheFirstUsableDefaultButton) {
    const std::pair<std::function<void(ZControl&)>, int> cases[] = {
        {[](ZControl& dialog) { ZOkCancelButtonBar{dialog}; }, 1},
        {[](ZControl& dialog) { ZCloseButtonBar{dialog}; }, 2},
        {[](ZControl& dialog) { dialog.AddButtonBar(); }, 1},
        {[](ZControl& dialog) { dialog.AddButtonBar(true); }, 9},
        {[](ZControl& dialog) { ZOkCancelButtonBar(dialog).ok->SetEnabled(false); }, 9},
        {[](ZControl& dialog) {
             LoadMarkup(dialog, "<a><top><button default='1' modalvalue='no'/></top></a>");
         },
         4},
    };
    for (const auto& [addButtons, result] : cases) {
        ZWindow dialog(nullptr, "", "");
        auto& field = dialog.Add<Probe>("field", ZRect{0, 0, 99, 19});
        addButtons(dialog);
        WhenDialogOpens([&](ZControl&) {
            field.SetFocus();
            hand.Key(dialog, ZKey::Enter);
            if (dialog.modalResult == 0) dialog.EndModal(9);
        });
        EXPECT_EQ(dialog.ShowModal(), result);
    }
}

TEST_F(ButtonTest, TheButtonBarTakesItsStripBeforeAStack) {
    auto& page = window->AddLayout<ZLayoutVertical>().Add<ZStatic>("page", "Page");
    window->AddButtonBar();
    window->ShowWindow();
    EXPECT_GT(GetControl(*window, "buttoncancel").y, page.GetRectInParent().bottom);
}

TEST_F(RealButtonTest, ARepeaterClicksUntilItsPressEnds) {
    auto& button = row->Add<ZRepeaterButton>("more", "More");
    button.firstDelay = button.minimumInterval = 5;
    // Once this timer has ticked, the repeater's would have ticked too.
    struct Clock : ZControl {
        using ZControl::ZControl;
        void OnTimer() override { ++ticks; }
        int ticks = 0;
    } clock(window.get());
    window->ShowWindow();
    clock.SetTimer(10);
    const Counter clicks(button.clickEvent);

    const std::function<void()> endings[] = {[] { Inject("mouseup 1"); }, [&] { button.ReleaseMouse(); }};
    for (const auto& end : endings) {
        const int before = clicks.count;
        Inject(button, "mousedown 1");
        EXPECT_TRUE(Becomes([&] { return clicks.count > before + 3; }));
        end();
        DeliverPosted();
        const int atEnd = clicks.count;
        clock.ticks = 0;
        EXPECT_TRUE(Becomes([&] { return clock.ticks > 3; }));
        EXPECT_EQ(clicks.count, atEnd);
        EXPECT_FALSE(LooksPressed(button));
    }
    Inject("mouseup 1");
}

}  // namespace
