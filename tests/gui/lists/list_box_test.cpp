#include "gui/lists/list_box/list_box.h"

#include "gui/controls/scrolling/scroll_bar.h"
#include "gui/controls/style.h"
#include "gui/lists/row_drawing.h"
#include "tests/support/counter.h"
#include "tests/support/gui_fixture.h"
#include "tests/support/markup.h"

namespace {

// A letter, in a row of any height.
struct Letter : ZStringListBoxItem {
    explicit Letter(char letter) : ZStringListBoxItem(ZString::FromChar(letter)) {}
    int MeasureHeight(ZDrawer&, int) const override { return rowHeight; }
    int rowHeight = 20;
};

class ListBoxTest : public ControlTest {
protected:
    // The letters from "a" on, in 100 pixels: five rows unless the attributes say otherwise.
    void Show(int count, const std::string& attributes = "") {
        window = std::make_unique<ZWindow>(nullptr, "", "Test");
        list = &window->Add<ZListBoxT<Letter>>("list");
        list->SetItemHeight(20);
        list->LoadFromXml(Markup("<listbox " + attributes + " />"));
        list->autoSize = false;
        list->width = 240;
        list->height = list->GetStyle().AddFrameSize(*list, true, 100);
        for (int i = 0; i < count; ++i) list->NewItem('a' + i);
        window->ShowWindow();
    }
    Spot Row(int index) const {
        const ZRect row = list->GetItemRect(index);
        return {*list, row.right - 5, row.top + 5};
    }
    Spot Box(int index) const {
        const ZRect box = list->GetCheckBoxRect(index);
        return {*list, box.left + 2, box.top + 2};
    }
    template <typename Condition>
    std::string Letters(Condition condition) const {
        std::string letters;
        for (int i = 0; i < list->GetItemCount(); ++i)
            if (std::invoke(condition, list->GetItem(i))) letters += list->GetItem(i)->text.ToStdString();
        return letters;
    }
    std::string Order() const { return Letters(&Letter::enabled); }
    std::string Selected() const { return Letters(&Letter::selected); }
    std::string Checked() const { return Letters(&Letter::check); }

