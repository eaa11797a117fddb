#include "tests/gui/raster/coverage.h"

namespace {

using enum ZColorOp;

TEST(Fills, StayInsideTheClipRectangle) {
    CountSheet sheet(4, 3);
    sheet.SetClipRect({1, 1, 2, 9});
    sheet.FillRect<AddAndOverflow>({-5, -5, 100, 100}, CountSheet::one);
    sheet.FillRect<AddAndOverflow>({2, 1, 1, 1}, CountSheet::one);
    EXPECT_EQ(sheet.Show(0) + sheet.Show(1) + sheet.Show(2), "000001100110");
}

TEST(Fills, DirectFillsWriteTheColourAsItIs) {
    ZBitmap bitmap(7, 2);
    bitmap.FillRectDirect({0, 0, 6, 0}, ZColor(255, 1, 2, 3));
    for (int x = 0; x < 7; ++x) EXPECT_EQ(bitmap.Row(0)[x], ZColor(255, 1, 2, 3));
    EXPECT_EQ(bitmap.Row(1)[0], ZColor(0, 0, 0, 0));
}

TEST(Fills, OutlinesDrawEveryPixelOnce) {
    const struct {
        ZRect rect;
        const char* rows;
    } cases[] = {
        {{0, 0, 3, 3}, "1111 1001 1001 1111"}, {{1, 1, 1, 1}, "0000 0100 0000 0000"},
        {{0, 0, 3, 1}, "1111 1111 0000 0000"}, {{2, 0, 2, 3}, "0010 0010 0010 0010"},
        {{0, 1, 3, 1}, "0000 1111 0000 0000"}, {{-1, -1, 9, 2}, "0000 0000 1111 0000"},
    };
    for (const auto& c : cases) {
        CountSheet sheet(4, 4);
        sheet.FrameRect<AddAndOverflow>(c.rect, CountSheet::one);
        EXPECT_EQ(sheet.Show(0) + " " + sheet.Show(1) + " " + sheet.Show(2) + " " + sheet.Show(3), c.rows);
    }
}

TEST(Fills, LinesTakeTheirEndsInEitherOrder) {
    CountSheet sheet(5, 5);
    sheet.HLine<AddAndOverflow>(3, 0, 1, CountSheet::one);
    sheet.VLine<AddAndOverflow>(4, 2, 1, CountSheet::one);
    EXPECT_EQ(sheet.Show(0) + sheet.Show(1) + sheet.Show(2) + sheet.Show(3), "01110000010000100000");
}

}  // namespace
