#include "gui/controls/scrolling/scroll_bar.h"
#include "tests/gui/lists/menu_fixture.h"
#include "tests/support/counter.h"

namespace {

using MenuTest = ControlTest;

TEST_F(MenuTest, KeysPassOverWhatCannotBeChosen) {
    ZMenu menu;
    FillMenu(menu);
    menu.AddSeparator();
    menu.Show(nullptr);
    const struct {
        uint8_t key;
        int current, openMenus;
    } steps[] = {{ZKey::Down, 3, 2}, {ZKey::Enter, 3, 2}, {ZKey::Down, 4, 1}, {ZKey::Down, 4, 1},
                 {ZKey::Up, 3, 2},   {ZKey::Up, 0, 1},    {ZKey::Left, 0, 1}, {ZKey::End, 4, 1}};
    for (const auto& step : steps) {
        hand.Key(menu, step.key);
        EXPECT_EQ(std::pair(menu.GetSelectedIndex(), CountOpenMenus()),
                  std::pair(step.current, step.openMenus));
    }
    hand.Key(menu, ZKey::Space);
    EXPECT_EQ(menu.chosenValue, 6);
    EXPECT_EQ(CountOpenMenus(), 0);
}

TEST_F(MenuTest, AChoiceInASubMenuEndsTheWholeChain) {
    ZMenu menu;
    FillMenu(menu);
    ZMenu& deepest = Below(Below(menu, 3), 1);
    Counter ends(menu.closeEvent), choices(deepest.GetItem(1)->onChoose);
    menu.Show(nullptr);
    for (const int index : {1, 2}) hand.Click(Row(menu, index));
    hand.Move(Row(menu, 3));
    EXPECT_EQ(Below(menu, 3).x, menu.x + menu.width);
    EXPECT_EQ(Below(menu, 3).y, menu.y + menu.GetItemRect(3).top);
    hand.Move(Row(Below(menu, 3), 1));
    EXPECT_EQ(CountOpenMenus(), 3);
    hand.Click(Row(deepest, 1));
    EXPECT_EQ(menu.chosenItem, deepest.GetItem(1));
    EXPECT_EQ((std::array{menu.chosenValue, ends.count, choices.count, CountOpenMenus()}),
              (std::array{5, 1, 1, 0}));

    // The row with the sub-menu is the current one already.
    menu.Show(nullptr);
    EXPECT_EQ(CountOpenMenus(), 1);
    hand.Move(Row(menu, 3));
    ASSERT_EQ(CountOpenMenus(), 2);
    hand.Key(Below(menu, 3), ZKey::Escape);
    EXPECT_EQ(menu.chosenItem, nullptr);
    EXPECT_EQ((std::array{menu.chosenValue, ends.count, CountOpenMenus()}), (std::array{-1, 2, 0}));
}

TEST_F(MenuTest, ASubMenuThatHasNoRoomAtTheRightOpensAtTheLeft) {
    const ZRect screen = ZControl::GetWorkArea(nullptr);
    ZWindow target(nullptr, "", "Test");
    ZMenu menu;
    FillMenu(menu);
    menu.ShowAt({screen.right - 5, screen.top}, target);
    hand.Move(Row(menu, 3));
    EXPECT_EQ(Below(menu, 3).x + Below(menu, 3).width, menu.x);
    EXPECT_EQ(Below(menu, 3).y, menu.y + menu.GetItemRect(3).top);
    menu.HideChain();
}

TEST_F(MenuTest, AModalOneAnswersWhetherSomethingWasChosen) {
    struct Named : ZMenuItem {
        using ZMenuItem::ZMenuItem;
    };
    ZMenuT<Named> menu;
    Named& first = menu.NewItem("Title", "Description", ZStdIcon::Eye, 0);
    menu.NewItem("Nothing", -1);
    WhenDialogOpens([&](ZControl&) { hand.Click(Row(menu, 0)); });
    EXPECT_EQ(menu.ShowModal(nullptr), 1);
    EXPECT_EQ(menu.GetChosenItem(), &first);
    WhenDialogOpens([&](ZControl&) { hand.Click(Row(menu, 1)); });
    EXPECT_EQ(menu.ShowModal(nullptr), 2);
    WhenDialogOpens([&](ZControl&) { menu.DispatchEvent({.type = ZSystemEvent::Activation}); });
    EXPECT_EQ(menu.Choose(nullptr), nullptr);
}

TEST_F(MenuTest, AllRowsAreAsHighAsTheHighestAndMakeRoomForCheckMarks) {
    ZMenu menu;
    menu.NewItem("Plain", 0).check = ZItem::Checked;
    menu.NewItem("With an icon", ZStdIcon::Play, 1);
    menu.Show(nullptr);
    const ZRect before = menu.GetItemRect(0);
    menu.itemChecks = true;
    menu.Show(nullptr);
    EXPECT_GT(menu.GetItemRect(0).Width(), before.Width() + menu.GetCheckBoxRect(0).Width());

    menu.AddSeparator();
    menu.NewItem("Title", "What it does, in a few words", ZStdIcon::Eye, 2);
    menu.Show(nullptr);
    EXPECT_GT(menu.GetItemRect(0).Height(), before.Height());
    EXPECT_EQ(menu.GetItemRect(3).bottom, menu.bounds.bottom);
    KeepPicture(menu, "menu_rows");
}

TEST_F(MenuTest, ManyRowsTakeMoreColumnsAndNeverLeaveTheWorkArea) {
    const ZRect screen = ZControl::GetWorkArea(nullptr);
    ZWindow target(nullptr, "", "Test");
    ZMenu menu;
    for (const int count : {100, 2000, 3}) {
        menu.RemoveAllItems();
        for (int i = 0; i < count; ++i) menu.NewItem(ZFormat("Choice number {0}", i), i);
        menu.ShowAt({screen.right - 5, screen.bottom - 5}, target);
        const ZRect place = ZRect::At({menu.x, menu.y}, menu.GetSize());
        EXPECT_EQ(ZRect().Intersect(place, screen), place) << count;
        EXPECT_EQ(menu.GetColumnCount() > 1, count > 3);
        EXPECT_EQ(menu.scrollBar.visible, count == 2000);
        EXPECT_EQ(menu.GetItemRect(count - 1).IsEmpty(), count == 2000);
        EXPECT_GE(menu.GetItemRect(0).Width(), menu.ComputeContentSize().x / menu.GetColumnCount());
        if (count == 3) EXPECT_LT(menu.height, 150);
        KeepPicture(menu, "menu" + std::to_string(count));

        hand.Key(menu, ZKey::Right);
        hand.Key(menu, ZKey::Down);
        EXPECT_EQ(menu.GetSelectedIndex(), count > 3 ? menu.GetColumnCount() + 1 : 1);
        menu.HideChain();
    }
}

TEST_F(MenuTest, AnyOfAChainMayBeDeletedWhileItIsOpen) {
    auto owner = std::make_unique<ZWindow>(nullptr, "", "Test");
    auto lent = std::make_unique<ZMenu>();
    ZMenu menu;
    FillMenu(menu);
    menu.GetItem(0)->SetSubMenu(lent.get());
    menu.GetItem(4)->SetSubMenu(&menu);
    menu.Show(owner.get());
    hand.Move(Row(menu, 0));
    lent.reset();
    EXPECT_EQ(menu.GetItem(0)->GetSubMenu(), nullptr);
    hand.Move(Row(menu, 3));
    menu.RemoveItemAt(3);
    hand.Move(Row(menu, 3));
    EXPECT_EQ(CountOpenMenus(), 1);
    owner.reset();
    EXPECT_FALSE(menu.IsOpen());
}

}  // namespace
