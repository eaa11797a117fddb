#include "gui/controls/widgets/static.h"

#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/widgets/color_box.h"
#include "gui/controls/widgets/panel_gradient.h"
#include "tests/gui/controls/control/probe.h"
#include "tests/gui/controls/widgets/marks.h"

namespace {

using StaticTest = ControlTest;

constexpr ZColor green(0, 255, 0);

TEST_F(StaticTest, APlasticTextGetsTheHeightThatItsWidthNeeds) {
    ZWindow window(nullptr, "", "");
    window.minimalClientWidth = 100;
    auto& text = window.AddLayout<ZLayoutTop>().Add<ZStaticMultiLine>(
        "", "A text that is much too long for one line of this window", ZTextLayoutBits::SingleLine);
    text.plastic = true;
    window.ShowWindow();
    const int narrow = text.height;
    EXPECT_LT(text.width, 150);

    window.SetSize({600, 200});
    EXPECT_LT(2 * text.height, narrow);
}

TEST_F(StaticTest, LabelsStandBesideTheirControlsAndShareTheirFate) {
    ZWindow window(nullptr, "", "");
    ZControl first(&window, "gain"), second(&window, "pan");
    const ZStatic& label = window.AddLabeledControl("A long label", first);
    window.AddLabeledControl("Short", second);
    first.minimalClientWidth = 50;
    window.ShowWindow();

    EXPECT_EQ(label.GetId(), "gainLabel");
    EXPECT_GT(first.x, label.GetRectInParent().right);
    EXPECT_EQ(second.x, first.x);
    EXPECT_GT(second.y, first.y);
    first.SetVisible(false);
    EXPECT_FALSE(label.visible);
}

TEST_F(StaticTest, AGradientLiesInsideItsLinesAndTellsOfAPress) {
    ZWindow window(nullptr, "", "");
    auto& panel = window.AddLayout<ZLayoutTop>().Add<ZPanelGradient>("", "Title");
    panel.topColor = panel.bottomColor = green;
    panel.leftLine = panel.bottomLine = ZPanelGradient::Shade{ZStdColor::Red};
    window.ShowWindow();
    EXPECT_EQ(FindColor(Photograph(window), green),
              ZRect::At({panel.originX + 1, panel.originY}, {panel.width - 1, panel.height - 1}));

    const Counter presses(panel.notifyEvent);
    hand.Click(panel);
    EXPECT_EQ(presses.count, 1);
}

TEST_F(StaticTest, AColorBoxFillsAllButItsInset) {
    ZWindow window(nullptr, "", "");
    auto& box = window.AddLayout<ZLayoutTop>().Add<ZColorBox>("");
    box.minimalClientWidth = box.minimalClientHeight = 20;
    box.colorAlpha = 0;
    box.color = green;
    box.inset = 3;
    window.ShowWindow();
    EXPECT_EQ(FindColor(Photograph(window), box.color),
              ZRect::At({box.originX + 3, box.originY + 3}, {box.width - 6, box.height - 6}));
}

}  // namespace
