#include "gui/controls/layouts/layouts.h"

#include "tests/gui/controls/markup/markup.h"
#include "tests/support/thrown.h"

namespace {

using Size = ZControl::Size;
using Rects = std::vector<ZRect>;

// A control without a frame. If it is plastic, its height follows from its width, or the reverse, so that it
// always covers 1200 pixels.
class Block : public ZControl {
public:
    Block(ZControl* parentControl, const ZString& controlId) : ZControl(parentControl, controlId) {
        controlType = ZControlType::Empty;
        layoutRatioX = layoutRatioY = 0;
        layoutPlacement = ZAlignment::LeftTop;
    }
    void LoadFromXml(const ZXMLItem& item) override {
        ZControl::LoadFromXml(item);
        for (const auto& [key, field] :
             {std::pair{"w", &width}, {"h", &height}, {"rx", &layoutRatioX}, {"ry", &layoutRatioY}})
            *field = static_cast<int>(item.GetAttribute(key).ToInt64());
        minimalWidth = width;
        minimalHeight = height;
    }
    int ComputePlasticSize(bool, int size) override { return 1200 / std::max(size, 1); }
    uint8_t GetAdaptDirections() override { return BothDirections; }
};

// The expected figures assume a spacing of 4 pixels.
class LayoutTest : public ControlTest {
protected:
    ZControl& Build(const std::string& markup) {
        ZXmlLoader::Register<Block>("b");
        root = std::make_unique<ZControl>(nullptr);
        LoadMarkup(*root, "<root>" + markup + "</root>");
        for (ZLayout* layout : root->layouts) {
            std::vector<ZLayout*> parts{layout};
            if (auto* frame = dynamic_cast<ZLayoutCorner*>(layout))
                parts = {frame, &frame->leftStrip, &frame->topStrip, &frame->rightStrip, &frame->bottomStrip};
            for (ZLayout* part : parts)
                part->space += 4 - root->GetStyle().GetMetric(ZStdMetric::DefLayoutSpace);
        }
        return *root;
    }
    // Answers the rectangles of the visible children, and last the rectangle that stays free.
    Rects Arrange(ZRect rect = {0, 0, 199, 99}) {
        for (ZLayout* layout : root->layouts) rect = layout->Arrange(*root, rect);
        Rects rects;
        for (const ZControl* child : root->children)
            if (child->visible) rects.push_back(child->GetRectInParent());
        rects.push_back(rect);
        return rects;
    }
    template <typename Layout>
    Layout& GetLayout() {
        return dynamic_cast<Layout&>(*root->layouts[0]);
    }

