#include "gui/lists/tree/tree_control.h"

#include "gui/controls/scrolling/scroll_bar.h"
#include "gui/controls/style.h"
#include "tests/support/counter.h"
#include "tests/support/gui_fixture.h"
#include "tests/support/markup.h"

namespace {

constexpr int rowHeight = 20;

void ShowFourRows(ZTreeControlBase& tree) {
    tree.SetItemHeight(rowHeight);
    tree.autoSize = false;
    tree.width = 240;
    tree.height = tree.GetStyle().AddFrameSize(tree, true, 4 * rowHeight);
    tree.window->ShowWindow();
}

// The rows in view; the selected one has a star.
template <typename Tree>
std::string View(const Tree& tree) {
    std::string view;
    for (int row = 0; row < 4; ++row)
        if (const ZTreeItem* item = tree.GetItemAtY(tree.bounds.top + row * rowHeight))
            view += (row ? " " : "") + item->GetText().ToStdString() +
                    (item == tree.GetSelectedItem() ? "*" : "");
    return view;
}

class TreeTest : public ControlTest {
protected:
    void Show(const std::string& attributes = "") {
        window = std::make_unique<ZWindow>(nullptr, "", "Test");
        tree = &window->Add<ZTreeControl>("tree");
        tree->LoadFromXml(Markup("<treecontrol " + attributes + R"(><item text="r">
            <item text="a"><item text="a1"/><item text="a2" enabled="0"/></item>
            <item text="b" open="0" hascheckbox="0"><item text="b1"/><item text="b2"><item text="b21"/></item></item>
            <item text="c" check="2"/><item text="d"/></item></treecontrol>)"));
        ShowFourRows(*tree);
    }
    // Each name spells the path: "abc" lies in "ab", which lies in "a".
    ZTreeControlItem& Item(const ZString& name) const {
        ZTreeControlItem* item = tree->GetRoot();
        for (int length = 1; length <= name.Length(); ++length)
            item = item->FindChildByText(name.SubString(0, length));
        return *item;
    }
    // The offset counts from the item's check box, or from its content if it has none.
    Spot At(const ZString& name, int offset) const {
        const ZRect row = tree->GetItemRect(&Item(name));
        return {*tree, tree->GetCheckBoxRect(Item(name), row).left + offset, row.top + 1};
    }

    std::unique_ptr<ZWindow> window;
    ZTreeControl* tree = nullptr;
};

TEST_F(TreeTest, ItsLevelsGrowWithTheStyle) {
    const auto measureStep = [&] {
        Show();
        return At("a", 0).local.x - At("", 0).local.x;
    };
    const int usual = measureStep();
    context->defaultStyle->LoadSettings(Markup("<settings ResizeX=\"2\" ResizeY=\"2\"/>"));
    context->defaultStyle->LoadDefinition();
    EXPECT_EQ(measureStep(), 2 * usual);
    KeepPicture(*window, "tree_at_200");
}

TEST_F(TreeTest, KeysWalkThroughTheOpenItems) {
    Show();
    const std::pair<uint8_t, const char*> steps[] = {
        {ZKey::Up, "r* a a1 a2"},      {ZKey::PageDown, "a a1 a2 b*"},
        {ZKey::Enter, "a2 b* b1 b2"},  {ZKey::Up, "a2* b b1 b2"},
        {ZKey::End, "b2 b21 c d*"},    {ZKey::PageUp, "b1* b2 b21 c"},
        {ZKey::Up, "b* b1 b2 b21"},    {ZKey::Space, "a2 b* c d"},
        {ZKey::PageDown, "a2 b c d*"}, {ZKey::Home, "r* a a1 a2"},
        {ZKey::Enter, "r*"},
    };
    for (const auto& [key, view] : steps) {
        EXPECT_TRUE(hand.Key(*tree, key));
        EXPECT_EQ(View(*tree), view) << int{key};
    }
    EXPECT_FALSE(tree->scrollBar.enabled);
}

TEST_F(TreeTest, AHiddenRootIsNoRow) {
    Show("showroot=0");
    tree->GetRoot()->open = false;
    hand.Key(*tree, ZKey::Up);
    EXPECT_EQ(View(*tree), "a* a1 a2 b");
    hand.Wheel(*tree, -5);
    EXPECT_EQ(View(*tree), "a a1* a2 b");
    Counter scrolls(tree->onScroll);
    hand.Wheel(tree->scrollBar, -5);
    DeliverPosted();
    EXPECT_EQ(View(*tree), "a2 b c d");
    EXPECT_EQ(scrolls.count, 1);
}

TEST_F(TreeTest, BoxesAndButtonsLeaveTheSelectionAlone) {
    Show("itemchecks=1");
    Counter selections(tree->onSelect), checks(tree->onItemCheck), openings(tree->onItemOpen);
    hand.Click(At("a1", 60));
    hand.Click(At("a", 3));
    hand.Click(At("a2", 3));
    EXPECT_EQ(std::pair(Item("a").check, Item("a2").check), (std::pair<uint8_t, uint8_t>(1, 0)));
    ZCursor* own = nullptr;
    for (const auto& [offset, cursor] :
         {std::pair(-8, ZStdCursor::Link), {3, ZStdCursor::Link}, {60, ZStdCursor::Arrow}})
        EXPECT_EQ(tree->GetCursor(At("a", offset).local.x, At("a", offset).local.y, own), cursor);

    hand.Click(At("a", -8));
    EXPECT_EQ(View(*tree), "r a* b c");
    hand.Click(At("c", 3));
    EXPECT_EQ(Item("c").check, ZItem::Unchecked);
    EXPECT_EQ((std::array{selections.count, checks.count, openings.count}), (std::array{1, 2, 1}));
    hand.DoubleClick(At("b", 60));
    EXPECT_EQ(View(*tree), "a b* b1 b2");
}

TEST_F(TreeTest, AClosedAncestorOfTheFirstRowTakesItsPlace) {
    Show();
    Item("b").open = true;
    tree->SetFirstVisibleItem(&Item("a2"));
    tree->ToggleOpen(Item("a"));
    EXPECT_EQ(View(*tree), "a b b1 b2");
}

TEST_F(TreeTest, RemovedItemsAreForgotten) {
    Show();
    Counter checks(tree->onItemCheck);
    tree->SetSelectedItem(&Item("b21"));
    tree->SetFirstVisibleItem(&Item("b21"));
    tree->ToggleCheck(Item("b21"));
    Item("b").RemoveChildAt(Item("b2").GetIndex());
    tree->GetRoot()->RemoveChildAt(0);
    tree->Refresh();
    DeliverPosted();
    EXPECT_EQ(View(*tree), "b* b1 c d");
    EXPECT_EQ(checks.count, 0);
    EXPECT_THROW(Item("b").RemoveChildAt(1), ZException);

    window->shown = false;
    tree->SetRoot(std::make_unique<ZTreeControlItem>("new"));
    EXPECT_EQ(View(*tree), "new*");
}

TEST_F(TreeTest, AStateBringsBackOpenItemsChecksSelectionAndView) {
    Show("itemchecks=1");
    tree->ToggleCheck(Item("a1"));
    tree->ToggleOpen(Item("a"));
    tree->SetSelectedItem(&Item("b21"));
    tree->MakeItemVisible(&Item("b21"));
    ZXMLItem state;
    ASSERT_TRUE(tree->SaveState(state));

    Show("itemchecks=1");
    tree->LoadState(state);
    EXPECT_EQ(View(*tree), "b2 b21* c d");
    EXPECT_FALSE(Item("a").open);
    EXPECT_EQ(Item("a1").check, ZItem::Checked);
    EXPECT_EQ(Item("c").check, ZItem::Checked);

    Item("b2").DeleteChildren();
    tree->LoadState(state);
    EXPECT_EQ(tree->GetSelectedItem(), &Item("b2"));
    Counter selections(tree->onSelect);
    tree->LoadState(ZXMLItem());
    DeliverPosted();
    EXPECT_EQ(View(*tree), "r*");
    EXPECT_EQ(selections.count, 1);
}

TEST_F(TreeTest, TheLastMarkedItemIsSelectedAndInView) {
    ZWindow dialog(nullptr, "", "Test");
    auto& loaded = dialog.Add<ZTreeControl>("tree");
    loaded.LoadFromXml(Markup(R"(<treecontrol><item text="r"><item text="a" selected="1"/><item text="b"/>
        <item text="c"/><item text="d"><item text="e" selected="1"/></item></item></treecontrol>)"));
    ShowFourRows(loaded);
    EXPECT_EQ(View(loaded), "b c d e*");

    ZXMLItem usage;
    loaded.DescribeUsage(usage);
    EXPECT_EQ(usage.GetAttribute("controlname"), "Tree-control");
    EXPECT_EQ(usage.GetSubItemCount(), 5);
}

// Endless: below each lie two more.
struct Branch : ZTreeItemT<Branch> {
    Branch(const ZString& branchName, int& listingCount) : name(branchName), listings(listingCount) {
        MakeLazy();
    }
    ZContent GetContent() const override { return name; }
    void LoadChildren() override {
        ++listings;
        for (const char* side : {"l", "r"}) NewChild(name + side, listings);
    }

    ZString name;
    int& listings;
};

TEST_F(TreeTest, LazyItemsAreListedWhenTheyOpenAndDroppedWhenTheyClose) {
    int listings = 0;
    ZWindow dialog(nullptr, "", "Test");
    auto& lazy = dialog.Add<ZTreeControlT<Branch>>("tree");
    lazy.itemChecks = true;
    lazy.SetRoot(std::make_unique<Branch>("x", listings));
    ShowFourRows(lazy);
    Photograph(lazy);
    EXPECT_EQ(listings, 0);

    for (const uint8_t key : {ZKey::Enter, ZKey::Down, ZKey::Enter, ZKey::Down}) hand.Key(lazy, key);
    ZXMLItem state;
    lazy.SaveState(state);
    EXPECT_EQ(listings, 2);
    lazy.ToggleOpen(*lazy.GetRoot());
    EXPECT_EQ(View(lazy), "x*");
    lazy.LoadState(state);
    EXPECT_EQ(View(lazy), "x xl xll* xlr");
    EXPECT_EQ(listings, 4);
}

}  // namespace
