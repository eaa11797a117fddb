#include "gui/controls/scrolling/scroller.h"

#include "gui/controls/scrolling/scroll_bar.h"
#include "gui/controls/scrolling/viewer.h"
#include "gui/controls/widgets/panel.h"
#include "gui/controls/widgets/static.h"
#include "tests/support/gui_fixture.h"
#include "tests/support/markup.h"

namespace {

using ScrollerTest = ControlTest;

ZScroller& ShowScroller(ZWindow& window, const char* markup, ZControl::Size content) {
    auto& scroller = window.Add<ZScroller>("scroller");
    scroller.LoadFromXml(Markup(markup));
    scroller.minimalClientWidth = scroller.minimalClientHeight = 200;
    scroller.container.minimalClientWidth = content.x;
    scroller.container.minimalClientHeight = content.y;
    window.SetClientControl(&scroller);
    window.ShowWindow();
    return scroller;
}

ZString Repeat(const ZString& text, int count) {
    ZString all;
    while (count-- > 0) all += text;
    return all;
}

TEST_F(ScrollerTest, MovesALargeContentAndFillsItselfWithASmallOne) {
    ZWindow window(nullptr, "test", "Test");
    ZScroller& scroller = ShowScroller(window, "<scroller/>", {900, 700});
    ZControl& content = scroller.container;
    EXPECT_LT(scroller.width, 300);
    EXPECT_EQ(scroller.verticalBar.GetMaximum(), content.height);

    const ZControl::Point before{content.originX, content.originY};
    hand.Wheel(scroller, -2);
    hand.Wheel(scroller.horizontalBar, 1);
    EXPECT_EQ(content.originY, before.y - 32);
    EXPECT_EQ(content.originX, before.x - 16);

    content.minimalClientWidth = content.minimalClientHeight = 20;
    scroller.Refresh();
    EXPECT_EQ(content.GetRectInParent(), scroller.clientRect);
    EXPECT_FALSE(scroller.horizontalBar.enabled || scroller.verticalBar.enabled);
}

TEST_F(ScrollerTest, WithoutABarItAsksForTheSpace) {
    ZWindow window(nullptr, "test", "Test");
    ZScroller& scroller = ShowScroller(window, R"(<scroller hscrollbar="0"/>)", {500, 700});
    EXPECT_EQ(scroller.container.width, scroller.clientRect.Width());
    EXPECT_GE(scroller.container.width, 500);
    EXPECT_LT(scroller.height, 300);
}

TEST_F(ScrollerTest, AViewerFitsAShortTextAndScrollsALongOneToItsEnd) {
    const ZRect screen = ZControl::GetWorkArea(nullptr);
    for (const int sentences : {1, 5, 12, 23, 40, 600}) {
        ZWindow window(nullptr, "", "Information");
        auto& viewer = window.Add<ZViewer>("viewer", Repeat("Some words that are read. ", sentences), true);
        window.SetClientControl(&viewer);
        window.ShowWindow();
        KeepPicture(window, "viewer" + std::to_string(sentences));

        const bool isLong = sentences == 600;
        EXPECT_EQ(viewer.verticalBar.enabled, isLong) << sentences;
        EXPECT_GE(viewer.clientRect.Width(), screen.Width() / 8);
        EXPECT_LE(viewer.clientRect.Width(), screen.Width() / 2 + 20);
        EXPECT_LE(viewer.clientRect.Height(), screen.Height() / 2 + 20);
        if (!isLong) continue;
        window.SetSize({window.width + 300, window.height});
        const ZRect area = viewer.text.bounds;
        EXPECT_EQ(area.Height(), viewer.text.ComputePlasticSize(false, area.Width()));
    }
}

}  // namespace
