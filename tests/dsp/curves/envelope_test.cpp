#include "dsp/curves/envelope.h"

#include <gtest/gtest.h>

using Point = ZEnvelope::Point;

namespace {

ZEnvelope Load(std::initializer_list<std::initializer_list<ZAttribute>> points) {
    ZXMLItem item;
    for (const auto& attributes : points) {
        ZXMLItem* element = item.AddSubItem("Point");
        for (const ZAttribute& attribute : attributes) element->SetAttribute(attribute.name, attribute.value);
    }
    ZEnvelope envelope;
    envelope.Store(ZStoreContext::Loading(item));
    return envelope;
}

ZList<double> GetX(const ZEnvelope& envelope) {
    ZList<double> result;
    for (const Point& point : envelope.points) result.Add(point.x);
    return result;
}

}  // namespace

TEST(Envelope, IsRestored) {
    ZEnvelope saved{.ymin = -2, .SnapToGridY = true};
    saved.AddEndPoints(0, 1);
    saved.points.InsertAt(1, {.x = 0.25,
                              .y = -1.5,
                              .flags = Point::Selected,
                              .cx = 0.1,
                              .c = -0.2,
                              .SmoothX1 = 0.3,
                              .SmoothX2 = 0.4,
                              .Type = ZControlPointType::Stairs,
                              .SmoothingType = ZControlPointSmoothingType::Mode2});
    ZXMLItem item;
    saved.Store(ZStoreContext::Saving(item));
    saved.Store(ZStoreContext::Saving(item));  // replaces what was there
    ASSERT_EQ(item.GetSubItemCount(), 3);
    EXPECT_EQ(item.GetAttributes().Count(), 1);
    const ZXMLItem* first = item.GetSubItem(0);
    EXPECT_EQ(first->GetAttributes().Count(), 3);
    EXPECT_EQ(first->GetAttribute("Type"), "Mode 2");
    EXPECT_EQ(first->GetAttribute("Flags"), "13");
    EXPECT_EQ(first->GetAttribute("SmoothingType"), "Mode 1");

    ZEnvelope loaded{.ymin = -2, .DrawingMode = true};
    loaded.Store(ZStoreContext::Loading(item));
    EXPECT_FALSE(loaded.DrawingMode);
    EXPECT_TRUE(loaded.SnapToGridY);
    ASSERT_EQ(loaded.points.Count(), 3);
    const Point& point = loaded.points[1];
    const Point& expected = saved.points[1];
    EXPECT_EQ(point.x, expected.x);
    EXPECT_EQ(point.y, expected.y);
    EXPECT_EQ(point.flags, expected.flags);
    EXPECT_EQ(point.cx, expected.cx);
    EXPECT_EQ(point.c, expected.c);
    EXPECT_EQ(point.SmoothX1, expected.SmoothX1);
    EXPECT_EQ(point.SmoothX2, expected.SmoothX2);
    EXPECT_EQ(point.Type, expected.Type);
    EXPECT_EQ(point.SmoothingType, expected.SmoothingType);
}

TEST(Envelope, LoadsWhatFormerVersionsWrote) {
    const ZEnvelope envelope = Load({{{"fixed", "1"}, {"SmoothX1", "0.5"}, {"SmoothX2", "0.1"}},
                                     {{"x", "0.5"}, {"c", "0.3"}, {"Flags", "0"}, {"SmoothX2", "0.1"}},
                                     {{"x", "1"}, {"Type", "nonsense"}}});
    ASSERT_EQ(envelope.points.Count(), 3);
    EXPECT_EQ(envelope.points[0].flags, Point::FixedX | Point::LockSides | Point::Proportional);
    EXPECT_EQ(envelope.points[0].Type, ZControlPointType::Mode2);
    EXPECT_EQ(envelope.points[0].SmoothX2, 0.5);
    EXPECT_EQ(envelope.points[1].Type, ZControlPointType::Mode3);
    EXPECT_EQ(envelope.points[1].SmoothX2, 0.1);
    EXPECT_EQ(envelope.points[2].Type, ZControlPointType::Mode1);
}

TEST(Envelope, LoadingPutsPointsInOrder) {
    EXPECT_EQ(GetX(Load({{{"x", "1"}}, {{"x", "0.75"}}, {{"x", "0.25"}}, {}})),
              (ZList<double>{0, 0.25, 0.75, 1}));
    const char* fixed = "13";
    EXPECT_EQ(GetX(Load({{{"x", "0.5"}, {"Flags", fixed}}, {{"x", "0.5"}}})),
              (ZList<double>{0.5, 0.5 + 1e-10}));
    // The first point is clamped to the end of the range, where no room is left for the second.
    EXPECT_EQ(GetX(Load({{{"x", "7"}, {"Flags", fixed}}, {{"x", "8"}}})), (ZList<double>{1}));
}

// With a value out of range, a point's handle in a graph would lie where the mouse cannot reach it.
TEST(Envelope, LoadingKeepsCurvaturesAndSmoothingsInTheirRanges) {
    const Point point =
        Load({{{"c", "1e300"}, {"cx", "-7"}, {"Flags", "0"}, {"SmoothX1", "40"}, {"SmoothX2", "-1"}}})
            .points[0];
    EXPECT_EQ(point.c, 1);
    EXPECT_EQ(point.cx, -1);
    EXPECT_EQ(point.SmoothX1, 1);
    EXPECT_EQ(point.SmoothX2, 0);
}

