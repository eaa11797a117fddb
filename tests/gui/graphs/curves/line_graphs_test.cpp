#include "gui/graphs/curves/function_graph.h"
#include "gui/graphs/curves/line_graph.h"
#include "gui/graphs/curves/vertical_line_graph.h"
#include "tests/gui/graphs/graph_fixture.h"

namespace {

struct LineGraphs : GraphTest {
    // What a graph paints, in pixels from the lower left corner of the area.
    ZRect FindPainted(ZGraph& graph) const {
        graph.visible = false;
        const ZBitmap without = Photograph(*editor);
        graph.visible = true;
        const ZRect painted = FindDifference(without, Photograph(*editor));
        const ZGraph::Point corner = At(0, 0).local;
        return painted.IsEmpty() ? painted
                                 : painted.Moved(-editor->originX - corner.x, -editor->originY - corner.y);
    }
};

}  // namespace

TEST_F(LineGraphs, AFunctionIsFilledToItsBaseAndKeptInItsOwnRange) {
    double value = 0, prepared = 0;
    auto& graph =
        editor->CreateGraph<ZFunctionGraph>([&](double) { return prepared; }, ZGraphRanges{{}, {-24, 24}});
    graph.prepare = [&] { prepared = value; };
    for (const auto& [level, top, bottom] :
         {std::tuple{12.0, -150, -100}, {-12.0, -100, -50}, {30.0, -200, -100}, {double{NAN}, -100, 0}}) {
        value = level;
        EXPECT_EQ(FindPainted(graph), (ZRect{0, top, 400, bottom})) << level;
    }
}

TEST_F(LineGraphs, MarksOutsideTheViewAreLeftOut) {
    auto& marks = editor->CreateGraph<ZVerticalLineGraph>();
    marks.SetPositions({0.25, 0.75});
    EXPECT_EQ(FindPainted(marks), (ZRect{100, -200, 300, 0}));
    marks.SetPositions({0.25, 0.7501});
    EXPECT_FALSE(PaintPending(*window));

    hand.Wheel(At(0, 0), 1);
    EXPECT_EQ(FindPainted(marks), (ZRect{200, -200, 200, 0}));
}

TEST_F(LineGraphs, TheFrequencyLineIsDraggedWithinHearing) {
    auto& line = editor->CreateGraph<ZLineGraphVerticalLogFrequency>();
    Counter changes(line.changeEvent);
    EXPECT_TRUE(FindPainted(line).IsEmpty());

    double frequency = std::log10(200);
    line.value = &frequency;
    line.wide = true;
    EXPECT_EQ(FindPainted(line), (ZRect{132, -200, 134, 0}));
    EXPECT_EQ(GetCursor(At(0, 0.5, 136)), ZStdCursor::ArrowLR);

    hand.Drag(At(0, 0.5, 137), At(0.9, 0.5));
    EXPECT_EQ(changes.Take(), 0);
    hand.Drag(At(0, 0.5, 136), At(1.2, 0.5));
    EXPECT_DOUBLE_EQ(frequency, std::log10(20000));
    EXPECT_EQ(changes.Take(), 1);
}
