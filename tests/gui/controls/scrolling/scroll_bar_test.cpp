#include "gui/controls/scrolling/scroll_bar.h"

#include "tests/support/counter.h"
#include "tests/support/gui_fixture.h"
#include "tests/support/markup.h"

namespace {

class ScrollBarTest : public ControlTest {
protected:
    void SetUp() override {
        ControlTest::SetUp();
        window = std::make_unique<ZWindow>(nullptr, "test", "Test");
        bar = &window->Add<ZScrollBar>("bar", ZControl::Horizontal, 100, 1099, 100, 100, 3);
        bar->width = 400;
        window->ShowWindow();
        Photograph(*bar);
    }
    Spot At(int x) const { return {*bar, x, 3}; }

    std::unique_ptr<ZWindow> window;
    ZScrollBar* bar = nullptr;
};

TEST_F(ScrollBarTest, KeepsThePageInsideTheRange) {
    const struct {
        int first, last, start, page;
        int position, pageSize;
        bool enabled;
    } cases[] = {
        {0, 99, 95, 10, 90, 10, true}, {0, 99, -5, 10, 0, 10, true},
        {5, 14, 9, 50, 5, 10, false},  {0, -1, 3, 4, 0, 0, false},
        {0, 9, 4, -3, 4, 0, true},     {INT_MIN, INT_MAX, INT_MAX, 2, INT_MAX - 1, 2, true},
    };
    for (const auto& test : cases) {
        bar->SetRange(test.first, test.last, test.start, test.page);
        EXPECT_EQ(bar->GetPosition(), test.position) << test.start;
        EXPECT_EQ(bar->GetPageSize(), test.pageSize) << test.start;
        EXPECT_EQ(bar->enabled, test.enabled) << test.start;
    }
}

TEST_F(ScrollBarTest, AShortThumbGrowsWithoutLeavingTheTrack) {
    bar->width = 220;
    const struct { int position, start, end; } cases[] = {{0, 10, 39}, {45, 96, 125}, {90, 181, 210}};
    for (const auto& test : cases) {
        bar->SetRange(0, 99, test.position, 10);
        bar->ComputeThumb(10, 30);
        EXPECT_EQ(bar->thumbStart, test.start);
        EXPECT_EQ(bar->thumbEnd, test.end);
    }
}

TEST_F(ScrollBarTest, APressTakesOneStepOrPageHoweverTheHandTrembles) {
    Counter changes(bar->notifyEvent);
    hand.Press(At(340));
    for (int i = 0; i < 30; ++i) hand.Move(At(340 + i % 2));
    hand.Release(At(340));
    EXPECT_EQ(bar->GetPosition(), 200);
    // The skin has no arrow buttons, so the test passes a size for them.
    for (const auto& [x, position] : {std::pair(398, 203), {1, 200}}) {
        for (const auto type : {ZSystemEvent::LeftDown, ZSystemEvent::LeftUp})
            bar->TrackMouse(12, {.type = type, .x = bar->originX + x});
        EXPECT_EQ(bar->GetPosition(), position);
    }
    DeliverPosted();
    EXPECT_EQ(changes.count, 3);
}

TEST_F(ScrollBarTest, AThumbLongerThanItsPageStaysInTheHandAndReachesTheEnd) {
    bar->SetRange(0, 9999, 5003, 10);
    Photograph(*bar);
    const int held = bar->thumbEnd - 1;
    hand.Press(At(held));
    hand.Move(At(held));
    EXPECT_EQ(bar->GetPosition(), 5003);
    hand.Move(At(1000));
    EXPECT_EQ(bar->GetPosition(), 9990);
    hand.Move(At(held));
    EXPECT_NEAR(bar->GetPosition(), 5003, 15);
}

TEST_F(ScrollBarTest, WheelAndKeys) {
    hand.Wheel(*bar, 2);
    EXPECT_EQ(bar->GetPosition(), 106);
    const std::pair<uint8_t, int> keys[] = {
        {ZKey::PageDown, 206}, {ZKey::Left, 209}, {ZKey::Down, 212},   {ZKey::Right, 209},
        {ZKey::Up, 206},       {ZKey::End, 1000}, {ZKey::PageUp, 900}, {ZKey::Home, 100},
    };
    for (const auto& [key, position] : keys) {
        EXPECT_TRUE(bar->OnEvent({.type = ZSystemEvent::KeyDown, .keyCode = key}));
        EXPECT_TRUE(bar->OnEvent({.type = ZSystemEvent::KeyUp, .keyCode = key}));
        EXPECT_EQ(bar->GetPosition(), position);
    }
    bar->SetOrientation(ZControl::Vertical);
    bar->OnEvent({.type = ZSystemEvent::MouseWheel, .wheelDelta = -120});
    EXPECT_EQ(bar->GetPosition(), 103);
}

TEST_F(ScrollBarTest, TheThumbStaysUnderTheMouseInAHugeRange) {
    bar->SetRange(0, (1 << 30) - 1, 0, 1 << 27);
    Photograph(*bar);
    const int start = bar->thumbStart;
    hand.Drag(At(start + 7), At(start + 207));
    Photograph(*bar);
    EXPECT_EQ(bar->thumbStart, start + 200);
}

TEST_F(ScrollBarTest, ALostCaptureLetsGoOfTheThumb) {
    hand.Press(At(bar->thumbStart + 2));
    window->OnCaptureLost();
    hand.Move(At(200));
    EXPECT_EQ(bar->GetPosition(), 100);
    hand.Press(At(340));
    EXPECT_EQ(bar->GetPosition(), 200);
}

TEST_F(ScrollBarTest, WithoutATrackADragMovesNothing) {
    bar->width = 20;
    bar->ComputeThumb(10, 30);
    bar->TrackMouse(10, {.type = ZSystemEvent::LeftDown, .x = bar->originX + 10});
    bar->TrackMouse(10, {.type = ZSystemEvent::MouseMove, .x = bar->originX + 19});
    EXPECT_EQ(bar->GetPosition(), 100);
}

TEST_F(ScrollBarTest, MarkupAndState) {
    bar->LoadFromXml(Markup(R"(<scrollbar mmin="2" mmax="50" pagesize="5" increase="4" position="7"/>)"));
    EXPECT_FALSE(bar->IsHorizontal());
    EXPECT_EQ(bar->increase, 4);
    ZXMLItem state;
    ASSERT_TRUE(bar->SaveState(state));

    ZScrollBar other(window.get());
    other.LoadState(state);
    EXPECT_EQ((std::array{other.GetMinimum(), other.GetMaximum(), other.GetPosition(), other.GetPageSize()}),
              (std::array{2, 50, 7, 5}));
}

}  // namespace
