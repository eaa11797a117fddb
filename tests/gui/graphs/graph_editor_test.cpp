#include <cmath>
#include <set>

#include "core/xml/xml_item.h"
#include "gui/graphs/curves/function_graph.h"
#include "gui/graphs/spectrum/spectrum_display.h"
#include "gui/raster/drawer.h"
#include "tests/gui/graphs/graph_fixture.h"

namespace {

struct GraphEditor : GraphTest {
    void ExpectView(ZGraphRange x, ZGraphRange y, double tolerance = 1e-9) const {
        const ZGraphRanges& view = editor->GetView();
        EXPECT_NEAR(view.x.minimum, x.minimum, tolerance);
        EXPECT_NEAR(view.x.maximum, x.maximum, tolerance);
        EXPECT_NEAR(view.y.minimum, y.minimum, tolerance);
        EXPECT_NEAR(view.y.maximum, y.maximum, tolerance);
    }
    int CountUsageLines() const {
        ZXMLItem usage;
        editor->DescribeUsage(usage);
        return usage.GetSubItemCount();
    }
};

// Paints the middle of the area and takes every press.
struct Patch : ZGraph {
    explicit Patch(ZColor paint) { color.own = paint; }
    void Draw(ZGraphEditor& editor, ZDrawer& drawer) override {
        const Point middle = editor.GetTransform().ToRounded({0.5, 0.5});
        drawer.FillRectangle({middle.x, middle.y, middle.x, middle.y}, GetColor(drawer),
                             ZColorOp::Alphablend);
        ++drawings;
    }
    bool OnEvent(ZGraphEditor&, const ZSystemEvent& event) override {
        if (event.type == ZSystemEvent::LeftDown) presses.Add({event.x, event.y});
        return event.type == ZSystemEvent::LeftDown;
    }
    bool SaveState(ZXMLItem& item) override {
        item.SetIntAttribute("Drawings", drawings);
        return true;
    }
    void LoadState(const ZXMLItem& item) override { drawings = item.GetAttribute("Drawings").ToInt64(); }

    int drawings = 0;
    ZList<Point> presses;
};

constexpr ZColor Red(255, 0, 0), Blue(0, 0, 255);

}  // namespace

TEST_F(GraphEditor, TheWheelZoomsAroundTheMouse) {
    hand.Wheel(At(0.25, 0.75), 3);
    ExpectView({0.125, 0.625}, {0.375, 0.875});
    hand.Wheel(At(0.25, 0.75), -1);
    ExpectView({0, 1}, {0, 1});
}

TEST_F(GraphEditor, AltDragsZoomAndScroll) {
    hand.modifiers = ZModifier::Alt;
    hand.Drag(At(0.5, 0.5), At(0.5, 0.9));
    hand.Drag(At(0.5, 0.5), At(0.5, 0.5, 1, 1));
    ExpectView({0, 1}, {0, 1});
    hand.Drag(At(0.75, 0.1), At(0.25, 0.6));
    ExpectView({0.25, 0.75}, {0.1, 0.6});

    hand.modifiers = ZModifier::Alt | ZModifier::Control;
    hand.Drag(At(0.5, 0.5), At(0.7, 0.3));
    ExpectView({0.15, 0.65}, {0.2, 0.7});

    hand.modifiers = ZModifier::Alt;
    hand.DoubleClick(At(0.5, 0.5), Hand::Right);
    ExpectView({0.275, 0.525}, {0.325, 0.575});
    hand.DoubleClick(At(0.5, 0.5));
    ExpectView({0.15, 0.65}, {0.2, 0.7});
}

TEST_F(GraphEditor, DigitsZoomAndArrowsScroll) {
    editor->SetFocus();
    hand.Type(*editor, "0");
    EXPECT_NEAR(editor->GetView().x.Width(), std::pow(0.75, 9), 1e-9);
    hand.Type(*editor, "2");
    ExpectView({0.125, 0.875}, {0.125, 0.875});
    hand.Key(*editor, ZKey::Right);
    hand.Key(*editor, ZKey::Down);
    ExpectView({0.2375, 0.9875}, {0.0125, 0.7625}, 1e-3);
    hand.Type(*editor, "1");
    ExpectView({0, 1}, {0, 1});
}

