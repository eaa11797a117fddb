#include "tests/gui/raster/coverage.h"

namespace {

using enum ZColorOp;

TEST(Circles, OutlinesSplitTheRim) {
    CoverageSheet sheet(9, 9);
    sheet.DrawCircle<Copy>({4, 4}, 3, CoverageSheet::ink);
    EXPECT_EQ(sheet.Show(1), "- - 60 211 255 211 60 - -");
    EXPECT_EQ(sheet.Show(2), "- 60 195 44 - 44 195 60 -");
    EXPECT_EQ(sheet.Show(3), "- 211 44 - - - 44 211 -");
    EXPECT_EQ(sheet.Show(4), "- 255 - - - - - 255 -");
    EXPECT_EQ(sheet.Show(6), sheet.Show(2));
    EXPECT_EQ(sheet.Show(7), sheet.Show(1));

    CoverageSheet small(5, 5);
    small.DrawCircle<Copy>({2, 2}, 2, CoverageSheet::ink);
    EXPECT_EQ(small.Show(0), "- 186 255 186 -");
    EXPECT_EQ(small.Show(1), "186 69 - 69 186");
}

TEST(Circles, TheSmallestOnes) {
    CountSheet dot(3, 3);
    dot.DrawCircle<AddAndOverflow>({1, 1}, 0, CountSheet::one);
    dot.FillCircle<AddAndOverflow>({1, 1}, 0, CountSheet::one);
    EXPECT_EQ(dot.Show(0) + dot.Show(1) + dot.Show(2), "000040000");

    CoverageSheet sheet(3, 3);
    sheet.DrawCircle<Copy>({1, 1}, 1, CoverageSheet::ink);
    EXPECT_EQ(sheet.Show(0), "0 255 0");
    EXPECT_EQ(sheet.Show(1), "255 - 255");
    sheet.FillCircle<Copy>({1, 1}, 1, CoverageSheet::ink);
    EXPECT_EQ(sheet.Show(0), "149 255 149");
    EXPECT_EQ(sheet.Show(1), "255 255 255");
    EXPECT_EQ(sheet.Show(2), "149 255 149");
}

TEST(Circles, DiscsAreSmoothAtTheirRim) {
    CoverageSheet sheet(21, 21);
    sheet.FillCircle<Copy>({10, 10}, 10, CoverageSheet::ink);
    EXPECT_EQ(sheet.Show(0), "- - - - - - - 142 204 242 255 242 204 142 - - - - - - -");
    EXPECT_EQ(sheet.Show(1), "- - - - - 179 255 255 255 255 255 255 255 255 255 179 - - - - -");
}

TEST(Circles, StayInsideTheClipRectangle) {
    CoverageSheet whole(21, 21), part(21, 21);
    whole.FillCircle<Copy>({10, 10}, 10, CoverageSheet::ink);
    part.SetClipRect({0, 12, 6, 14});
    part.FillCircle<Copy>({10, 10}, 10, CoverageSheet::ink);
    for (int y = 0; y < 21; ++y)
        for (int x = 0; x < 21; ++x) {
            const bool visible = part.GetClipRect().Contains({x, y});
            EXPECT_EQ(part.Row(y)[x], visible ? whole.Row(y)[x] : CoverageSheet(1, 1).Row(0)[0])
                << x << ", " << y;
        }
}

TEST(RoundRects, OutlinesHaveRoundCorners) {
    const struct {
        int radius;
        const char* first;
        const char* second;
    } cases[] = {
        {0, "255 255 255 255 255 255 255 255 255 255", "255 - - - - - - - - 255"},
        {1, "0 255 255 255 255 255 255 255 255 0", "255 - - - - - - - - 255"},
        {2, "- 186 255 255 255 255 255 255 186 -", "186 69 - - - - - - 69 186"},
        {3, "- 60 211 255 255 255 255 211 60 -", "60 195 44 - - - - 44 195 60"},
    };
    for (const auto& c : cases) {
        CoverageSheet sheet(10, 8);
        sheet.DrawRoundRect<Copy>({0, 0, 9, 7}, c.radius, CoverageSheet::ink);
        EXPECT_EQ(sheet.Show(0), c.first);
        EXPECT_EQ(sheet.Show(1), c.second);
        EXPECT_EQ(sheet.Show(6), c.second);
        EXPECT_EQ(sheet.Show(7), c.first);
    }
}

TEST(RoundRects, FilledOnesHaveRoundCorners) {
    CoverageSheet sheet(10, 8);
    sheet.FillRoundRect<Copy>({0, 0, 9, 7}, 2, CoverageSheet::ink);
    EXPECT_EQ(sheet.Show(0), "43 194 255 255 255 255 255 255 194 43");
    EXPECT_EQ(sheet.Show(1), "194 255 255 255 255 255 255 255 255 194");
    EXPECT_EQ(sheet.Show(3), "255 255 255 255 255 255 255 255 255 255");
    EXPECT_EQ(sheet.Show(7), sheet.Show(0));

    CoverageSheet large(41, 41);
    large.SetClipRect({0, 1, 40, 40});
    large.FillRoundRect<Copy>({0, 0, 40, 40}, 10, CoverageSheet::ink);
    EXPECT_EQ(large.Show(1).substr(0, 20), "- - - - 46 255 255 2");
    large.ResetClipRect();
    large.FillRoundRect<Copy>({0, 0, 40, 40}, 10, CoverageSheet::ink);
    EXPECT_EQ(large.Show(0).substr(0, 35), "- - - - - - 58 142 204 242 255 255 ");
}

TEST(RoundRects, DrawEveryPixelAtMostOnce) {
    for (const ZRect rect : {ZRect{0, 0, 9, 5}, ZRect{1, 1, 9, 9}, ZRect{2, 0, 2, 8}, ZRect{0, 0, 1, 1}}) {
        CountSheet sheet(10, 10);
        sheet.FillRoundRect<AddAndOverflow>(rect, 10, CountSheet::one);
        for (int y = 0; y < 10; ++y) EXPECT_EQ(sheet.Show(y).find_first_not_of("01"), std::string::npos) << y;
        CountSheet outline(10, 10);
        outline.DrawRoundRect<AddAndOverflow>(rect, 10, CountSheet::one);
        for (int y = 0; y < 10; ++y)
            EXPECT_EQ(outline.Show(y).find_first_not_of("01"), std::string::npos) << y;
    }
}

}  // namespace