    std::unique_ptr<ZControl> root;
};

TEST_F(LayoutTest, PlacesControlsAndHandsOnTheRest) {
    const struct {
        const char* markup;
        Rects expected;
    } cases[] = {
        // Docking
        {"<left><b w='40' h='10'/><b w='60' ry='1'/></left>",
         {{0, 0, 39, 9}, {0, 14, 59, 99}, {64, 0, 199, 99}}},
        {"<right><b w='40' ry='1'/></right><bottom><b h='10' rx='1'/></bottom>",
         {{160, 0, 199, 99}, {0, 90, 155, 99}, {0, 0, 155, 85}}},
        {"<top layoutspace='1'><b w='10' h='10' space='20'/><b w='10' h='30'/></top>",
         {{0, 0, 9, 9}, {35, 0, 44, 29}, {0, 35, 199, 99}}},
        {"<top><b w='10' h='10' visible='0'/></top>", {{0, 0, 199, 99}}},
        {"<top deflayoutborderx='6'><b w='10' h='10' layoutborderx='1'/><b w='10' h='10'/></top>",
         {{6, 0, 15, 9}, {32, 0, 41, 9}, {0, 14, 199, 99}}},
        {"<left><b plastic='1' ry='1'/></left>", {{0, 0, 11, 99}, {16, 0, 199, 99}}},
        {"<top><b w='10' h='40'/><b plastic='1'/></top>", {{0, 0, 9, 39}, {14, 0, 43, 39}, {0, 44, 199, 99}}},
        // Stacking
        {"<vertical><b rx='1' ry='9'/><b rx='1' ry='9'/><b rx='1' ry='9'/></vertical>",
         {{0, 0, 199, 29}, {0, 34, 199, 64}, {0, 69, 199, 99}, {}}},
        {"<horizontal><b rx='1' ry='1'/><b w='12' ry='1'/><b rx='2' ry='1'/></horizontal>",
         {{0, 0, 59, 99}, {64, 0, 75, 99}, {80, 0, 199, 99}, {}}},
        {"<vertical><b h='16' rx='1' ry='1' collapsed='1'/><b rx='1' ry='1'/></vertical>",
         {{0, 0, 199, 15}, {0, 20, 199, 99}, {}}},
        {"<horizontal><b h='5' rx='1'/><b h='5' rx='-1'/></horizontal>", {{0, 0, -1, 4}, {4, 0, 199, 4}, {}}},
        // Margins and pages
        {"<occupyborder x1='1' y1='2' x2='3' y2='4'/>", {{1, 2, 196, 95}}},
        {"<occupyborder x1='150' x2='150'/>", {{150, 0, 150, 99}}},
        {"<overlay><b visible='0'/><b rx='1' ry='1'/><b w='5' h='5'/></overlay>",
         {{0, 0, 199, 99}, {0, 0, 4, 4}, {}}},
        {"<overlay><b w='50' ry='1'/></overlay>", {{0, 0, 49, 99}, {53, 0, 199, 99}}},
        // Grids
        {"<grid columns='2'><b w='30' h='10'/><b h='20' rx='1'/><b w='50' h='10'/></grid>",
         {{0, 0, 29, 9}, {54, 0, 199, 19}, {0, 24, 49, 33}, {0, 38, 199, 99}}},
        {"<grid columns='3'><b w='20' h='10'/><b w='30' h='10'/><b h='10' rx='1'/><b w='81' h='10' "
         "hspan='2'/>"
         "</grid>",
         {{0, 0, 19, 9}, {40, 0, 69, 9}, {89, 0, 199, 9}, {0, 14, 80, 23}, {0, 28, 199, 99}}},
        {"<grid columns='2'><b w='20' h='10'/><b h='10' rx='1' hspan='3'/><b h='10' rx='1' vspan='2'/>"
         "<b w='5' h='10'/></grid>",
         {{0, 0, 19, 9}, {102, 0, 199, 9}, {0, 14, 97, 23}, {102, 14, 106, 23}, {0, 28, 199, 99}}},
        {"<grid rows='3' verticalfill='1'><b h='12' rx='1'/><b rx='1' ry='1'/><b rx='1' ry='3'/></grid>",
         {{0, 0, 199, 11}, {0, 16, 199, 35}, {0, 40, 199, 99}, {0, 104, 199, 99}}},
        {"<grid columns='0' rows='4'><b plastic='1'/></grid>", {{0, 0, 199, 5}, {0, 10, 199, 99}}},
        // Frames
        {"<corner><b w='10' rx='1' ry='1' target='LEFT'/></corner>", {{0, 0, 13, 99}, {18, 0, 199, 99}}},
        {"<corner><b w='10' rx='1' ry='1' target='right'/><b h='10' rx='1' ry='1' target='bottom'/>"
         "<b w='20' h='6' target='corner3'/></corner>",
         {{180, 0, 199, 81}, {0, 86, 175, 99}, {180, 90, 199, 95}, {0, 0, 175, 81}}},
    };
    for (const auto& [markup, expected] : cases) {
        Build(markup);
        EXPECT_EQ(Arrange(), expected) << markup;
    }
}

TEST_F(LayoutTest, AddsUpWhatItNeeds) {
    const struct {
        const char* markup;
        Size outer, inner, gaps;
        int directions;
    } cases[] = {
        {"<left><b w='40' h='10'/><b w='60' h='20'/></left>", {64, 0}, {0, 34}, {4, 0}, 0},
        {"<top><b w='10' h='10' rx='1' ry='1'/><b w='10' h='10' rx='3'/></top>", {0, 14}, {44, 0}, {0, 4}, 1},
        // The right strip lies below the top one, so its width and spacing are part of the 100 pixels above.
        {"<top><b w='100' h='10'/></top><right><b w='30' h='20' ry='1'/></right>", {34, 14}, {66, 20}, {}, 2},
        {"<top><b w='10' h='10' visible='0' rx='1'/></top>", {}, {}, {}, 0},
        {"<top><b w='10' h='10' collapsed='1'/></top>", {}, {}, {}, 0},
        {"<vertical><b w='30' h='10' rx='1'/><b plastic='1' ry='1'/></vertical>", {34, 0}, {0, 54}, {}, 3},
        {"<top><b w='100' h='10'/></top><occupyborder x1='1' y1='2' x2='3' y2='4'/>",
         {4, 20},
         {96, 6},
         {},
         0},
        {"<overlay><b w='10' h='50' visible='0'/><b w='30' h='10'/></overlay>", {}, {30, 50}, {}, 3},
        {"<grid columns='2'><b w='10' h='10' rx='1' ry='1'/><b w='10' h='20' rx='3'/><b w='5' h='5'/></grid>",
         {0, 33},
         {44, 0},
         {0, 4},
         1},
        {"<grid columns='2'><b w='10' h='10'/><b w='10' h='10' rx='1'/><b w='90' h='10' hspan='2'/></grid>",
         {0, 28},
         {94, 0},
         {0, 4},
         1},
        {"<corner><b w='10' h='30' ry='1' target='left'/><b w='20' h='6' target='corner0'/></corner>",
         {24, 10},
         {0, 30},
         {},
         2},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.markup);
        ZLayoutTotals totals;
        for (ZLayout* layout : Build(expected.markup).layouts) layout->ComputeMinimalSize(*root, totals);
        EXPECT_EQ(totals.outer, expected.outer);
        EXPECT_EQ(totals.inner, expected.inner);
        EXPECT_EQ(totals.GetGaps(), expected.gaps);
        EXPECT_EQ(root->GetAdaptDirections(), expected.directions);
    }
}

