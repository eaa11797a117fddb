#include "gui/inputs/tab_set.h"

#include "gui/lists/menu/menu.h"
#include "tests/gui/controls/values/stage.h"

namespace {

class TabSetTest : public ControlTest {
protected:
    static ZTabSet& PlaceTabs(Stage& stage, int count, bool fitAll) {
        auto& tabs = stage.Place<ZTabSet>({300, 24}, fitAll);
        for (int i = 0; i < count; ++i) tabs.AddTab(ZString::FromInteger(i), nullptr, 40 + 5 * i);
        return tabs;
    }
};

TEST_F(TabSetTest, OnlyTheSelectedPageShows) {
    Stage stage;
    auto& tabs = stage.Place<ZTabSet>({300, 24});
    ZControl* pages[3];
    for (ZControl*& page : pages) tabs.AddTab("Page", page = &stage.Place<ZControl>({50, 50}));
    const auto shownPages = [&] { return pages[0]->visible + 2 * pages[1]->visible; };
    const Counter edits(tabs.notifyEvent);
    int index = 0;
    tabs.SetSelected(&index);
    EXPECT_EQ(shownPages(), 1);

    hand.Click({tabs, tabs.GetItemRect(1).left + 20, 12});
    EXPECT_EQ(shownPages(), 2);
    delete pages[2];
    hand.Key(tabs, ZKey::Right);
    EXPECT_EQ(index, 2);
    EXPECT_EQ(shownPages(), 0);

    index = -1;
    tabs.Refresh();
    DeliverPosted();
    EXPECT_EQ(shownPages(), 1);
    EXPECT_EQ(index, -1);
    EXPECT_EQ(edits.count, 2);
}

TEST_F(TabSetTest, TwoSetsMayWantTheSamePageOtherwise) {
    Stage stage;
    auto& page = stage.Place<ZControl>({50, 50});
    auto& first = stage.Place<ZTabSet>({300, 24});
    auto& second = stage.Place<ZTabSet>({300, 24});
    first.AddTab("Page", &page);
    for (ZControl* const shown : {static_cast<ZControl*>(nullptr), &page}) second.AddTab("Other", shown);
    EXPECT_FALSE(page.visible);
    second.SetSelected(1);
    EXPECT_TRUE(page.visible);
}

TEST_F(TabSetTest, TheShortcutsOfTheSelectedPageWorkOnTheTabs) {
    struct Page : ZControl {
        explicit Page(ZControl* parentControl, const ZString& pageId) : ZControl(parentControl, pageId) {
            shortcutEvent.AddHandler({.key = 'P'}, this, &Page::OnShortcut);
        }
        void OnShortcut(ZOnKeyboardShortcutParams&) { ++calls; }
        int calls = 0;
    };
    Stage stage;
    auto& tabs = stage.Place<ZTabSet>({300, 24});
    auto& page = stage.Place<Page>({50, 50});
    tabs.AddTab("With", &page);
    tabs.AddTab("Without");
    tabs.SetFocus();
    EXPECT_TRUE(hand.Key(tabs, 'P'));
    tabs.SetSelected(1);
    EXPECT_FALSE(hand.Key(tabs, 'P'));
    EXPECT_EQ(page.calls, 1);
}

TEST_F(TabSetTest, TabsThatDoNotFitScroll) {
    Stage stage;
    auto& tabs = PlaceTabs(stage, 8, false);
    ZControl& back = GetControl(tabs, "Down");
    ZControl& forward = GetControl(tabs, "Up");
    EXPECT_FALSE(back.enabled);
    const int cutOff = tabs.GetItemAt({tabs.bounds.right, 12});
    hand.Click(forward);
    EXPECT_EQ(tabs.GetItemRect(cutOff + 1).right, tabs.bounds.right);
    EXPECT_EQ(tabs.GetSelected(), 0);

    hand.Click(tabs, Hand::Right);
    ZMenu* menu = FindShownWindow<ZMenu>();
    ASSERT_TRUE(menu);
    menu->SetSelectedIndex(7);
    hand.Key(*menu, ZKey::Enter);
    EXPECT_EQ(tabs.GetItemRect(7).right, tabs.bounds.right);
    EXPECT_FALSE(forward.enabled);

    const int first = tabs.GetItemAt({tabs.bounds.left, 12});
    hand.Click(back);
    EXPECT_EQ(tabs.GetItemRect(first - 1).left, tabs.bounds.left);
}

TEST_F(TabSetTest, FittedTabsShareTheWidth) {
    Stage stage;
    auto& tabs = PlaceTabs(stage, 3, true);
    EXPECT_FALSE(GetControl(tabs, "Up").visible);
    EXPECT_EQ(tabs.GetItemRect(0).left, tabs.bounds.left);
    EXPECT_EQ(tabs.GetItemRect(2).right, tabs.bounds.right);
    EXPECT_NEAR(tabs.GetItemRect(0).Width(), tabs.GetItemRect(2).Width(), 1);
    tabs.equalWidths = false;
    EXPECT_NEAR(tabs.GetItemRect(0).Width() + 10, tabs.GetItemRect(2).Width(), 1);
    hand.Click(tabs, Hand::Right);
    EXPECT_FALSE(FindShownWindow<ZMenu>());
}

}  // namespace
