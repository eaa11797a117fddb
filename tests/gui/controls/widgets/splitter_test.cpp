#include "gui/controls/widgets/splitter.h"

#include "gui/controls/style.h"
#include "tests/gui/controls/values/stage.h"

namespace {

// Two columns of the weights 1 and 3 and two equal rows, in 400 x 200 pixels. The last cell is empty.
class SplitterTest : public ControlTest {
protected:
    void SetUp() override {
        ControlTest::SetUp();
        stage = std::make_unique<Stage>();
        gap = stage->GetStyle().GetMetric(ZStdMetric::VSplitterSize);
        splitter = &stage->Place<ZSplitter>({});
        splitter->LoadFromXml(Markup(R"(
            <splitter columns="2" rows="2">
              <panel id="left" controltype="nobackground" minclientsizex="50"/>
              <panel id="right" controltype="nobackground" minclientsizex="80" layoutratiox="300"/>
              <panel id="below" controltype="nobackground"/>
            </splitter>)"));
        Resize(400);
    }
    void Resize(int cellsWidth) { stage->Resize(*splitter, {cellsWidth + gap, 200 + gap}); }
    ZRect Cell(const char* id) { return GetControl(*splitter, id).GetRectInParent(); }
    ZStdCursor CursorAt(int x, int y) {
        ZCursor* own = nullptr;
        return splitter->GetCursor(x, y, own);
    }

    std::unique_ptr<Stage> stage;
    ZSplitter* splitter = nullptr;
    int gap = 0;
};

TEST_F(SplitterTest, KeepsProportionsAsLongAsTheMinimumsAllow) {
    EXPECT_EQ(Cell("left"), (ZRect{0, 0, 99, 99}));
    EXPECT_EQ(Cell("right"), ZRect::At({100 + gap, 0}, {300, 100}));
    EXPECT_EQ(Cell("below"), ZRect::At({0, 100 + gap}, {100, 100}));
    Resize(-gap);
    Resize(100);
    EXPECT_EQ(Cell("left").Width(), 25);
    Resize(160);
    EXPECT_EQ(Cell("left").Width(), 51);
    EXPECT_EQ(Cell("right").Width(), 109);
}

TEST_F(SplitterTest, NeedsOnlyTheMinimumsOfItsCells) {
    splitter->ComputeMinimalSizes();
    EXPECT_EQ(splitter->minimalWidth, 51 + gap + 81);
    splitter->LoadState(Markup(R"(<s columns0="1000" columns1="1"/>)"));
    Resize(51 + 81);
    EXPECT_EQ(Cell("right").Width(), 81);
}

TEST_F(SplitterTest, ACrossingDragsBothSeparatorsUpToTheMinimums) {
    EXPECT_EQ(CursorAt(101, 50), ZStdCursor::ArrowLR);
    EXPECT_EQ(CursorAt(50, 101), ZStdCursor::ArrowUD);
    EXPECT_EQ(CursorAt(101, 101), ZStdCursor::Size);
    hand.Press({*splitter, 102, 101});
    hand.Move({*splitter, 152, 71});
    EXPECT_EQ(Cell("left"), (ZRect{0, 0, 149, 69}));
    hand.Move({*splitter, 900, 71});
    EXPECT_EQ(Cell("right").Width(), 81);
    hand.Move({*splitter, -50, 71});
    EXPECT_EQ(Cell("left").Width(), 51);

    stage->OnCaptureLost();
    hand.Move({*splitter, 53, 30});
    EXPECT_EQ(Cell("left"), (ZRect{0, 0, 50, 69}));
}

TEST_F(SplitterTest, SeparatorsAreLightOnlyUnderTheMouse) {
    const auto look = [&] { return Photograph(*stage).Colors(); };
    const auto dark = look();
    hand.Move({*splitter, 101, 50});
    const auto light = look();
    EXPECT_TRUE(light != dark);
    hand.Drag({*splitter, 101, 50}, {*splitter, 101, 50});
    EXPECT_TRUE(look() == light);
    hand.Move({GetControl(*splitter, "left"), 20, 50});
    EXPECT_TRUE(look() == dark);
}

TEST_F(SplitterTest, AFramedOneKeepsTheSeparatorUnderThePointer) {
    splitter->SetControlType(ZControlType::Panel);
    Resize(400);
    ASSERT_GT(splitter->clientRect.left, 0);
    const int separator = Cell("left").right + 1;
    hand.Drag({*splitter, separator, 30}, {*splitter, 200, 30});
    EXPECT_EQ(Cell("left").right + 1, 200);
}

TEST_F(SplitterTest, TheStateHoldsTheSizesAndNonsenseIsIgnored) {
    splitter->LoadState(Markup(R"(<s columns0="100" columns1="100" row0="nan" row1="1e999"/>)"));
    delete &GetControl(*splitter, "below");
    Resize(400);
    EXPECT_EQ(Cell("left"), (ZRect{0, 0, 199, 99}));
    ZXMLItem state;
    splitter->SaveState(state);
    EXPECT_EQ(state.GetAttribute("columns1").ToDouble(), 200);
    EXPECT_EQ(state.GetAttribute("row1").ToDouble(), 100);
}

}  // namespace