TEST_F(LayoutTest, AControlThatSharesCountsWithItsLeastOrItsPresentSize) {
    Build("<top><b w='10' h='10' rx='1'/></top>").children[0]->width = 70;
    ZLayoutTotals least, present;
    root->layouts[0]->ComputeMinimalSize(*root, least);
    root->layouts[0]->ComputeCurrentSize(*root, present);
    EXPECT_EQ(least.inner.x, 10);
    EXPECT_EQ(present.inner.x, 70);
}

TEST_F(LayoutTest, TheCursorOfAGridSurvivesRemovals) {
    Build("<grid columns='2'><b id='a'/><b id='b'/><b id='c'/></grid>");
    auto& grid = GetLayout<ZLayoutGrid>();
    const auto add = [&](const char* id) -> ZControl& {
        auto& block = grid.Add<Block>(id);
        block.width = block.height = 10;
        return block;
    };

    // The row of "c" is removed too: the next control begins that row anew, and covers no other control.
    delete &GetControl(*root, "c");
    add("d");
    EXPECT_EQ(grid.GetRowCount(), 2);
    EXPECT_EQ(grid.GetControls().Count(), 3);

    delete &GetControl(*root, "a");
    delete &GetControl(*root, "b");
    add("e");
    EXPECT_EQ(Arrange(), (Rects{{0, 0, 9, 9}, {14, 0, 23, 9}, {0, 14, 199, 99}}));

    grid.SetColumnCount(1);
    EXPECT_FALSE(GetControl(*root, "e").layoutPlaced);
    grid.SetCell(0, 0, &GetControl(*root, "e"));
    EXPECT_EQ(grid.GetRowCount(), 1);
    EXPECT_EQ(GetControl(*root, "d").ownerLayout, nullptr);

    grid.SetRowCount(0);
    add("f");
    EXPECT_EQ(grid.GetControls().Count(), 1);
    grid.SetColumnCount(1000);
    EXPECT_EQ(grid.GetColumnCount(), 32);
}

TEST_F(LayoutTest, ADestroyedControlLeavesEveryLayout) {
    Build("<corner><b w='9' h='9' target='corner1'/><b w='9' h='9' target='top'/></corner><top/><grid/>");
    for (ZControl* child : root->children)
        for (const int later : {1, 2}) root->layouts[later]->AddControl(child);
    EXPECT_EQ(GetLayout<ZLayoutCorner>().leftStrip.Add<Block>("").parent, root.get());
    while (!root->children.IsEmpty()) delete root->children[0];
    EXPECT_EQ(Arrange(), (Rects{{0, 0, 199, 99}}));
}

TEST_F(LayoutTest, RefusesWhatItCannotPlace) {
    const std::pair<const char*, const char*> cases[] = {
        {"<corner><b/></corner>", "Could not find required attribute (target)."},
        {"<corner><b target='middle'/></corner>", "Invalid target for corner layout."},
        {"<occupyborder><b/></occupyborder>",
         "Service \"add control to occupy-space layout\" is not implemented."},
    };
    for (const auto& [markup, message] : cases) {
        EXPECT_EQ(ThrownMessage([&] { Build(markup); }), message);
        EXPECT_FALSE(root->children[0]->layoutPlaced);
    }
    EXPECT_EQ(ThrownMessage([&] { root->layouts[0]->RemoveControl(root->children[0]); }),
              "Index out of range.");
}

TEST_F(LayoutTest, SwitchingPagesPlacesTheNewOneAndTakesTheFocusAlong) {
    ZWindow window(nullptr, "", "");
    LoadMarkup(window,
               "<w><overlay><panel><top><button id='first'/></top></panel>"
               "<panel visible='0'><top><button id='second'/></top></panel></overlay></w>");
    window.ShowWindow();
    ZControl &first = GetControl(window, "first"), &second = GetControl(window, "second");
    first.SetFocus();

    static_cast<ZLayoutSwitch*>(window.layouts[0])->Show(second.parent);
    EXPECT_FALSE(first.IsShown());
    EXPECT_EQ(second.parent->GetRectInParent(), first.parent->GetRectInParent());
    EXPECT_TRUE(second.HasFocus());
}

}  // namespace
