#include "gui/inputs/piano.h"

#include "gui/controls/scrolling/scroll_bar.h"
#include "tests/gui/controls/values/stage.h"

namespace {

using PianoTest = ControlTest;

constexpr int Upper = 5, Lower = 36;  // y among the black keys, and below them

ZColor GetPixel(ZPiano& piano, int x, int y) {
    return Photograph(piano).Row(piano.originY + y)[piano.originX + x];
}

TEST_F(PianoTest, FindsTheKeyAtAPoint) {
    Stage stage;
    auto& piano = stage.Place<ZPiano>({300, 56});
    piano.octaveCount = 2;
    piano.SetScrollable(false);
    const struct {
        int x, y, key;
    } cases[] = {{0, Upper, 0},    {9, Upper, 1},    {9, Lower, 0},    {13, Lower, 1}, {14, Lower, 1},
                 {15, Lower, 2},   {45, Upper, 4},   {46, Upper, 5},   {12, 28, 1},    {12, 29, 0},
                 {115, Upper, 12}, {218, Lower, 23}, {219, Lower, -1}, {5, 42, 0},     {5, 43, -1}};
    for (const auto& [x, y, key] : cases) EXPECT_EQ(piano.GetKeyAt({x, y}), key) << x << ", " << y;
    EXPECT_EQ(piano.ComputeContentSize(), (ZControl::Size{220, 56}));
}

TEST_F(PianoTest, AClickSelectsOrSwitchesAMark) {
    Stage stage;
    auto& piano = stage.Place<ZPiano>({300, 74});
    Counter changes(piano.notifyEvent), clicks(piano.clickEvent);
    ZRelaxed<int> note = 0;
    piano.SetValue(&note);
    hand.DoubleClick({piano, 20, Lower});
    hand.Click({piano, 20, 50});
    EXPECT_EQ(note, 2);
    EXPECT_EQ(changes.Take(), 1);
    EXPECT_EQ(clicks.Take(), 3);

    std::array<ZRelaxed<bool>, 120> marks{};
    piano.marks = marks;
    for (const bool expected : {true, false}) {
        hand.Click({piano, 14, Upper});
        EXPECT_EQ(marks[1], expected);
        EXPECT_EQ(changes.Take(), 1);
    }
    EXPECT_EQ(note, 2);
}

TEST_F(PianoTest, ScrollsWithItsBarOrItsButtons) {
    for (const bool withButtons : {false, true}) {
        Stage stage;
        auto& piano = stage.Place<ZPiano>({400, 74}, withButtons);
        const int page = piano.clientRect.Width();
        piano.SetValue(60);
        EXPECT_EQ(piano.GetScrollOffset(), 550 - page / 2);
        piano.SetValue(62);
        hand.Wheel({piano, 100, Upper}, -2);
        EXPECT_EQ(piano.GetScrollOffset(), 550 - page / 2 - 44);

        piano.ScrollTo(5000);
        EXPECT_EQ(piano.GetScrollOffset(), 1100 - page);
        EXPECT_EQ(piano.GetKeyAt({piano.clientRect.right - 3, Lower}), 119);
        stage.Resize(piano, {420, 74});
        EXPECT_EQ(piano.GetScrollOffset(), 1100 - page - 20);

        piano.ScrollTo(-1);
        if (withButtons)
            hand.Click(GetControl(piano, "Right"));
        else
            GetControl<ZScrollBar>(piano).StepForward(true);
        EXPECT_EQ(piano.GetScrollOffset(), withButtons ? 55 : 16);
    }
}

TEST_F(PianoTest, ShowsSelectionHighlightsHoverAndLabels) {
    Stage stage;
    auto& piano = stage.Place<ZPiano>({300, 74});
    std::array<ZRelaxed<bool>, 120> highlights{};
    highlights[0] = highlights[4] = true;
    piano.highlights = highlights;
    const ZColor selected = GetPixel(piano, 4, Lower), lit = GetPixel(piano, 40, Lower);
    EXPECT_GT(selected.red, selected.blue + 50);
    EXPECT_GT(lit.blue, lit.red + 50);

    const ZColor black = GetPixel(piano, 14, Upper);
    hand.Move({piano, 14, Upper});
    EXPECT_GT(GetPixel(piano, 14, Upper).green, black.green + 10);
    hand.Move({stage, 400, 300});
    EXPECT_EQ(GetPixel(piano, 14, Upper), black);

    const ZBitmap numbered = Photograph(piano);
    piano.octaveLabels = {"-2", "-1", "0"};
    EXPECT_TRUE(Photograph(piano).Colors() == numbered.Colors());
    piano.octaveLabels = {"Bass"};
    EXPECT_FALSE(Photograph(piano).Colors() == numbered.Colors());
    KeepPicture(piano, "piano");
}

}  // namespace