TEST(Envelope, FollowsADraggedPoint) {
    ZEnvelope start;
    for (double x : {0.0, 0.2, 0.4, 0.6}) start.points.Add({.x = x, .y = x});
    struct {
        int point;
        double x;
        int flagsOfOthers;
        int index;
        ZList<double> result;
    } cases[] = {
        {1, 0.3, 0, 1, {0, 0.3, 0.4, 0.6}},
        {1, 0.5, 0, 1, {0, 0.4 - 1e-10, 0.4, 0.6}},
        {2, 0.1, 0, 2, {0, 0.1 - 1e-10, 0.1, 0.6}},
        {2, 0.1, Point::Locked, 2, {0, 0.2, 0.2 + 1e-10, 0.6}},
        {2, -1, 0, 1, {0, 1e-10, 0.6}},
        {3, 7, Point::Locked, 3, {0, 0.2, 0.4, 1}},
    };
    for (const auto& test : cases) {
        ZEnvelope envelope = start;
        for (Point& point : envelope.points) point.flags |= test.flagsOfOthers;
        envelope.points[test.point].flags = 0;
        envelope.points[test.point].x = test.x;
        const double y = envelope.points[test.point].y;
        const int index = envelope.Validate(test.point);
        EXPECT_EQ(index, test.index) << test.x;
        EXPECT_EQ(GetX(envelope), test.result) << test.x;
        if (index >= 0) EXPECT_EQ(envelope.points[index].y, y);
    }
}

TEST(Envelope, SortsFixedPointsLast) {
    ZEnvelope envelope;
    constexpr uint8_t fixed = Point::FixedX | Point::FixedY;
    envelope.points = {
        {.x = 1, .y = 1, .flags = fixed}, {.x = 1, .y = 2, .flags = fixed}, {.x = 1, .y = 3}, {.x = 0}};
    envelope.SortPoints();
    ZList<double> order;
    for (const Point& point : envelope.points) order.Add(point.y);
    EXPECT_EQ(order, (ZList<double>{0, 3, 1, 2}));
}

TEST(Envelope, RescalesAllPointsButTheFirst) {
    ZEnvelope envelope{.ymax = 10};
    envelope.points = {{.x = 0, .y = 2}, {.x = 0.5, .y = 4}, {.x = 1, .y = 3}};
    envelope.RescaleY();
    EXPECT_EQ(envelope.points[0].y, 2);
    EXPECT_EQ(envelope.points[1].y, 10);
    EXPECT_EQ(envelope.points[2].y, 5);
}

TEST(Envelope, FindsSegments) {
    ZEnvelope envelope;
    envelope.points = {{.x = 0.2}, {.x = 0.6}};
    for (const auto& [x, segment] : {std::pair(0.1, -1), {0.2, 0}, {0.5, 0}, {0.6, 2}, {1.0, 2}})
        EXPECT_EQ(envelope.FindSegment(x), segment) << x;
}

TEST(Envelope, SmoothsHalfTheWayToTheNeighbours) {
    ZEnvelope envelope;
    envelope.points = {{.x = 0}, {.x = 0.2}, {.x = 1}};
    const auto expectEnds = [&](int index, double left, double right) {
        const ZEnvelope::Span ends = envelope.GetSmoothingEnds(index);
        EXPECT_NEAR(ends.left, left, 1e-12) << index;
        EXPECT_NEAR(ends.right, right, 1e-12) << index;
    };
    Point& middle = envelope.points[1];
    middle.SmoothX1 = 1;
    expectEnds(1, 0.1, 0.3);
    middle.flags = Point::LockSides;
    expectEnds(1, 0.1, 0.6);
    middle.flags = 0;
    middle.SmoothX2 = 0.5;
    expectEnds(1, 0.1, 0.4);
    middle.SmoothX1 = 1000;  // as a file may hold it
    middle.SmoothX2 = -1000;
    expectEnds(1, 0.1, 0.2);
    envelope.points[0].SmoothX1 = envelope.points[2].SmoothX1 = 1;
    expectEnds(0, -0.1, 0.1);
    expectEnds(2, 0.6, 1.4);
}

TEST(Envelope, DeletesTheSelectionButNotFixedPoints) {
    ZEnvelope envelope;
    envelope.AddEndPoints(0, 1);
    envelope.points.InsertAt(1, {.x = 0.5});
    envelope.SelectAll();
    EXPECT_EQ(envelope.CountSelected(), 3);
    envelope.DeleteSelected();
    EXPECT_EQ(GetX(envelope), (ZList<double>{0, 1}));
    envelope.DeselectAll();
    EXPECT_EQ(envelope.CountSelected(), 0);

    envelope.AppendCopies(ZEnvelope(envelope));
    envelope.SortPoints();
    envelope.RemoveDuplicates();
    EXPECT_EQ(GetX(envelope), (ZList<double>{0, 1}));
}

TEST(Envelope, DescribesCurvature) {
    using enum ZControlPointType;
    struct {
        ZControlPointType type;
        double c;
        const char* text;
    } cases[] = {{Mode1, 0.346, "35%"},  {Mode2, -0.344, "-34%"}, {Free1, 0.5, "25% x 50%"},
                 {Smooth1, 1, ""},       {Stairs, 0, "1 stair"},  {Stairs, 0.5, "16 stairs"},
                 {Pulses, 0, "1 pulse"}, {Pulses, 1, "64 pulses"}};
    for (const auto& test : cases)
        EXPECT_EQ((Point{.cx = 0.25, .c = test.c, .Type = test.type}.GetCurvatureText()), test.text)
            << test.text;
}
