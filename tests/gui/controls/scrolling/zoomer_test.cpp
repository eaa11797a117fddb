#include "gui/controls/scrolling/zoomer.h"

#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/scrolling/scroll_bar.h"
#include "gui/controls/widgets/button.h"
#include "tests/support/counter.h"
#include "tests/support/gui_fixture.h"
#include "tests/support/markup.h"

namespace {

class ZoomerTest : public ControlTest {
protected:
    void SetUp() override {
        ControlTest::SetUp();
        window = std::make_unique<ZWindow>(nullptr, "test", "Test");
        window->minimalClientWidth = 400;
        zoomer = &window->AddLayout<ZLayoutTop>().Add<ZZoomer>("zoomer", ZControl::Horizontal, 10, 18,
                                                               ZZoomer::AllButtons, 1);
        window->ShowWindow();
    }
    std::pair<double, double> GetView() const { return {zoomer->GetPosition(), zoomer->GetPage()}; }

    std::unique_ptr<ZWindow> window;
    ZZoomer* zoomer = nullptr;
};

TEST_F(ZoomerTest, ButtonsZoomAboutTheCentreAndAreOffAtTheirLimits) {
    Counter changes(zoomer->notifyEvent);
    double start = 0, end = 0;
    zoomer->startTarget = &start;
    zoomer->endTarget = &end;
    EXPECT_FALSE(zoomer->zoomOutButton->enabled || zoomer->zoomDefaultButton->enabled);
    EXPECT_LT(zoomer->zoomInButton->x, zoomer->zoomOutButton->x);

    for (int click = 0; click < 4; ++click) hand.Click(*zoomer->zoomInButton);
    EXPECT_EQ(std::pair(start, end), std::pair(13.5, 14.5));
    EXPECT_FALSE(zoomer->zoomInButton->enabled);
    hand.Click(*zoomer->zoomOutButton);
    EXPECT_EQ(GetView(), std::pair(13.0, 2.0));
    KeepPicture(*zoomer, "zoomer");
    hand.Click(*zoomer->zoomDefaultButton);
    EXPECT_EQ(GetView(), std::pair(10.0, 8.0));
    DeliverPosted();
    EXPECT_EQ(changes.count, 5);
}

TEST_F(ZoomerTest, APointKeepsItsPlaceAndThePageStaysInTheRange) {
    zoomer->ZoomInAt(12, false);
    EXPECT_EQ(GetView(), std::pair(11.0, 4.0));
    zoomer->SetZoom(0.25, false);
    EXPECT_EQ(GetView(), std::pair(12.0, 2.0));
    zoomer->ZoomOutAt(14, false);
    EXPECT_EQ(GetView(), std::pair(10.0, 4.0));
    zoomer->SetPosition(99);
    EXPECT_EQ(GetView(), std::pair(14.0, 4.0));
    zoomer->SetPage(99);
    EXPECT_EQ(GetView(), std::pair(10.0, 8.0));
    zoomer->SetRange(3, 3, 3, 0);
    EXPECT_EQ(zoomer->scrollBar->GetPosition(), 0);
    EXPECT_GE(zoomer->scrollBar->GetPageSize(), 1);
}

TEST_F(ZoomerTest, ItsBarMovesThePage) {
    zoomer->SetRange(10, 18, 10, 2);
    hand.Wheel(*zoomer->scrollBar, 1);
    EXPECT_NEAR(zoomer->GetPosition(), 10.3, 1e-6);
    Photograph(*zoomer);
    ZScrollBar& bar = *zoomer->scrollBar;
    hand.Drag({bar, bar.thumbStart + 5, 3}, {bar, bar.width, 3});
    EXPECT_NEAR(zoomer->GetPosition(), 16, 1e-6);
}

TEST_F(ZoomerTest, MarkupStateAndHelp) {
    ZZoomer loaded(window.get());
    loaded.LoadFromXml(
        Markup(R"(<zoomer mmin="-1" mmax="3" minpagesize="0.5" pagesize="0.1" position="1.25"/>)"));
    EXPECT_FALSE(loaded.scrollBar->IsHorizontal());
    ZXMLItem state;
    loaded.SaveState(state);
    zoomer->minimalPage = 0.1;
    zoomer->LoadState(state);
    EXPECT_EQ(GetView(), std::pair(1.25, 0.5));

    zoomer->LoadState(Markup(R"(<state mmin="nan" mmax="1e999" pos="-inf" pagesize="1"/>)"));
    EXPECT_EQ(std::pair(zoomer->GetMinimum(), zoomer->GetMaximum()), std::pair(-1.0, 3.0));
    EXPECT_EQ(GetView(), std::pair(1.25, 1.0));

    ZXMLItem usage;
    zoomer->DescribeUsage(usage);
    EXPECT_EQ(usage.GetAttribute("controlname"), "Zoomer");
    EXPECT_EQ(usage.GetSubItemCount(), 3);
}

}  // namespace