    std::unique_ptr<ZWindow> window;
    ZListBoxT<Letter>* list = nullptr;
};

TEST_F(ListBoxTest, AClickSelectsOnceAndBelowTheRowsTakesTheLast) {
    Show(3);
    Counter selections(list->onSelect), doubleClicks(list->mouseEvents[ZControl::LeftDoubleClick]);
    hand.DoubleClick(Row(1));
    EXPECT_EQ(list->GetSelectedItem()->text, "b");
    EXPECT_EQ(selections.count, 1);
    EXPECT_EQ(doubleClicks.count, 1);
    hand.Click({*list, 30, list->bounds.bottom});
    EXPECT_EQ(list->GetSelectedIndex(), 2);
}

TEST_F(ListBoxTest, KeysAndWheelMoveTheCurrentItemAndTheView) {
    struct Step {
        uint8_t key;
        int current, firstVisible;
    };
    const std::pair<const char*, std::vector<Step>> cases[] = {
        {"",
         {{ZKey::Up, 0, 0},
          {ZKey::Right, 0, 0},
          {ZKey::PageDown, 5, 1},
          {ZKey::Down, 6, 2},
          {ZKey::End, 22, 18},
          {ZKey::Up, 21, 18},
          {ZKey::PageDown, 21, 18},
          {ZKey::PageUp, 16, 16},
          {ZKey::Home, 0, 0}}},
        {"columncount=2",
         {{ZKey::Down, 2, 0},
          {ZKey::Right, 3, 0},
          {ZKey::PageDown, 13, 4},
          {ZKey::End, 22, 14},
          {ZKey::Left, 21, 14},
          {ZKey::PageUp, 11, 10}}},
        {"columncount=2 itemheight=0",
         {{ZKey::Down, 1, 0},
          {ZKey::Right, 6, 0},
          {ZKey::Right, 10, 1},
          {ZKey::Left, 5, 1},
          {ZKey::Left, 1, 1},
          {ZKey::End, 22, 13}}},
    };
    for (const auto& [attributes, steps] : cases) {
        Show(23, attributes);
        for (const Step& step : steps) {
            EXPECT_TRUE(hand.Key(*list, step.key));
            EXPECT_EQ(std::pair(list->GetSelectedIndex(), list->GetFirstVisible()),
                      std::pair(step.current, step.firstVisible))
                << attributes << ", key " << int{step.key};
            EXPECT_EQ(list->scrollBar.GetPosition(), step.firstVisible);
        }
    }
    Show(23, "columncount=2");
    hand.Wheel(Row(0), -3);
    EXPECT_EQ(list->GetSelectedIndex(), 6);
}

TEST_F(ListBoxTest, TheBarScrollsWholeRowsAndKeepsTheLastPageFull) {
    Show(23, "computecolumncount=1 columnwidth=70");
    ASSERT_EQ(list->GetColumnCount(), 3);
    Counter scrolls(list->onScroll);
    hand.Wheel(list->scrollBar, -1);
    EXPECT_EQ(list->GetFirstVisible(), 3);
    hand.Wheel(list->scrollBar, -99);
    EXPECT_EQ(list->GetFirstVisible(), 9);
    EXPECT_EQ(list->GetSelectedIndex(), 0);
    DeliverPosted();
    EXPECT_EQ(scrolls.count, 2);

    while (list->GetItemCount() > 15) list->RemoveItemAt(0);
    EXPECT_EQ(list->GetFirstVisible(), 0);
    EXPECT_FALSE(list->scrollBar.enabled);
}

TEST_F(ListBoxTest, RowsOfTheirOwnHeight) {
    Show(6, "itemheight=0");
    for (int index = 0; const int height : {30, 0, 50, 40, 70, 10})
        list->GetItem(index++)->rowHeight = height;
    list->Refresh();
    EXPECT_EQ(list->GetItemRect(2).top, list->bounds.top + 31);
    EXPECT_TRUE(list->GetItemRect(4).IsEmpty());

    // A click on the row that is cut off brings it into view.
    hand.Click(Row(3));
    EXPECT_EQ(std::pair(list->GetSelectedIndex(), list->GetFirstVisible()), std::pair(3, 1));
    hand.Key(*list, ZKey::Down);
    EXPECT_EQ(list->GetFirstVisible(), 4);
    list->GetItem(3)->rowHeight = 20;
    list->Refresh();
    EXPECT_EQ(list->GetFirstVisible(), 3);
}

// If a text wrapped only when it is drawn, its last line would be cut off.
TEST_F(ListBoxTest, RowsAreMeasuredForTheWidthInWhichTheyAreDrawn) {
    struct Note : Letter {
        using Letter::Letter;
        int MeasureHeight(ZDrawer&, int width) const override {
            measuredWidth = width;
            return rowHeight;
        }
        mutable int measuredWidth = 0;
    };
    struct Notes : ZListBoxT<Note> {
        using ZListBoxT::ZListBoxT;
        void DrawItemContent(ZDrawer& drawer, const ZRect& rect, int index) override {
            drawnWidth = ZInsetRow(rect).Width();
            ZListBoxT::DrawItemContent(drawer, rect, index);
        }
        int drawnWidth = 0;
    };
    for (const char* attributes : {"", "columncount=2", "itemchecks=1"}) {
        ZWindow dialog(nullptr, "", "Test");
        auto& notes = dialog.Add<Notes>("notes");
        notes.LoadFromXml(Markup("<listbox itemheight=0 " + std::string(attributes) + " />"));
        notes.NewItem('a');
        dialog.ShowWindow();
        Photograph(notes);
        EXPECT_GT(notes.drawnWidth, 0);
        EXPECT_EQ(notes.GetItem(0)->measuredWidth, notes.drawnWidth) << attributes;
    }
}

TEST_F(ListBoxTest, MultipleSelection) {
    Show(5, "multiselect=1");
    Counter selections(list->onSelect);
    EXPECT_EQ(Selected(), "a");
    constexpr uint8_t control = ZModifier::Control, shift = ZModifier::Shift;
    const struct {
        int row;
        uint8_t modifiers;
        const char* selected;
    } clicks[] = {{1, 0, "b"},      {1, 0, "b"},         {3, control, "bd"},           {4, shift, "de"},
                  {2, shift, "cd"}, {0, control, "acd"}, {1, control | shift, "abcd"}, {2, control, "abd"}};
    for (const auto& click : clicks) {
        hand.modifiers = click.modifiers;
        hand.Click(Row(click.row));
        EXPECT_EQ(Selected(), click.selected);
        EXPECT_EQ(selections.Take(), 1);
    }
    hand.modifiers = 0;
    hand.Key(*list, 'A', control);
    hand.Key(*list, ZKey::Enter);
    EXPECT_EQ(Selected(), "abde");

    hand.Click(Row(4));
    list->RemoveItemAt(4);
    list->RemoveItemAt(3);
    hand.Key(*list, ZKey::Home, shift);
    EXPECT_EQ(Selected(), "abc");
}

TEST_F(ListBoxTest, CheckBoxes) {
    Show(5, "itemchecks=1");
    std::string reported;
    list->onItemCheck.AddHandler(
        list, [&](ZOnItemParams<Letter*>& params) { reported += params.item->text.ToStdString(); });
    list->GetItem(1)->check = ZItem::Grayed;
    list->GetItem(2)->enabled = false;
    list->GetItem(3)->hasCheckBox = false;
    for (const int index : {1, 2, 4}) hand.Click(Box(index));
    EXPECT_FALSE(hand.Key(*list, ZKey::Space));
    hand.Key(*list, ZKey::Enter);
    EXPECT_EQ(Checked(), "ae");
    EXPECT_EQ(reported, "bea");
    ZCursor* own = nullptr;
    for (const auto& [index, cursor] :
         {std::pair(0, ZStdCursor::Link), {2, ZStdCursor::No}, {3, ZStdCursor::Arrow}})
        EXPECT_EQ(list->GetCursor(Box(index).local.x, Box(index).local.y, own), cursor);

    Counter enters(list->onEnter);
    hand.Click(Box(3));
    hand.Key(*list, ZKey::Enter);
    EXPECT_EQ(enters.count, 1);

    list->multiSelect = true;
    list->SelectAll(true);
    hand.Click(Box(2));
    EXPECT_EQ(Checked(), "abde");

    reported.clear();
    list->SetItemCheck(0, ZItem::Unchecked, true);
    list->SetItemCheck(1, ZItem::Unchecked, true);
    list->RemoveItemAt(0);
    DeliverPosted();
    EXPECT_EQ(reported, "b");
}

TEST_F(ListBoxTest, DraggingReordersUntilTheButtonOrTheCaptureGoes) {
    Show(5, "itemmovable=1");
    Counter steps(list->onItemsMove), ends(list->onItemsMoved);
    hand.Drag(Row(0), Row(3));
    EXPECT_EQ(Order(), "bcdae");
    hand.Press(Row(4));
    hand.Move(Row(3));
    window->OnCaptureLost();
    hand.Move(Row(0));
    EXPECT_EQ(Order(), "bcdea");
    EXPECT_EQ(std::pair(steps.count, ends.count), std::pair(2, 2));
}

TEST_F(ListBoxTest, APressOnACheckBoxDragsNothing) {
    Show(5, "itemmovable=1 itemchecks=1");
    hand.Drag(Box(0), Box(1));
    EXPECT_EQ(Order(), "abcde");
    EXPECT_EQ(Checked(), "a");
}

TEST_F(ListBoxTest, DraggedSelectionsPileUpAtTheEnds) {
    const struct {
        int other, from, to;
        const char* order;
    } cases[] = {{1, 4, 2, "baecd"}, {1, 3, 0, "bdace"}, {3, 0, 3, "bcead"}};
    for (const auto& test : cases) {
        Show(5, "itemmovable=1 multiselect=1");
        hand.Click(Row(test.other));
        list->SetSelectedIndex(test.from);
        list->SetItemSelected(test.from, true);
        hand.Drag(Row(test.from), Row(test.to));
        EXPECT_EQ(Order(), test.order);
    }
}

TEST_F(ListBoxTest, AStateFindsItsItemsByTheirTexts) {
    Show(20, "itemchecks=1 multiselect=1");
    list->SetItemCheck(1, ZItem::Grayed);
    list->SetItemCheck(19, ZItem::Checked);
    list->SetItemSelected(2, true);
    list->SetSelectedIndex(3);
    ZXMLItem state;
    ASSERT_TRUE(list->SaveState(state));

    Show(5, "itemchecks=1 multiselect=1");
    list->RemoveItemAt(0);
    list->SetItemCheck(3, ZItem::Checked);
    list->GetItem(1)->text = "C";
    list->LoadState(state);
    EXPECT_EQ(list->GetSelectedItem()->text, "d");
    EXPECT_EQ(Selected(), "C");
    EXPECT_EQ(Checked(), "b");
    EXPECT_EQ(list->GetItem(0)->check, ZItem::Grayed);
    EXPECT_FALSE(list->scrollBar.enabled);
}

TEST_F(ListBoxTest, TwoListsShowTheSameItems) {
    Show(5);
    auto& other = window->Add<ZListBoxT<Letter>>("other");
    other.ShareItems(*list);
    other.SetSelectedIndex(4);
    list->RemoveItem(list->GetItem(2));
    EXPECT_EQ(other.GetSelectedItem(), nullptr);
    delete list;
    other.Refresh();
    EXPECT_EQ(other.GetSelectedItem()->text, "e");
}

TEST_F(ListBoxTest, MarkupHoldsItemsAndHelpFollowsTheOptions) {
    ZWindow dialog(nullptr, "", "Test");
    auto& loaded = dialog.Add<ZListBox>("list");
    Counter selections(loaded.onSelect);
    loaded.LoadFromXml(Markup(R"(<listbox multiselect="1" itemmovable="1" selected="2">
        <item text="one" check="7"/><item text="two" selected="1" enabled="0" hascheckbox="0"/><item/>
        </listbox>)"));
    DeliverPosted();
    ASSERT_EQ(loaded.GetItemCount(), 3);
    EXPECT_EQ(loaded.GetItem(0)->check, 3);
    EXPECT_FALSE(loaded.GetItem(1)->enabled || loaded.GetItem(1)->hasCheckBox);
    EXPECT_EQ(loaded.GetFirstSelectedIndex(), 1);
    EXPECT_EQ(loaded.GetSelectedIndex(), 2);
    EXPECT_EQ(loaded.FindItemByText("TWO"), 1);
    EXPECT_EQ(loaded.FindItemByText(""), -1);
    EXPECT_EQ(selections.count, 0);

    ZXMLItem usage;
    loaded.DescribeUsage(usage);
    EXPECT_EQ(usage.GetAttribute("controlname"), "Multi-selection listbox");
    EXPECT_EQ(usage.GetSubItemCount(), 7);
}

TEST(SortItemsTest, IgnoresCaseAndKeepsEqualNamesInOrder) {
    Letter b('b'), upperA('A'), c('C'), a('a');
    ZList<Letter*> items{&b, &upperA, &c, &a};
    ZSortItemsByName(items, &Letter::text);
    EXPECT_EQ(items, (ZList<Letter*>{&upperA, &a, &b, &c}));
}

}  // namespace
