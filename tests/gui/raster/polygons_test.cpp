#include "tests/gui/raster/coverage.h"

namespace {

std::string Fill(const ZBitmap::Points& points, int rows, int columns = 8) {
    CountSheet sheet(columns, rows);
    sheet.FillPolygon<ZColorOp::AddAndOverflow>(points, CountSheet::one);
    std::string text;
    for (int y = 0; y < rows; ++y) text += sheet.Show(y) + (y + 1 < rows ? " " : "");
    return text;
}

TEST(Polygons, FillTheirShape) {
    EXPECT_EQ(Fill({{0, 0}, {4, 0}, {0, 4}}, 5), "11111000 11110000 11100000 11000000 10000000");
    EXPECT_EQ(Fill({{1, 0}, {5, 0}, {5, 2}, {1, 2}}, 3), "01111100 01111100 01111100");
    EXPECT_EQ(Fill({{0, 0}, {7, 0}, {7, 3}, {6, 3}, {6, 1}, {1, 1}, {1, 3}, {0, 3}}, 4),
              "11111111 11111111 11000011 11000011");
    // Two edges begin in the corner at (0, 0), and two in the lower one at (6, 1).
    EXPECT_EQ(Fill({{6, 1}, {4, 4}, {0, 0}, {4, 5}}, 6),
              "10000000 11000010 01100010 00110100 00011100 00001000");
    EXPECT_EQ(Fill({{0, 0}, {4, 2}, {0, 4}}, 5), "10000000 11100000 11111000 11100000 10000000");
    // Valleys that end on different rows.
    EXPECT_EQ(Fill({{0, 4}, {0, 0}, {1, 1}, {2, 0}, {9, 2}, {10, 0}, {10, 4}}, 3, 12),
              "101000000010 111111000010 111111111110");
    EXPECT_EQ(Fill({{1, 0}, {3, 2}}, 3), "01000000 00100000 00010000");
    EXPECT_EQ(Fill({{3, 1}}, 2), "00000000 00000000");
    EXPECT_EQ(Fill({}, 1), "00000000");
}

// Windows repaint parts of a picture.
TEST(Polygons, LookTheSameInParts) {
    const ZBitmap::Points arrow{{6, 0}, {7, 5}, {5, 2}, {1, 5}};
    CountSheet whole(8, 6), parts(8, 6);
    whole.FillPolygon<ZColorOp::AddAndOverflow>(arrow, CountSheet::one);
    for (int y = 0; y < 6; ++y) {
        parts.SetClipRect({0, y, 7, y});
        parts.FillPolygon<ZColorOp::AddAndOverflow>(arrow, CountSheet::one);
        EXPECT_EQ(parts.Show(y), whole.Show(y)) << y;
    }
}

TEST(Polygons, TakeFarPoints) {
    constexpr int far = 2'000'000'000;
    EXPECT_EQ(Fill({{-far, -far}, {far, -far}, {far, far}, {-far, far}}, 2), "11111111 11111111");
    EXPECT_EQ(Fill({{-far, -far}, {far, far}, {-far, far}}, 4), "10000000 11000000 11100000 11110000");
}

}  // namespace
