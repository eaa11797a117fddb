#include "gui/lists/menu/menu_bar.h"

#include "gui/controls/layouts/layout_strips.h"
#include "tests/gui/lists/menu_fixture.h"
#include "tests/support/counter.h"

namespace {

class MenuBarTest : public ControlTest {
protected:
    void SetUp() override {
        ControlTest::SetUp();
        window = std::make_unique<ZWindow>(nullptr, "", "Test");
        bar = &window->AddLayout<ZLayoutTop>().Add<ZMenuBar>("bar");
        bar->LoadFromXml(Markup(R"(<menubar><item text="File"><item text="Load" id="1"/></item>
            <item text="Edit"><item text="Copy" id="2"/></item><item text="About"/></menubar>)"));
        bar->onMenu.AddHandler(bar, [this](ZOnMenuParams& params) { choices.push_back(params); });
        window->ShowWindow();
    }
    Spot Caption(int index) const { return {*bar, bar->GetItemRect(index).left + 10, 5}; }
    ZMenu& Menu(int index) const { return *bar->GetItem(index)->GetMenu(); }
    std::pair<int, int> GetState() const { return {bar->GetActive(), CountOpenMenus()}; }

    std::unique_ptr<ZWindow> window;
    ZMenuBar* bar = nullptr;
    std::vector<ZOnMenuParams> choices;
};

TEST_F(MenuBarTest, OnceOpenItShowsEachMenuThatTheMouseReaches) {
    hand.Move(Caption(1));
    EXPECT_EQ(GetState(), std::pair(1, 0));
    hand.Click(Caption(0));
    hand.Move(Caption(2));
    EXPECT_EQ(GetState(), std::pair(2, 0));
    hand.Move(Caption(1));
    EXPECT_EQ(GetState(), std::pair(1, 1));
    EXPECT_EQ((ZControl::Point{Menu(1).x, Menu(1).y}),
              bar->ToScreen({bar->GetItemRect(1).left, bar->height}));

    hand.Click(Row(Menu(1), 0));
    EXPECT_EQ(GetState(), std::pair(-1, 0));
    ASSERT_EQ(choices.size(), 1u);
    EXPECT_EQ(choices[0].menu, &Menu(1));
    EXPECT_EQ(choices[0].item, Menu(1).GetItem(0));
    hand.Click(Caption(0));
    hand.Click(Caption(0));
    EXPECT_EQ(GetState(), std::pair(0, 0));
}

TEST_F(MenuBarTest, KeysMoveFromMenuToMenu) {
    const struct {
        uint8_t key;
        int active, openMenus;
    } steps[] = {{ZKey::Left, 0, 0},  {ZKey::Enter, 0, 1}, {ZKey::Left, 0, 1}, {ZKey::Right, 1, 1},
                 {ZKey::Right, 2, 0}, {ZKey::Right, 2, 0}, {ZKey::Left, 1, 1}, {ZKey::Escape, 1, 0},
                 {ZKey::Left, 0, 0},  {ZKey::Enter, 0, 1}};
    for (const auto& step : steps) {
        ZControl* const menu = FindShownWindow<ZMenu>();
        hand.Key(menu ? *menu : *bar, step.key);
        EXPECT_EQ(GetState(), std::pair(step.active, step.openMenus)) << int{step.key};
    }
    bar->DispatchEvent({.type = ZSystemEvent::FocusLost});
    hand.Move(Caption(1));
    EXPECT_EQ(GetState(), std::pair(1, 0));
    EXPECT_TRUE(choices.empty());
}

TEST_F(MenuBarTest, AnItemWithoutAMenuIsACommandEvenWhenDisabled) {
    ZMenuBar::Item& item = *bar->GetItem(2);
    Counter clicks(item.onClick);
    auto lent = std::make_unique<ZMenu>();
    item.SetMenu(lent.get());
    item.enabled = false;
    hand.Click(Caption(2));
    EXPECT_EQ(CountOpenMenus(), 0);
    lent.reset();
    hand.Click(Caption(2));
    EXPECT_EQ(clicks.count, 1);
    ASSERT_EQ(choices.size(), 1u);
    EXPECT_EQ(choices[0].menu, nullptr);
    EXPECT_EQ(choices[0].item, &item);
}

TEST_F(MenuBarTest, ALentMenuOutlivesTheBar) {
    ZMenu lent;
    bar->GetItem(2)->SetMenu(&lent);
    hand.Click(Caption(2));
    ASSERT_TRUE(lent.IsOpen());
    delete bar;
    EXPECT_EQ(CountOpenMenus(), 0);
}

}  // namespace
