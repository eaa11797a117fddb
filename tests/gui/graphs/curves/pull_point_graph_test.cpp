#include "gui/graphs/curves/pull_point_graph.h"

#include "tests/gui/graphs/graph_fixture.h"

namespace {

class Bands : public ZPullPointGraph {
public:
    Bands() {
        ranges = {{0, 100}, {-10, 10}};
        lock = &ownersLock;
        selection = &selected;
        changeEvent.AddHandler(this, [this](ZOnItemParams<int>& params) { changed.Add(params.item); });
    }

    ZList<PullPoint> points = {
        {.x = 25, .width = 0.5}, {.x = 75, .vertical = 0}, {.x = 50, .y = 8, .enabled = false}};
    WatchedLock ownersLock;
    int selected = -1;
    ZList<int> changed;

private:
    int GetPointCount() const override { return points.Count(); }
    PullPoint GetPoint(int index) const override { return points[index]; }
    void SetPoint(int index, const PullPoint& point) override {
        EXPECT_GT(ownersLock.depth, 0);
        points[index] = point;
    }
    void ResetPoint(int index) override { points[index].width = 0.1; }
    ZColor GetPointColor(int) const override {
        EXPECT_EQ(ownersLock.depth, 0) << "Drawn under the lock";
        return {40, 120, 200};
    }
};

template <typename Base>
struct WithBands : Base {
    void SetUp() override {
        Base::SetUp();
        this->editor->AddGraph(bands);
    }
    Bands bands;
};
using PullPoints = WithBands<GraphTest>;
using PullPointsOnScreen = WithBands<GraphWindowTest>;

}  // namespace

TEST_F(PullPoints, APointFollowsTheMouseAsTheKeysAllow) {
    const struct {
        uint8_t keys;
        double toX, toY;
        double x, y;
    } cases[] = {{0, 0.4, 0.75, 40, 5},
                 {ZModifier::Shift, 0.4, 0.75, 25, 5},
                 {ZModifier::Alt, 0.4, 0.75, 40, 0},
                 {ZModifier::Control, 0.5, 1, 30, 1},
                 {0, -1, 3, 0, 10}};
    for (const auto& [keys, toX, toY, x, y] : cases) {
        bands.points[0] = {.x = 25};
        hand.modifiers = 0;
        hand.Press(At(0.25, 0.5));
        EXPECT_EQ(bands.selected, 0);
        hand.modifiers = keys;
        hand.Move(At(toX, toY));
        hand.Release(At(toX, toY));
        EXPECT_NEAR(bands.points[0].x, x, 1e-9) << int{keys};
        EXPECT_NEAR(bands.points[0].y, y, 1e-9) << int{keys};
        EXPECT_EQ(bands.selected, -1);
        EXPECT_EQ(std::exchange(bands.changed, {}), (ZList<int>{0, 0}));
    }
}

TEST_F(PullPoints, WithoutLiveChangesADragIsReportedOnce) {
    bands.liveChanges = false;
    bands.selection = nullptr;
    hand.Press(At(0.75, 0.5));
    hand.Move(At(0.7, 0.5));
    hand.Move(At(0.6, 0.5));
    EXPECT_TRUE(bands.changed.IsEmpty());
    hand.Release(At(0.6, 0.5));
    EXPECT_EQ(bands.changed, ZList<int>{1});
}

TEST_F(PullPoints, APointIsLetGoWhenTheMouseIsTakenAway) {
    hand.Press(At(0.25, 0.5));
    window->ReleaseMouse();
    hand.Move(At(0.5, 0.2));
    EXPECT_EQ(bands.selected, -1);
    EXPECT_EQ(bands.points[0].x, 25);
}

TEST_F(PullPoints, OfTwoPointsTheOneThatIsOnIsTaken) {
    bands.points = {{.x = 50, .enabled = false}, {.x = 51}};
    hand.Press(At(0.5, 0.5));
    EXPECT_EQ(bands.selected, 1);
}