TEST_F(GraphEditor, WithOneZoomableAxisThereAreNoGestures) {
    EXPECT_EQ(CountUsageLines(), 4);
    editor->SetZoomable(true, false);
    EXPECT_EQ(CountUsageLines(), 1);

    hand.modifiers = ZModifier::Alt;
    hand.Drag(At(0.2, 0.2), At(0.4, 0.4));
    hand.Wheel(At(0, 0), 1);
    ExpectView({0, 0.5}, {0, 1});
}

TEST_F(GraphEditor, TheFirstGraphLiesOnTopAndIsAskedFirst) {
    auto& first = editor->CreateGraph<Patch>(Red);
    auto& second = editor->CreateGraph<Patch>(Blue);
    EXPECT_EQ(GetPixel(At(0.5, 0.5)), Red);
    second.topLayer = true;
    EXPECT_EQ(GetPixel(At(0.5, 0.5)), Blue);

    hand.Click(At(0.1, 0.1));
    first.visible = false;
    hand.Click(At(0.2, 0.2));
    EXPECT_EQ(first.presses, ZList<ZGraph::Point>{At(0.1, 0.1).local});
    EXPECT_EQ(second.presses, ZList<ZGraph::Point>{At(0.2, 0.2).local});
}

TEST_F(GraphEditor, AnOverlayIsRepaintedAloneAndLetsTheMouseThrough) {
    auto& below = editor->CreateGraph<Patch>(Red);
    auto overlay = std::make_unique<Patch>(Blue);
    overlay->overlay = true;
    editor->AddGraph(*overlay);
    EXPECT_EQ(GetPixel(At(0.5, 0.5)), Blue);

    below.drawings = overlay->drawings = 0;
    overlay->Invalidate();
    PaintPending(*window);
    EXPECT_EQ(below.drawings, 0);
    EXPECT_EQ(overlay->drawings, 1);

    hand.Click(At(0.5, 0.5));
    EXPECT_EQ(below.presses.Count(), 1);
    overlay.reset();
    EXPECT_EQ(GetPixel(At(0.5, 0.5)), Red);
}

TEST_F(GraphEditor, PercentAxesHaveRoundLabels) {
    std::set<double> labels;
    editor->yAxis.formatter = [&](double value) {
        labels.insert(std::round(1000 * value) / 10);
        return "x";
    };
    editor->yAxis.labelSpacing = (editor->GetGraphArea().Height() - 1) / 7;
    Photograph(*editor);
    EXPECT_EQ(labels, (std::set<double>{0, 20, 40, 60, 80, 100}));

    labels.clear();
    editor->yAxis.range = {-1, 1};
    editor->Invalidate();
    Photograph(*editor);
    EXPECT_EQ(labels, (std::set<double>{-100, -50, 0, 50, 100}));
}

TEST_F(GraphEditor, OnlyARenderersGridAttracts) {
    Photograph(*editor);
    EXPECT_EQ(editor->SnapToGridX(0.3), 0.3);

    editor->xAxis.renderer = std::make_shared<ZAxisRendererVolumedBValues>(0, 20, 10);
    Photograph(*editor);
    for (const auto& [value, snapped] :
         {std::pair{0.3, 0.25}, {0.3125, 0.375}, {0.48, 0.5}, {0.97, 1.0}, {-3.0, 0.0}})
        EXPECT_DOUBLE_EQ(editor->SnapToGridX(value), snapped) << value;

    for (int i = 0; i < 4; ++i) hand.Wheel(At(0.3, 0.5), 1);
    Photograph(*editor);
    EXPECT_EQ(editor->SnapToGridX(0.3), 0.3);
}

TEST_F(GraphEditor, TheValuesUnderTheMouseAreShownInsideTheArea) {
    editor->valueHint = true;
    editor->xAxis.range = {10, 20};
    ZGraph::PointF asked;
    editor->SetPointFormatter([&](ZGraph::PointF point) {
        asked = point;
        return "Here\nand there";
    });
    const ZBitmap without = Photograph(*editor);
    for (const double corner : {0.0, 1.0}) {
        hand.Move(At(corner, corner));
        const ZRect box =
            FindDifference(without, Photograph(*editor)).Moved(-editor->originX, -editor->originY);
        EXPECT_EQ(asked, (ZGraph::PointF{10 + 10 * corner, corner}));
        EXPECT_FALSE(box.IsEmpty());
        EXPECT_EQ(ZRect().Intersect(box, editor->GetGraphArea()), box);
    }
}

