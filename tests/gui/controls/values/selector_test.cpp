#include "gui/controls/values/selector.h"

#include "tests/gui/controls/values/stage.h"
#include "values/value_number.h"

namespace {

using SelectorTest = ControlTest;

TEST_F(SelectorTest, TheLastCellsTakeTheRemainder) {
    Stage stage;
    auto& selector = stage.Place<ZSelector>({101, 32});
    selector.AddItems({"A", "B", "C"});
    const ZRect all = selector.bounds;
    ASSERT_EQ(all, (ZRect{0, 0, 100, 31}));
    EXPECT_EQ(selector.GetItemRect(0), (ZRect{0, 0, 32, 31}));
    EXPECT_EQ(selector.GetItemRect(1), (ZRect{33, 0, 66, 31}));
    EXPECT_EQ(selector.GetItemRect(2), (ZRect{67, 0, 100, 31}));
    EXPECT_TRUE(selector.GetItemRect(3).IsEmpty());
    selector.vertical = true;
    EXPECT_EQ(selector.GetItemRect(1), (ZRect{0, 10, 100, 20}));
}

TEST_F(SelectorTest, ClicksAndKeysNotifyOnlyWhenTheyChangeTheSelection) {
    Stage stage;
    auto& selector = stage.Place<ZSelector>({90, 20});
    stage.Place<ZSelector>({90, 20});
    selector.AddItems({"A", "B", "C"});
    const Counter edits(selector.notifyEvent);

    hand.Click({selector, 45, 5});
    hand.Click({selector, 45, 5});
    EXPECT_EQ(selector.GetSelected(), 1);
    EXPECT_EQ(edits.count, 1);
    hand.Key(selector, ZKey::Right);
    hand.Key(selector, ZKey::Right);
    EXPECT_EQ(selector.GetSelected(), 2);
    EXPECT_EQ(edits.count, 2);
    EXPECT_TRUE(selector.HasFocus());
    hand.Key(selector, ZKey::Left);
    EXPECT_EQ(selector.GetSelected(), 1);
}

TEST_F(SelectorTest, ABoundVariableIsLimitedOnceAndThenOnlyRead) {
    Stage stage;
    auto& selector = stage.Place<ZSelector>({90, 20});
    selector.AddItems({"A", "B", "C"});
    ZRelaxed<int> index = 7;
    selector.SetSelected(&index);
    EXPECT_EQ(index, 2);

    index = -4;
    selector.Refresh();
    Photograph(selector);
    EXPECT_EQ(selector.GetSelected(), 0);
    EXPECT_EQ(index, -4);

    selector.LoadState(Markup(R"(<s selected="9"/>)"));
    EXPECT_EQ(index, 2);
    selector.SetSelected({});
    selector.SetSelected(1);
    EXPECT_EQ(index, 2);
    ZXMLItem state;
    EXPECT_TRUE(selector.SaveState(state));
    EXPECT_EQ(state.GetAttribute("selected"), "1");
}

TEST_F(SelectorTest, AValueSuppliesTheItemsAndIsNotRoundedByShowingIt) {
    Stage stage;
    double number = 2.4;
    auto& selector = stage.Place<ZSelector>({100, 20}, std::make_unique<ZValueNumber<double>>(&number, 0, 4));
    EXPECT_EQ(selector.GetItemCount(), 5);
    EXPECT_EQ(selector.GetSelected(), 2);
    number = 2.5;
    selector.Refresh();
    EXPECT_EQ(selector.GetSelected(), 3);
    EXPECT_EQ(number, 2.5);
    hand.Click({selector, 95, 5});
    EXPECT_EQ(number, 4);
}

}  // namespace
