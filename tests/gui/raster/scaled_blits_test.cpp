#include "tests/gui/raster/coverage.h"

namespace {

using enum ZColorOp;

// Grey ramps: the pixel at (x, y) has red 10 * x and green 10 * y.
ZBitmap Ramp(int width, int height) {
    ZBitmap bitmap(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) bitmap.Row(y)[x] = ZColor(10 * x, 10 * y, 0);
    return bitmap;
}

std::string Reds(const ZBitmap& bitmap, int y) {
    std::string text;
    for (int x = 0; x < bitmap.Width(); ++x) text += std::to_string(bitmap.Row(y)[x].red) + " ";
    return text;
}

std::string Greens(const ZBitmap& bitmap, int x) {
    std::string text;
    for (int y = 0; y < bitmap.Height(); ++y) text += std::to_string(bitmap.Row(y)[x].green) + " ";
    return text;
}

TEST(ScaledBlits, PassEveryPixelThroughBothMixes) {
    ZBitmap white(6, 6);
    white.Fill(ZColor(255, 255, 255));
    ZBitmap target(6, 6);
    target.StretchBlt<Copy>({0, 0, 5, 5}, white, 0, 0, 5, 5, 255);
    for (const ZColor pixel : target.Colors()) EXPECT_EQ(pixel, ZColor(253, 253, 253, 253));

    ZBitmap single(1, 1), column(1, 6);
    single.Fill(ZColor(255, 255, 255));
    column.Fill(ZColor(255, 255, 255));
    target.StretchBlt<Copy>({0, 0, 5, 5}, single, 0, 0, 0, 0, 255);
    EXPECT_EQ(target.Row(5)[5], ZColor(254, 254, 254, 254));
    target.StretchBlt<Copy>({0, 0, 5, 5}, column, 0, 0, 0, 5, 255);
    EXPECT_EQ(target.Row(0)[5], ZColor(254, 254, 254, 254));
    EXPECT_EQ(target.Row(5)[5], ZColor(253, 253, 253, 253));
}

TEST(ScaledBlits, CornersMeetCorners) {
    ZBitmap source(2, 2);
    source.Row(0)[1] = source.Row(1)[1] = ZColor(255, 0, 0);
    ZBitmap target(4, 4);
    target.StretchBlt<Copy>({0, 0, 3, 3}, source, 0, 0, 1, 1, 255);
    EXPECT_EQ(Reds(target, 0), "0 83 168 253 ");
    EXPECT_EQ(Reds(target, 3), "0 83 168 253 ");
    EXPECT_EQ(source.GetPixelBilinear(0.5f, 0).red, 125);
    EXPECT_EQ(source.GetPixelBilinear(9, 9).red, 253);
}

TEST(ScaledBlits, AClippedPictureShowsTheSameSamples) {
    const ZBitmap source = Ramp(20, 20);
    ZBitmap whole(300, 30), part(300, 30);
    whole.StretchBlt<Copy>({-10, -3, 310, 40}, source, 0, 0, 19, 19, 255);
    part.SetClipRect({270, 8, 290, 20});
    part.StretchBlt<Copy>({-10, -3, 310, 40}, source, 0, 0, 19, 19, 255);
    for (int x = 270; x <= 290; ++x) {
        EXPECT_NEAR(part.Row(8)[x].red, whole.Row(8)[x].red, 1);
        EXPECT_NEAR(part.Row(20)[x].green, whole.Row(20)[x].green, 1);
    }
    EXPECT_EQ(part.Row(7)[280], ZColor(0, 0, 0, 0));
    EXPECT_EQ(part.Row(8)[291], ZColor(0, 0, 0, 0));
}

TEST(ScaledBlits, LeaveOutWhatTheSourceDoesNotHave) {
    const ZBitmap source = Ramp(5, 5);
    const struct {
        ZRect rect;
        float left, right;
        const char* reds;
    } cases[] = {
        {{0, 0, 7, 0}, -2, 5, "0 0 0 8 18 28 38 0 "}, {{0, 0, 7, 0}, 2, 9, "18 28 38 0 0 0 0 0 "},
        {{0, 0, 7, 0}, 5, 12, "0 0 0 0 0 0 0 0 "},    {{3, 0, 3, 0}, 7, 9, "0 0 0 0 0 0 0 0 "},
        {{9, 0, 9, 0}, 1, 9, "0 0 0 0 0 0 0 0 "},  // one pixel, right of the target
    };
    for (const auto& c : cases) {
        ZBitmap target(8, 1);
        target.StretchBlt<Copy>(c.rect, source, c.left, 0, c.right, 0, 255);
        EXPECT_EQ(Reds(target, 0), c.reds);
    }
}

TEST(ScaledBlits, TileOneDirectionAndStretchTheOther) {
    const ZBitmap source = Ramp(9, 9);
    ZBitmap target(8, 8);
    target.StretchBltH<Copy>({0, 0, 7, 7}, source, 0, 4, 8, 6, 255);
    EXPECT_EQ(Greens(target, 0), "38 48 58 38 48 58 38 48 ");
    EXPECT_EQ(target.Row(3)[7].red, 78);

    ZBitmap clipped(8, 8);
    clipped.SetClipRect({0, 4, 7, 7});
    clipped.StretchBltH<Copy>({0, 0, 7, 7}, source, 0, 4, 8, 6, 255);
    EXPECT_EQ(Greens(clipped, 0), "0 0 0 0 48 58 38 48 ");

    target.StretchBltV<Copy>({0, 0, 7, 7}, source, 4, 0, 6, 8, 255);
    EXPECT_EQ(Reds(target, 0), "38 48 58 38 48 58 38 48 ");
    EXPECT_EQ(target.Row(7)[3].green, 78);
}

}  // namespace