TEST_F(GraphEditor, ItsStateHoldsTheViewAndWhatGraphsAdd) {
    editor->CreateGraph<ZGraph>();
    auto& patch = editor->CreateGraph<Patch>(Red);
    hand.Wheel(At(0.25, 0.75), 1);
    patch.drawings = 7;
    ZXMLItem state;
    EXPECT_TRUE(editor->SaveState(state));
    EXPECT_EQ(state.GetRequiredSubItem("graph1")->GetAttribute("Drawings"), "7");

    hand.Wheel(At(0.25, 0.75), -1);
    patch.drawings = 0;
    editor->LoadState(state);
    ExpectView({0.125, 0.625}, {0.375, 0.875});
    EXPECT_EQ(patch.drawings, 7);
}

TEST_F(GraphEditor, EvenTheDeepestZoomStaysInsideTheEditor) {
    editor->CreateGraph<ZFunctionGraph>([](double x) { return std::sin(1e9 * x); }).thickLine = true;
    for (int i = 0; i < 40; ++i) hand.Wheel(At(0.5, 0.5), 1);
    EXPECT_NEAR(editor->GetView().y.Width(), 1e-8, 1e-12);
    const ZBitmap with = Photograph(*editor);
    editor->CreateGraph<ZFunctionGraph>([](double x) { return std::cos(1e9 * x); });
    const ZRect drawn = FindDifference(with, Photograph(*editor)).Moved(-editor->originX, -editor->originY);
    EXPECT_FALSE(drawn.IsEmpty());
    EXPECT_EQ(ZRect().Intersect(drawn, editor->GetGraphArea()), drawn);
}

TEST_F(GraphEditor, EveryZoomShowsWholeLabels) {
    ZSetDecibelAxis(editor->yAxis, {-24, 24}, 12);
    for (int zoom = 0; zoom < 8; ++zoom) {
        const ZBitmap picture = Photograph(*editor);
        const ZRect strip = {editor->originX, editor->originY + 4,
                             editor->originX + editor->GetGraphArea().left - 4,
                             editor->originY + editor->GetGraphArea().bottom};
        const ZColor ground = picture.Row(strip.top)[strip.left];
        int labels = 0;
        bool wasText = false;
        for (int y = strip.top; y <= strip.bottom; ++y) {
            const ZColor* const row = picture.Row(y);
            // The editor's edge would cut off a minus sign.
            EXPECT_EQ(row[strip.left], ground) << zoom;
            const bool isText =
                std::any_of(row + strip.left, row + strip.right, [&](ZColor c) { return c != ground; });
            labels += isText && !wasText;
            wasText = isText;
        }
        EXPECT_GE(labels, 2) << zoom;
        hand.Wheel(At(0.6, 0.3), 1);
    }
}

TEST_F(GraphEditor, LabelsTakeTheirRoomOnThreeSides) {
    KeepPicture(*editor, "graph_plain");
    editor->xAxis.range = ZAxisRendererFrequencyLog::Audible;
    editor->xAxis.renderer = std::make_shared<ZAxisRendererFrequencyLog>();
    editor->yAxis.renderer = std::make_shared<ZAxisRendererVolumedBValues>(-24, 24, 6);
    editor->rightYAxis.renderer = std::make_shared<ZAxisRendererVolumedB>();
    editor->rightYAxis.labels = true;
    editor->CreateGraph<ZFunctionGraph>([](double x) { return 0.5 + 0.4 * std::sin(9 * x); }).fillBase = 0.5;
    EXPECT_EQ(editor->GetGraphArea().Width(), 401 - 36);
    KeepPicture(*editor, "graph_rendered");
    hand.Wheel(At(0.4, 0.4), 1);
    KeepPicture(*editor, "graph_zoomed");
}