TEST_F(PullPoints, TheEndOfABarIsDraggedOverAPointThatIsOff) {
    bands.points = {{.x = 50, .width = 0.5}, {.x = 50, .enabled = false}};
    const Spot end = At(0.5, 0.5, 35);
    bands.points[1].x += 35 * bands.ranges.x.Width() / (At(1, 0).local.x - At(0, 0).local.x);
    EXPECT_EQ(GetCursor(end), ZStdCursor::ArrowLR);
    hand.Drag(end, At(0.5, 0.5, 45));
    EXPECT_NEAR(*bands.points[0].width, 0.55, 1e-9);
    hand.DoubleClick(end);
    EXPECT_TRUE(bands.points[1].enabled);
}

TEST_F(PullPoints, TheWidthIsDraggedScrolledAndReset) {
    const std::optional<double>& width = bands.points[0].width;
    EXPECT_EQ(GetCursor(At(0.25, 0.5, -55)), ZStdCursor::ArrowLR);
    hand.Drag(At(0.25, 0.5, -30), At(0.25, 0.5, -50));
    EXPECT_NEAR(*width, 0.6, 1e-9);
    hand.Drag(At(0.25, 0.5, 30), At(0.25, 0.5, -10));
    EXPECT_NEAR(*width, 0.4, 1e-9);
    hand.Wheel(At(0.25, 0.5), 2);
    EXPECT_NEAR(*width, 0.45, 1e-9);

    Counter rightClicks(bands.rightClickEvent);
    hand.Click(At(0.25, 0.5), Hand::Right);
    EXPECT_EQ(rightClicks.Take(), 1);
    hand.Click(At(0.25, 0.5, 30), Hand::Right);
    EXPECT_EQ(rightClicks.Take(), 0);
    EXPECT_NEAR(*width, 0.874617, 1e-6);

    hand.Wheel(At(0.75, 0.5), 1);
    EXPECT_EQ(editor->GetView().x.Width(), 0.5) << "A point without a width leaves the wheel to the editor";
}

TEST_F(PullPoints, AWidthHandleEndsWithThePlot) {
    const Spot inside = At(1, 0.6, -10), outside = At(1, 0.6, 3);
    const ZColor groundInside = GetPixel(inside), groundOutside = GetPixel(outside);
    bands.points[0] = {.x = 95, .y = 2, .width = 0.5};
    EXPECT_NE(GetPixel(inside), groundInside);
    EXPECT_EQ(GetPixel(outside), groundOutside);
}

TEST_F(PullPoints, VerticalHandlesWorkOnlyWhenAskedFor) {
    const std::optional<double>& vertical = bands.points[1].vertical;
    hand.Drag(At(0.75, 0.5, 0, -20), At(0.75, 0.5, 0, -70));
    EXPECT_EQ(*vertical, 0);

    bands.verticalHandles = true;
    hand.Press(At(0.75, 0.5, 0, -20));
    hand.Move(At(0.75, 0.5, 0, -70));
    EXPECT_NEAR(*vertical, 12, 1e-9);
    KeepPicture(*editor, "pull_points");
    hand.Move(At(0.75, 0.5, 0, 900));
    hand.Release(At(0.75, 0.5, 0, 900));
    EXPECT_EQ(*vertical, -24);
    hand.DoubleClick(At(0.75, 0.5, 0, 30));
    EXPECT_EQ(*vertical, 0);
}

TEST_F(PullPoints, ADoubleClickSwitchesAPointOffOrBringsTheNearestBack) {
    hand.DoubleClick(At(0.25, 0.5));
    EXPECT_FALSE(bands.points[0].enabled);

    hand.DoubleClick(At(0.45, 0.1));
    const ZPullPointGraph::PullPoint& back = bands.points[2];
    EXPECT_TRUE(back.enabled);
    EXPECT_NEAR(back.x, 45.25, 1e-9) << "It follows the hand until that lets go";
    EXPECT_NEAR(back.y, -8, 1e-9);
    EXPECT_EQ(back.width, 0.1);
    EXPECT_FALSE(bands.points[0].enabled);
}

TEST_F(PullPointsOnScreen, ThePointerStaysWhileAWidthIsDragged) {
    const Spot bar = At(0.25, 0.5, 30);
    Inject(bar, "mousedown 1");
    Inject("mousemove_relative 10 0");
    Inject("mousemove_relative 10 0");
    Inject("mouseup 1");
    EXPECT_NEAR(*bands.points[0].width, 0.6, 1e-9);
    EXPECT_EQ(editor->GetScreenCursorPosition(), editor->ToScreen(bar.local));
}
