#include "gui/raster/bitmap.h"

#include "gui/raster/alpha_mask.h"
#include "tests/gui/raster/coverage.h"

namespace {

ZBitmap::Palette GreyPalette() {
    ZBitmap::Palette palette;
    for (int i = 0; i < 256; ++i) palette[i] = ZColor(i, i, i);
    return palette;
}

TEST(Bitmap, KeepsItsPictureWhenTheSizeStays) {
    ZBitmap bitmap(4, 3);
    EXPECT_EQ(bitmap.Row(2)[3], ZColor(0, 0, 0, 0));
    bitmap.Fill(ZColor(1, 2, 3));
    bitmap.SetSize(4, 3);
    EXPECT_EQ(bitmap.Row(2)[3], ZColor(1, 2, 3));
    bitmap.SetSize(0, 5);
    EXPECT_TRUE(bitmap.IsEmpty());
    EXPECT_EQ(bitmap.Height(), 0);
    EXPECT_EQ(bitmap.GetClipRect(), (ZRect{0, 0, -1, -1}));
}

TEST(Bitmap, CutsTheClipRectangleToThePicture) {
    ZBitmap bitmap(100, 50);
    bitmap.SetClipRect({-5, -5, 1000, 1000});
    EXPECT_EQ(bitmap.GetClipRect(), (ZRect{0, 0, 99, 49}));
    bitmap.SetClipRect({10, 10, 5, 5});
    EXPECT_TRUE(bitmap.GetClipRect().IsEmpty());
}

TEST(Bitmap, CopiesAreIndependentAndTakenPicturesMove) {
    ZBitmap source;
    source.SetSizeIndexed(2, 2, GreyPalette());
    source.IndexRow(1)[1] = 9;
    const ZBitmap copy = source;
    ZBitmap taken;
    taken.ShareFrom(source);
    EXPECT_TRUE(source.IsEmpty());
    taken.IndexRow(1)[1] = 7;
    EXPECT_EQ(copy.IndexRow(1)[1], 9);
}

TEST(Bitmap, IndexedPicturesCanBeDrawnAndScaled) {
    ZBitmap indexed;
    indexed.SetSizeIndexed(2, 1, GreyPalette());
    indexed.IndexRow(0)[1] = 100;
    indexed.FillRectDirect({0, 0, 1, 0}, ZColor(1, 1, 1));  // has no pixels to draw into
    EXPECT_EQ(indexed.Colors()[0], ZColor(0, 0, 0));

    ZBitmap target(3, 1);
    target.BitBlt<ZColorOp::Copy>({1, 0, 2, 0}, indexed, 0, 0, 255);
    EXPECT_EQ(target.Row(0)[2], ZColor(100, 100, 100));
    indexed.Resize(4, 4);
    EXPECT_FALSE(indexed.IsIndexed());
    EXPECT_EQ(indexed.Row(3)[3], ZColor(98, 98, 98, 253));
}

TEST(Bitmap, FlipsRows) {
    ZBitmap bitmap(1, 3);
    for (int y = 0; y < 3; ++y) bitmap.Row(y)[0] = ZColor(y, 0, 0);
    bitmap.FlipVertical();
    EXPECT_EQ(bitmap.Row(0)[0].red, 2);
    EXPECT_EQ(bitmap.Row(1)[0].red, 1);
    EXPECT_EQ(bitmap.Row(2)[0].red, 0);
}

TEST(Bitmap, AdjustsColours) {
    const auto changed = [](ZColor color, auto change) {
        ZBitmap bitmap(1, 1);
        bitmap.Fill(color);
        change(bitmap);
        return bitmap.Row(0)[0];
    };
    const ZColor grey(128, 128, 128, 9), red(200, 10, 10, 9), blue(0, 0, 255);
    EXPECT_EQ(changed(grey, [&](ZBitmap& b) { b.Colorize(blue); }), ZColor(127, 127, 127, 9));
    EXPECT_EQ(changed(grey, [&](ZBitmap& b) { b.Colorize(blue, true); }), ZColor(0, 0, 127, 9));
    EXPECT_EQ(changed(red, [](ZBitmap& b) { b.Colorize(ZColor(0, 0, 255, 0)); }), red);
    EXPECT_EQ(changed(red, [](ZBitmap& b) { b.AdjustSaturation(-300, 1); }), ZColor(200, 200, 200, 9));
    EXPECT_EQ(changed(red, [](ZBitmap& b) { b.AdjustContrastBrightness(255, 0); }), red);
    EXPECT_EQ(changed(red, [](ZBitmap& b) { b.AdjustContrastBrightness(0, 0); }), ZColor(127, 127, 127, 9));
    EXPECT_EQ(changed(red, [](ZBitmap& b) { b.AdjustContrastBrightness(510, 10); }), ZColor(255, 0, 0, 9));
    EXPECT_EQ(changed(red, [](ZBitmap& b) { b.SetAlpha(3); }), ZColor(200, 10, 10, 3));
}

TEST(AlphaMask, TakesTheAlphaAndFindsItsSpans) {
    ZBitmap bitmap(5, 2);
    bitmap.Row(1)[1] = bitmap.Row(1)[2] = ZColor(0, 0, 0, 5);
    bitmap.Row(1)[4] = ZColor(0, 0, 0, 7);
    ZAlphaMask mask;
    bitmap.ToAlphaMask(mask);
    EXPECT_EQ(mask.Row(1)[4], 7);
    mask.BuildSpans();
    EXPECT_EQ(mask.Spans(), (std::vector<ZAlphaMask::Span>{{1, 1, 2}, {1, 4, 4}}));
}

}  // namespace

TEST(Bitmap, KeepsItsTagsForItself) {
    struct Attachment : ZObject {
        std::shared_ptr<int> life = std::make_shared<int>();
    };
    constexpr uint32_t tag = ZMakeTag("TEST");
    auto attachment = std::make_unique<Attachment>();
    const std::weak_ptr life = attachment->life;
    {
        ZBitmap bitmap(2, 2);
        bitmap.tags.Add(tag, std::move(attachment));
        EXPECT_FALSE(ZBitmap(bitmap).tags.Contains(tag));
        bitmap = ZBitmap(3, 3);
        EXPECT_TRUE(bitmap.tags.GetObject(tag));
    }
    EXPECT_TRUE(life.expired());
}
