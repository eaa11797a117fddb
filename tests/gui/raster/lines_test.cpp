#include "gui/raster/clip_line.h"
#include "tests/gui/raster/coverage.h"

namespace {

using enum ZColorOp;
using Point = ZBitmap::Point;
using PointF = ZBitmap::PointF;

std::string Line(int rows, Point from, Point to) {
    CoverageSheet sheet(6, rows);
    sheet.DrawLine<Copy>(from, to, CoverageSheet::ink);
    std::string text;
    for (int y = 0; y < rows; ++y) text += sheet.Show(y) + (y + 1 < rows ? " | " : "");
    return text;
}

TEST(Lines, ShareTheirCoverageBetweenTwoPixels) {
    const char* const flat = "255 191 128 64 - - | - 64 127 191 255 -";
    EXPECT_EQ(Line(2, {0, 0}, {4, 1}), flat);
    EXPECT_EQ(Line(2, {4, 1}, {0, 0}), flat);
    EXPECT_EQ(Line(3, {0, 0}, {5, 2}), "255 153 51 - - - | - 102 204 204 102 - | - - - 51 153 255");
    EXPECT_EQ(Line(2, {1, 1}, {1, 1}), "- - - - - - | - 255 - - - -");
    EXPECT_EQ(Line(3, {2, 2}, {0, 0}), "255 - - - - - | - 255 - - - - | - - 255 - - -");
    EXPECT_EQ(Line(2, {0, 5}, {9, 7}), "- - - - - - | - - - - - -");
}

TEST(Lines, SteepLinesMirrorFlatOnes) {
    CoverageSheet flat(9, 9), steep(9, 9);
    flat.DrawLine<Copy>({0, 3}, {8, 6}, CoverageSheet::ink);
    steep.DrawLine<Copy>({3, 0}, {6, 8}, CoverageSheet::ink);
    for (int y = 0; y < 9; ++y)
        for (int x = 0; x < 9; ++x) EXPECT_EQ(flat.Row(y)[x], steep.Row(x)[y]) << x << ", " << y;
}

TEST(Lines, PolyLinesDrawTheirCornersTwiceAndGoOn) {
    CountSheet sheet(4, 4);
    sheet.PolyLine<AddAndOverflow>({{0, 0}, {3, 0}, {3, 0}, {3, 3}}, CountSheet::one);
    sheet.LineTo<AddAndOverflow>(Point{0, 3}, CountSheet::one);
    EXPECT_EQ(sheet.Show(0) + " " + sheet.Show(1) + " " + sheet.Show(2) + " " + sheet.Show(3),
              "1112 0001 0001 1112");
}

TEST(Lines, DottedLinesAlternate) {
    ZBitmap bitmap(4, 1);
    bitmap.DrawLine({0, 0}, {3, 0}, ZColor(255, 0, 0), ZColor(0, 255, 0));
    EXPECT_EQ(bitmap.Row(0)[2], ZColor(254, 0, 0, 0));
    EXPECT_EQ(bitmap.Row(0)[3], ZColor(0, 254, 0, 0));
}

TEST(SubpixelLines, SpreadOverTheirNeighbours) {
    const auto line = [](PointF from, PointF to) {
        CoverageSheet sheet(5, 3);
        sheet.MoveTo(from);
        sheet.LineTo<Copy>(to, CoverageSheet::ink);
        return sheet.Show(0) + " | " + sheet.Show(1) + " | " + sheet.Show(2);
    };
    EXPECT_EQ(line({0, 0}, {3, 0}), "255 255 255 255 - | - - - - - | - - - - -");
    EXPECT_EQ(line({0.5, 0.5}, {3, 0.5}), "64 64 64 64 - | 63 63 63 63 - | - - - - -");
    EXPECT_EQ(line({1, 2}, {1, 0}), "- 255 - - - | - 255 - - - | - 255 - - -");
    EXPECT_EQ(line({1, 1}, {1, 1}), "- - - - - | - - - - - | - - - - -");
    EXPECT_EQ(line({1, 1}, {1.001, 1}), "- - - - - | - 255 - - - | - - - - -");
}

TEST(SubpixelLines, OverlapWhereTheirDabsMeet) {
    CountSheet sheet(5, 2);
    sheet.DrawSubpixelLine<AddAndOverflow>({0.5, 0.5}, {3, 0.5}, CountSheet::one);
    EXPECT_EQ(sheet.Show(0) + sheet.Show(1), "1221012210");
    sheet.SetClipRect({1, 0, 1, 1});
    sheet.DrawSubpixelLine<AddAndOverflow>({0, 0}, {4, 1}, CountSheet::one);
    EXPECT_EQ(sheet.Show(0), "12210");
}

TEST(ClipLine, CutsWholePixels) {
    const int far = 2'000'000'000;
    const struct {
        ZRect rect;
        Point from, to;
        bool visible;
        Point first, second;
    } cases[] = {
        {{0, 0, 100, 100}, {-10, 5}, {10, 15}, true, {0, 10}, {10, 15}},
        {{0, 0, 9, 9}, {-5, -5}, {20, 12}, true, {2, 0}, {9, 5}},
        {{0, 0, 9, 9}, {5, 20}, {5, -20}, true, {5, 9}, {5, 0}},
        {{0, 0, 9, 9}, {-far, -far}, {far, far}, true, {0, 0}, {9, 9}},
        {{0, 0, 9, 9}, {5, -far}, {5, far}, true, {5, 0}, {5, 9}},
        {{0, 0, 9, 9}, {-5, 3}, {-1, 3}, false, {}, {}},
        {{5, 0, 4, 9}, {0, 3}, {9, 3}, false, {}, {}},
    };
    for (const auto& c : cases) {
        Point first = c.from, second = c.to;
        EXPECT_EQ(ZClipLineToRect(c.rect, first, second), c.visible);
        if (!c.visible) continue;
        EXPECT_TRUE(first == c.first && second == c.second)
            << first.x << "," << first.y << " " << second.x << "," << second.y;
    }
}

TEST(ClipLine, CutsExactPositions) {
    PointF first{20, 5}, second{-10, 5 - 7.5};
    ASSERT_TRUE(ZClipSegmentToRect({0, 0, 10, 10}, first, second));
    EXPECT_TRUE((first == PointF{0, 0}) && (second == PointF{10, 2.5}));
    first = {-5, 0};
    second = {-1, 9};
    EXPECT_FALSE(ZClipSegmentToRect({0, 0, 10, 10}, first, second));
}

}  // namespace
