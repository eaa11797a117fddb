#include "gui/controls/values/progress_bar.h"

#include "tests/gui/controls/values/stage.h"

namespace {

using ProgressBarTest = ControlTest;

TEST_F(ProgressBarTest, RepaintsOnlyTheEndOfTheBarWhileThePercentageStays) {
    Stage stage;
    auto& bar = stage.Place<ZProgressBar>({401, 20});
    bar.SetPosition(41.1);
    Photograph(bar);
    bar.SetPosition(41.4);
    EXPECT_EQ(bar.pendingRect, (ZRect{164, 0, 165, 19}));
    Photograph(bar);
    bar.SetPosition(41.6);
    EXPECT_EQ(bar.pendingRect, (ZRect{0, 0, 400, 19}));
}

TEST_F(ProgressBarTest, MarkupGivesTheRangeAndAnEmptyOneIsDone) {
    Stage stage;
    auto& bar = stage.Place<ZProgressBar>({100, 20});
    bar.LoadFromXml(Markup(R"(<p mmin="10" mmax="12" value="10.5"/>)"));
    EXPECT_EQ(bar.GetProgress(), 0.25);
    bar.maximum = bar.minimum;
    EXPECT_EQ(bar.GetProgress(), 1);
}

}  // namespace
