#include "gui/raster/alpha_mask.h"
#include "tests/gui/raster/coverage.h"

namespace {

using enum ZColorOp;

// The pixel at (x, y) has red x and green y.
ZBitmap Numbered(int width, int height) {
    ZBitmap bitmap(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) bitmap.Row(y)[x] = ZColor(x, y, 0, 100);
    return bitmap;
}

// The reds of a row of pixels; - was not touched.
std::string Columns(const ZBitmap& bitmap, int y) {
    std::string text;
    for (int x = 0; x < bitmap.Width(); ++x)
        text += bitmap.Row(y)[x].alpha ? std::to_string(bitmap.Row(y)[x].red) : "-";
    return text;
}

TEST(Blits, AreCutToTheClipRectangleAndTheSource) {
    const struct {
        ZRect rect;
        int sourceX;
        ZRect clip;
        const char* expected;
    } cases[] = {
        {{-3, 0, 9, 0}, 2, {0, 0, 9, 9}, "56789-----"}, {{4, 0, 9, 0}, -2, {0, 0, 9, 9}, "------0123"},
        {{0, 0, 9, 0}, 7, {0, 0, 9, 9}, "789-------"},  {{0, 0, 9, 0}, 0, {2, 0, 4, 9}, "--234-----"},
        {{0, 0, 9, 0}, 10, {0, 0, 9, 9}, "----------"}, {{5, 0, 4, 0}, 0, {0, 0, 9, 9}, "----------"},
    };
    const ZBitmap source = Numbered(10, 1);
    for (const auto& c : cases) {
        ZBitmap target(10, 1);
        target.SetClipRect(c.clip);
        target.BitBlt<Copy>(c.rect, source, c.sourceX, 0, 0);
        EXPECT_EQ(Columns(target, 0), c.expected);
    }
}

TEST(Blits, CopyingIgnoresTheOpacityUnlessAskedForIt) {
    const ZBitmap source = Numbered(3, 1);
    ZBitmap target(3, 1);
    target.BitBlt<Copy>({0, 0, 2, 0}, source, 0, 0, 0);
    EXPECT_EQ(target.Row(0)[2], ZColor(2, 0, 0, 100));
    target.BlitCopyWithOpacity({0, 0, 2, 0}, source, 0, 0, 128);
    EXPECT_EQ(target.Row(0)[2], ZColor(2, 0, 0, 50));
}

TEST(Blits, PatternsRepeatFromTheirOrigin) {
    const ZBitmap pattern = Numbered(10, 10);
    ZBitmap target(7, 3);
    target.PatBlt<Copy>({0, 0, 6, 2}, pattern, {4, 5, 6, 6}, 255, {0, 0});
    EXPECT_EQ(Columns(target, 0), "4564564");
    EXPECT_EQ(target.Row(1)[0].green, 6);
    EXPECT_EQ(target.Row(2)[0].green, 5);

    ZBitmap clipped(7, 3);
    clipped.SetClipRect({2, 0, 6, 2});
    clipped.PatBlt<Copy>({0, 0, 6, 2}, pattern, {4, 5, 6, 6}, 255, {0, 0});
    EXPECT_EQ(Columns(clipped, 0), "--64564");

    // An origin far away on the right, and a band that reaches out of the pattern.
    ZBitmap far(7, 3);
    far.PatBlt<Copy>({0, 0, 6, 2}, pattern, {8, 9, 50, 50}, 255, {1'000'001, 1'000'001});
    EXPECT_EQ(Columns(far, 0), "9898989");
}

TEST(Blits, MasksGiveTheCoverage) {
    ZAlphaMask mask;
    mask.SetSize(6, 2);
    mask.Row(1)[1] = 10;
    mask.Row(1)[2] = 20;
    mask.Row(1)[4] = 40;
    const auto drawn = [&](const ZRect& clip) {
        CoverageSheet sheet(8, 2);
        sheet.SetClipRect(clip);
        sheet.BitBltOp<Copy>({1, 0, 7, 1}, mask, 0, 0, CoverageSheet::ink);
        return sheet.Show(0) + " | " + sheet.Show(1);
    };
    EXPECT_EQ(drawn({0, 0, 7, 1}), "- 0 0 0 0 0 0 - | - 0 10 20 0 40 0 -");
    mask.BuildSpans();
    EXPECT_EQ(drawn({0, 0, 7, 1}), "- - - - - - - - | - - 10 20 - 40 - -");
    EXPECT_EQ(drawn({3, 1, 4, 1}), "- - - - - - - - | - - - 20 - - - -");
}

TEST(Blits, InvertedMasksCoverWhatTheyLeaveFree) {
    ZAlphaMask mask;
    mask.SetSize(4, 1);
    mask.SetClipRect({1, 0, 2, 9});
    EXPECT_EQ(mask.GetClipRect().bottom, 0);
    for (int x = -1; x <= 4; ++x) mask.SetValue(x, 0, x == 1 ? 255 : 55);
    mask.BuildSpans();
    CoverageSheet sheet(5, 1);
    sheet.BitBltOp<Copy>({0, 0, 4, 0}, mask, 0, 0, CoverageSheet::ink, true);
    EXPECT_EQ(sheet.Show(0), "255 0 200 255 -");
    mask.SetSize(6, 1);
    EXPECT_EQ(mask.GetClipRect().Width(), 6);
}

}  // namespace
