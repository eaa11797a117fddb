#include "gui/controls/style.h"
#include "gui/inputs/text/edit.h"
#include "gui/inputs/values/rotator.h"
#include "gui/inputs/values/tracker.h"
#include "tests/gui/controls/values/stage.h"
#include "tests/gui/style/test_skin.h"
#include "values/value_number.h"

namespace {

// From 0 to 1000, so that a step is 1.
std::unique_ptr<ZValue> Thousand(double& variable) {
    auto value = std::make_unique<ZValueNumber<double>>(&variable, 0, 1000);
    value->format = "{0.0}";
    return value;
}

class DraggedValueTest : public ControlTest {
protected:
    void WhenAskedType(const char* expected, const char* text) {
        WhenDialogOpens([=, this](ZControl& dialog) {
            EXPECT_EQ(GetControl<ZEdit>(dialog).GetText(), expected);
            hand.Type(dialog, text);
            hand.Key(dialog, ZKey::Enter);
        });
    }

    double number = 500;
    double upper = 800;
};

TEST_F(DraggedValueTest, ATrackerFollowsTheMouseAndTheRightButtonResetsIt) {
    Stage stage;
    auto& tracker = stage.Place<ZTracker>({200, 20}, Thousand(number));
    const Counter edits(tracker.notifyEvent);
    hand.Press({tracker, 40, 5});
    EXPECT_DOUBLE_EQ(number, 1000 * stage.GetStyle().GetTrackerValueAt(tracker, 40));
    hand.Move({tracker, 900, 90});
    hand.Release({tracker, 900, 90});
    hand.Move({tracker, 40, 5});
    EXPECT_EQ(tracker.GetContent().GetText(), "1000");
    EXPECT_EQ(edits.count, 2);
    hand.Click(tracker, Hand::Right);
    EXPECT_EQ(number, 500);
}

TEST_F(DraggedValueTest, VerticalDragsStep) {
    const struct {
        bool isKnob;
        Hand::Button button;
        uint8_t modifiers;
        double expected;
    } cases[] = {
        {true, Hand::Left, 0, 540},
        {true, Hand::Left, ZModifier::Control, 510},
        {false, Hand::Left, ZModifier::Control, 510},
        {false, Hand::Right, ZModifier::Control, 510},
        {false, Hand::Middle, 0, 510},
    };
    for (const auto& test : cases) {
        Stage stage;
        number = 500;
        ZControl& control = test.isKnob
                                ? static_cast<ZControl&>(stage.Place<ZRotator>({60, 60}, Thousand(number)))
                                : stage.Place<ZTracker>({60, 60}, Thousand(number));
        hand.modifiers = test.modifiers;
        // Without a display the pointer does not return to its start. The distance must not count twice.
        hand.Press({control, 20, 30}, test.button);
        hand.Move({control, 25, 26});
        hand.Move({control, 25, 20});
        hand.Release({control, 25, 20}, test.button);
        hand.Move({control, 25, 2});
        EXPECT_EQ(number, test.expected) << &test - cases;
    }
}

TEST_F(DraggedValueTest, ALostCaptureEndsTheDrag) {
    Stage stage;
    auto& knob = stage.Place<ZRotator>({60, 60}, Thousand(number));
    auto& tracker = stage.Place<ZTracker>({200, 20}, Thousand(upper));
    for (ZControl* control : std::initializer_list<ZControl*>{&knob, &tracker}) {
        hand.Press({*control, 20, 15});
        const double before = number + upper;
        stage.OnCaptureLost();
        hand.Move({*control, 40, 5});
        EXPECT_EQ(number + upper, before);
    }
}

TEST_F(DraggedValueTest, WheelAndKeys) {
    Stage stage;
    auto& tracker = stage.Place<ZTracker>({200, 20}, Thousand(number));
    auto& knob = stage.Place<ZRotator>({60, 60}, Thousand(number));
    hand.Wheel(tracker, 2);
    EXPECT_EQ(number, 508);
    hand.Wheel(knob, -2);
    EXPECT_EQ(number, 506);

    knob.SetFocus();
    const std::pair<uint8_t, double> keys[] = {{ZKey::Up, 507},   {ZKey::Right, 508}, {ZKey::End, 1000},
                                               {ZKey::Down, 999}, {ZKey::Left, 998},  {ZKey::Home, 0}};
    for (const auto& [key, expected] : keys) {
        hand.Key(knob, key);
        EXPECT_EQ(number, expected);
    }
    hand.Key(knob, ZKey::Tab, ZModifier::Shift);
    EXPECT_TRUE(tracker.HasFocus());
}

TEST_F(DraggedValueTest, LimitsChangePlacesByAnEditButNeverByShowingThem) {
    Stage stage;
    auto& tracker = stage.Place<ZTracker>({200, 20}, Thousand(number), Thousand(upper));
    hand.modifiers = ZModifier::Alt;
    hand.Wheel(tracker, 1);
    hand.modifiers = 0;
    EXPECT_EQ(tracker.GetContent().GetText(), "500 .. 804");
    hand.Press({tracker, 0, 5}, Hand::Right);
    EXPECT_EQ(tracker.GetContent().GetText(), "0 .. 500");

    number = 900;
    tracker.Refresh();
    EXPECT_EQ(number, 900);
    EXPECT_EQ(upper, 500);
}

TEST_F(DraggedValueTest, ADragGoesOnWithTheLimitThatItHoldsPastTheOtherOne) {
    using Limits = std::pair<double, double>;
    Stage stage;
    auto& tracker = stage.Place<ZTracker>({200, 20}, Thousand(number), Thousand(upper));
    const double middle = 1000 * stage.GetStyle().GetTrackerValueAt(tracker, 100);
    const struct {
        Hand::Button button;
        uint8_t modifiers;
        ZControl::Point start, beyond, back;
        Limits limitsBeyond, limitsBack;
    } cases[] = {
        {Hand::Left, 0, {199, 5}, {200, 5}, {100, 5}, {800, 1000}, {middle, 800}},
        {Hand::Right, 0, {1, 5}, {0, 5}, {100, 5}, {0, 200}, {200, middle}},
        {Hand::Left, ZModifier::Control, {20, 5}, {20, -695}, {20, -295}, {800, 900}, {500, 800}},
        {Hand::Middle, ZModifier::Alt, {20, 5}, {20, 705}, {20, 405}, {100, 200}, {200, 400}},
    };
    for (const auto& test : cases) {
        number = 200;
        upper = 800;
        hand.modifiers = test.modifiers;
        hand.Press({tracker, test.start.x, test.start.y}, test.button);
        hand.Move({tracker, test.beyond.x, test.beyond.y});
        EXPECT_EQ(Limits(number, upper), test.limitsBeyond) << &test - cases;
        hand.Move({tracker, test.back.x, test.back.y});
        hand.Release({tracker, test.back.x, test.back.y}, test.button);
        EXPECT_EQ(Limits(number, upper), test.limitsBack) << &test - cases;
    }
}

TEST_F(DraggedValueTest, ShiftClickAsksForTheValueAndKeepsItInRange) {
    Stage stage;
    auto& tracker = stage.Place<ZTracker>({200, 20}, Thousand(number), Thousand(upper));
    auto& knob = stage.Place<ZRotator>({60, 60}, Thousand(number));
    hand.modifiers = ZModifier::Shift;
    WhenAskedType("500", "123");
    hand.Click({tracker, 10, 5});
    WhenAskedType("800", "99999");
    hand.Click({tracker, 10, 5}, Hand::Right);
    EXPECT_EQ(tracker.GetContent().GetText(), "123 .. 1000");

    const Counter edits(knob.notifyEvent);
    WhenDialogOpens([this](ZControl& dialog) { hand.Key(dialog, ZKey::Escape); });
    hand.Click(knob);
    EXPECT_EQ(edits.count, 0);
    WhenAskedType("123", "7");
    hand.Click(knob);
    EXPECT_EQ(number, 7);
    EXPECT_EQ(edits.count, 1);
    WhenAskedType("7", "abc");
    hand.Click(knob);
    EXPECT_EQ(number, 7);

    // The dialog shows a rounded value. Confirming it must not change the exact one.
    number = 7.4;
    WhenAskedType("7", "7");
    hand.Click(knob);
    EXPECT_EQ(number, 7.4);
    EXPECT_EQ(edits.count, 1);
}

TEST_F(DraggedValueTest, AClickInTheEditZoneAsksButADragIntoItDoesNot) {
    TestSkin skin;
    skin.Put("<tracker enablevaluebutton='1'>" + Flat("image", "000000") + Flat("selector", "FFFFFF") +
             Flat("valuebutton", "808080", "width='50'") + "</tracker>");
    skin.LoadInto(*context->defaultStyle);
    Stage stage;
    auto& tracker = stage.Place<ZTracker>({200, 20}, Thousand(number));
    const Spot zone{tracker, 180, 5};
    WhenAskedType("500", "123");
    hand.Click(zone);
    EXPECT_EQ(number, 123);
    hand.Drag({tracker, 10, 5}, zone);
    EXPECT_EQ(number, 1000);

    number = 0;
    tracker.textEditEnabled = false;
    hand.Click(zone);
    EXPECT_EQ(number, 1000);
}

TEST_F(DraggedValueTest, AnAnswerForAValueOrControlThatIsGoneIsDropped) {
    Stage stage;
    auto& tracker = stage.Place<ZTracker>({200, 20}, Thousand(number));
    const std::function<void()> changes[] = {[&] { tracker.SetValue(Thousand(upper)); },
                                             [&] { delete &tracker; }};
    hand.modifiers = ZModifier::Shift;
    for (const auto& change : changes) {
        WhenDialogOpens([&](ZControl& dialog) {
            change();
            hand.Type(dialog, "1");
            hand.Key(dialog, ZKey::Enter);
        });
        hand.Click(tracker);
    }
    EXPECT_EQ(number, 500);
    EXPECT_EQ(upper, 800);
}

TEST_F(DraggedValueTest, TheStateHoldsBothLimits) {
    Stage stage;
    auto& tracker = stage.Place<ZTracker>({200, 20}, Thousand(number), Thousand(upper));
    const Counter loads(tracker.notifyCallback);
    const Counter edits(tracker.notifyEvent);
    number = 100;
    upper = 200;
    ZXMLItem state;
    EXPECT_TRUE(tracker.SaveState(state));

    const std::pair<const char*, const char*> cases[] = {
        {R"(<t value="nan"><MaxValue value="1e999"/></t>)", "100 .. 200"},
        {R"(<t value="-5"/>)", "0 .. 800"},
    };
    for (const auto& [document, expected] : cases) {
        tracker.LoadState(Markup(document));
        EXPECT_EQ(tracker.GetContent().GetText(), expected);
    }
    tracker.LoadState(state);
    DeliverPosted();
    EXPECT_EQ(tracker.GetContent().GetText(), "100 .. 200");
    EXPECT_EQ(loads.count, 3);
    EXPECT_EQ(edits.count, 0);
}

using KnobOnScreenTest = WindowTest;

TEST_F(KnobOnScreenTest, ADragKeepsThePointerInPlace) {
    Stage stage;
    double number = 500;
    auto& knob = stage.Place<ZRotator>({60, 60}, Thousand(number));
    Inject(knob, "mousedown 1");
    const ZControl::Point start = knob.GetCursorPosition();
    for (int i = 0; i < 3; ++i) Inject("mousemove_relative 3 -10");
    Inject("mouseup 1");
    EXPECT_EQ(number, 620);
    EXPECT_EQ(knob.GetCursorPosition(), start);

    WhenDialogOpens([](ZControl&) { Inject("keyup shift key 4 2 Return"); });
    Inject(knob, "keydown shift click 1");
    EXPECT_TRUE(Becomes([&] { return number == 42; }));
}

}  // namespace
