#include "gui/inputs/values/switcher.h"

#include <thread>

#include "gui/controls/values/selector.h"
#include "gui/inputs/values/tracker.h"
#include "gui/lists/menu/menu.h"
#include "tests/gui/controls/values/stage.h"
#include "values/unit_values.h"
#include "values/value_list.h"

namespace {

constexpr const char* Names[] = {"Sine", "Saw", "Square", "Noise"};

class SwitcherTest : public ControlTest {
protected:
    void Choose(int index) {
        ZMenu* menu = FindShownWindow<ZMenu>();
        ASSERT_TRUE(menu);
        menu->SetSelectedIndex(index);
        hand.Key(*menu, ZKey::Enter);
    }

    ZRelaxed<int> shape = 0;
};

TEST_F(SwitcherTest, ButtonsKeysAndWheelStepUpToTheEnds) {
    Stage stage;
    auto& switcher = stage.Place<ZSwitcher>({150, 20}, std::make_unique<ZValueList>(&shape, Names));
    const Counter edits(switcher.notifyEvent);
    hand.Click(GetControl(switcher, "Down"));
    EXPECT_EQ(edits.count, 0);
    hand.Click(GetControl(switcher, "Up"));
    EXPECT_EQ(switcher.GetContent().GetText(), "Saw");
    hand.Wheel(switcher, 5);
    EXPECT_EQ(shape, 3);
    switcher.SetFocus();
    hand.Key(switcher, ZKey::Down);
    EXPECT_EQ(shape, 2);
    EXPECT_EQ(edits.count, 3);
    EXPECT_FALSE(FindShownWindow<ZMenu>());
}

TEST_F(SwitcherTest, AValueWithTooManyChoicesHasNoMenu) {
    Stage stage;
    auto& switcher = stage.Place<ZSwitcher>({150, 20}, std::make_unique<ZValueNumber<int>>(0, 0, INT_MAX));
    ASSERT_FALSE(switcher.HasValueList());
    hand.Click({switcher, 20, 10});
    EXPECT_FALSE(FindShownWindow<ZMenu>());
}

TEST_F(SwitcherTest, TheMenuSetsOnlyTheValueThatItLists) {
    Stage stage;
    auto& switcher = stage.Place<ZSwitcher>({150, 20}, std::make_unique<ZValueList>(&shape, Names));
    const Counter edits(switcher.notifyEvent);
    hand.Click({switcher, 20, 10});
    Choose(2);
    EXPECT_EQ(switcher.GetContent().GetText(), "Square");
    hand.Key(switcher, ZKey::Enter);
    EXPECT_EQ(FindShownWindow<ZMenu>()->GetSelectedIndex(), 2) << "it opens at the present choice";
    EXPECT_EQ(FindShownWindow<ZMenu>()->GetFirstVisible(), 0);
    hand.Key(*FindShownWindow<ZMenu>(), ZKey::Escape);

    int other = 0;
    switcher.ShowValueMenu();
    switcher.SetValue(std::make_unique<ZValueList>(&other, Names));
    Choose(3);
    EXPECT_EQ(shape, 2);
    EXPECT_EQ(other, 0);
    EXPECT_EQ(edits.count, 1);
}

TEST_F(SwitcherTest, AnotherThreadNeverSeesANumberOutOfRange) {
    Stage stage;
    ZRelaxed<double> depth = 1;
    ZRelaxed<int> slot = 0;
    auto& switcher = stage.Place<ZSwitcher>({150, 20}, std::make_unique<ZValueList>(&shape, Names));
    auto& tracker = stage.Place<ZTracker>({150, 20}, std::make_unique<ZValuePercents>(&depth, 0, 1));
    auto& selector = stage.Place<ZSelector>({150, 20});
    selector.AddItems({"A", "B"});
    selector.SetSelected(&slot);

    int faults = 0;
    std::jthread audio([&](std::stop_token stop) {
        for (int i = 0; !stop.stop_requested(); ++i) {
            faults += depth > 1 || shape > 3 || slot > 1;
            if (i % 64 != 0) continue;
            depth = 1;
            shape = 3;
            slot = i / 64 % 2;
        }
    });
    for (int i = 0; i < 3000; ++i) {
        hand.Wheel(tracker, 3);
        hand.Wheel(switcher, 3);
        selector.SetSelected(5, true);
        RefreshAll({&tracker, &switcher, &selector});
    }
    audio = {};
    EXPECT_EQ(faults, 0);
}

struct SwitcherOnScreenTest : DesktopTest {};
INSTANTIATE_TEST_SUITE_P(, SwitcherOnScreenTest, testing::Bool());

TEST_P(SwitcherOnScreenTest, AClickOpensTheMenuAndAnotherChoosesOrCancels) {
    Stage stage;
    int shape = 0;
    auto& switcher = stage.Place<ZSwitcher>({150, 20}, std::make_unique<ZValueList>(&shape, Names));
    ASSERT_TRUE(TakesKeyboard(stage));
    Inject({switcher, 20, 10}, "click 1");
    ASSERT_TRUE(Becomes(FindShownWindow<ZMenu>));
    KeepPicture(PhotographScreen(), "switcher");
    Inject("mousemove 5 5 click 1");
    ASSERT_TRUE(Becomes([] { return !FindShownWindow<ZMenu>(); }));

    Inject({switcher, 40, 10}, "click 1");
    ASSERT_TRUE(Becomes(FindShownWindow<ZMenu>));
    ZMenu& menu = *FindShownWindow<ZMenu>();
    Inject({menu, 10, menu.GetItemRect(3).top + 4}, "click 1");
    EXPECT_TRUE(Becomes([&] { return shape == 3; }));
}

}  // namespace
