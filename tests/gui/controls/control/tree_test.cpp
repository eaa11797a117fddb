#include "gui/controls/layouts/layouts.h"
#include "tests/gui/controls/control/probe.h"

namespace {

using TreeTest = ControlTest;

TEST_F(TreeTest, IdsMakeAPath) {
    ZControl window(nullptr, "win");
    auto& gain = window.Add<ZControl>("main").Add<ZControl>("gain");
    EXPECT_EQ(GetIdPath(gain), "win_main_gain");
    EXPECT_EQ(GetIdPath(gain, 2), "wi_ma_ga");
    EXPECT_NE(window.Add<ZControl>().GetId(), window.Add<ZControl>().GetId());
}

TEST_F(TreeTest, DestroyChildrenSparesTheKeptOnesAndTellsOfTheFocus) {
    ZWindow window(nullptr, "tree", "Tree");
    auto& first = window.Add<ZControl>();
    auto& kept = window.Add<ZControl>();
    kept.keepOnDestroyChildren = true;
    window.Add<ZControl>().Add<ZControl>().SetFocus();
    EXPECT_TRUE(window.DestroyChildren(1));
    EXPECT_EQ(window.children, (ZControlList{&first, &kept}));
    EXPECT_EQ(window.focusedControl, nullptr);
}

TEST_F(TreeTest, ADestroyedControlLeavesEveryLink) {
    ZWindow window(nullptr, "tree", "Tree");
    auto& row = window.AddLayout<ZLayoutTop>();
    auto& first = row.Add<ZControl>();
    auto& doomed = row.Add<ZControl>();
    auto& last = row.Add<ZControl>();
    first.collapseGroupNext = &doomed;
    doomed.collapseGroupNext = &last;
    last.collapseGroupNext = &first;
    first.linkedLabel = &doomed;
    window.SetClientControl(&doomed);
    doomed.AddWindowEventHandler();
    window.ShowWindow();
    hand.Move(doomed);

    delete &doomed;
    window.UpdateLayout();
    hand.Click(first);
    hand.Key(window, 'A');
    first.SetEnabled(false);
    first.SetCollapsed(true);
    EXPECT_TRUE(last.collapsed);
}

TEST_F(TreeTest, AClientControlIsPlacedByRatioBorderAndAlignment) {
    struct Case {
        int ratio;
        ZAlignment placement;
        ZRect expected;
    };
    for (const auto& [ratio, placement, expected] : {Case{100, ZAlignment::Left, {15, 25, 104, 114}},
                                                     {0, ZAlignment::LeftTop, {15, 25, 34, 34}},
                                                     {0, ZAlignment::RightBottom, {84, 104, 103, 113}},
                                                     {0, ZAlignment::Center, {50, 65, 69, 74}}}) {
        ZControl window(nullptr);
        auto& client = window.Add<Probe>("client", ZRect{0, 0, 19, 9});
        window.SetClientControl(&client);
        client.layoutRatioX = client.layoutRatioY = ratio;
        client.layoutBorderX = client.layoutBorderY = 5;
        client.layoutPlacement = placement;
        client.PlaceClientControl({10, 20, 109, 119});
        EXPECT_EQ(client.GetRectInParent(), expected);
    }
}

TEST_F(TreeTest, AWindowGrowsOnlyWhereItsContentCanUseIt) {
    ZWindow window(nullptr, "tree", "Tree");
    auto& strip = window.AddLayout<ZLayoutTop>().Add<Probe>("strip", ZRect{});
    strip.minimalClientWidth = 150;
    strip.minimalClientHeight = 20;
    window.SetSize({400, 300});
    window.ShowWindow();
    EXPECT_TRUE(window.resizableX);
    EXPECT_FALSE(window.resizableY);
    EXPECT_EQ(window.GetSize(), (ZControl::Size{400, window.minimalHeight}));
    EXPECT_GT(window.minimalWidth, 150);
    window.ResizeTo(10, 10);
    EXPECT_EQ(window.width, window.minimalWidth);
}

TEST_F(TreeTest, APlasticControlFindsAboutTheShapeOfTheScreen) {
    struct Area : ZControl {
        using ZControl::ZControl;
        int ComputePlasticSize(bool, int size) override { return 64000 / std::max(size, 1); }
    };
    ZWindow window(nullptr, "tree", "Tree");
    const ZControl::Size size = window.Add<Area>().PlasticAdapt({200, 0});
    EXPECT_NEAR(size.x * size.y, 64000, 1500);
    EXPECT_GT(size.x, size.y);
    EXPECT_LT(size.x, 4 * size.y);
    EXPECT_THROW(window.PlasticAdapt({}), ZException);
}

TEST_F(TreeTest, AChildIsCutOffByItsParent) {
    ZWindow window(nullptr, "tree", "Tree");
    auto& frame = window.Add<Probe>("frame", ZRect{0, 0, 49, 49});
    frame.fitAbsoluteChildren = false;
    auto& inner = frame.Add<Probe>("inner", ZRect{30, 30, 79, 79});
    window.Add<Probe>("spacer", ZRect{99, 99, 99, 99});
    inner.color = {0, 255, 0};
    window.ShowWindow();
    const ZBitmap picture = Photograph(window);
    EXPECT_EQ(picture.Row(inner.originY + 5)[inner.originX + 5], inner.color);
    EXPECT_NE(picture.Row(inner.originY + 30)[inner.originX + 30], inner.color);
    EXPECT_EQ(window.DeepestChildAt(inner.originX + 30, inner.originY + 30), &window);
}

}  // namespace
