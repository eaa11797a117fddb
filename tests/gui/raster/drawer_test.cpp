#include "gui/raster/drawer.h"

#include <limits>

#include "core/exception.h"
#include "gui/raster/alpha_mask.h"
#include "gui/raster/drawer_to_bitmap.h"
#include "tests/gui/raster/coverage.h"

namespace {

using enum ZColorOp;

// Records the blits that it is asked for.
class BlitRecorder : public ZDrawerToZBitmap {
public:
    using ZDrawerToZBitmap::ZDrawerToZBitmap;

    void BitBlt(const ZRect& rect, const ZBitmap&, int, int, uint8_t, ZColorOp) override {
        Note("blit", rect);
    }
    void StretchBlt(const ZRect& rect, const ZBitmap&, const ZRect& sourceRect, uint8_t, ZColorOp) override {
        Note("stretch", rect);
        Note(" from", sourceRect);
    }

    std::string notes;

private:
    void Note(const char* what, const ZRect& rect) {
        notes += what;
        for (const int edge : {rect.left, rect.top, rect.right, rect.bottom})
            notes += " " + std::to_string(edge);
        notes += ";";
    }
};

TEST(Drawer, APartHasItsOwnCoordinates) {
    CountSheet sheet(10, 3);
    ZDrawerToZBitmap whole(sheet);
    ZDrawer part(whole, -10, -20, 100, 50);
    EXPECT_EQ(part.GetWidth(), 100);
    EXPECT_EQ(ZDrawer(whole, 4, 0).GetWidth(), 6);
    EXPECT_EQ(part.GetClipRect(), (ZRect{10, 20, 19, 22}));
    part.FillRectangle({10, 20, 12, 20}, CountSheet::one, AddAndOverflow);
    part.PolyLine({{10, 21}, {11, 21}}, CountSheet::one, AddAndOverflow);
    part.SetPixel({19, 22}, CountSheet::one);
    EXPECT_EQ(sheet.Show(0) + sheet.Show(1) + sheet.Show(2), "111000000011000000000000000001");
}

TEST(Drawer, TilesAreCutAndNeverScaled) {
    ZBitmap sheet(20, 20);
    const ZBitmap source(9, 9);
    BlitRecorder recorder(sheet);
    ZDrawer part(recorder, 0, 0);
    part.PatBlt({0, 0, 4, 2}, source, {0, 0, 2, 1}, 255, Copy);
    EXPECT_EQ(recorder.notes, "blit 0 0 2 1;blit 3 0 4 1;blit 0 2 2 2;blit 3 2 4 2;");
    recorder.notes.clear();
    part.StretchBltH({0, 0, 7, 3}, source, {1, 5, 2, 7}, 255, Copy);
    EXPECT_EQ(recorder.notes, "stretch 0 0 7 2; from 1 5 2 7;stretch 0 3 7 3; from 1 5 2 5;");
    recorder.notes.clear();
    part.StretchBltV({0, 0, 3, 7}, source, {5, 1, 7, 2}, 255, Copy);
    EXPECT_EQ(recorder.notes, "stretch 0 0 2 7; from 5 1 7 2;stretch 3 0 3 7; from 5 1 5 2;");
}

TEST(Drawer, FitsBitmaps) {
    ZBitmap sheet(1, 1);
    const ZBitmap source(200, 200);
    const struct {
        ZRect rect, sourceRect;
        int placement;
        const char* notes;
    } cases[] = {
        {{0, 0, 40, 40}, {0, 0, 100, 50}, 0, "stretch 0 10 40 30; from 0 0 100 50;"},
        {{0, 0, 40, 40}, {0, 0, 20, 10}, 0, "blit 10 15 30 25;"},
        {{0, 0, 40, 40}, {0, 0, 20, 10}, ZDrawer::Right | ZDrawer::Bottom, "blit 20 30 40 40;"},
        {{0, 0, 40, 40},
         {0, 0, 20, 10},
         ZDrawer::FullWidth | ZDrawer::Top,
         "stretch 0 0 40 10; from 0 0 20 10;"},
        {{0, 0, 5, 20}, {0, 0, 10, 10}, 0, "stretch 0 7 5 12; from 0 0 10 10;"},
        {{0, 0, 0, 20}, {0, 0, 10, 10}, 0, ""},
    };
    for (const auto& c : cases) {
        BlitRecorder recorder(sheet);
        recorder.DrawBitmapFitted(c.rect, source, c.sourceRect, c.placement, 255, Copy);
        EXPECT_EQ(recorder.notes, c.notes);
    }
}

TEST(DrawerToZBitmap, OpaqueFillsAreExact) {
    ZBitmap bitmap(2, 1);
    ZDrawerToZBitmap drawer(bitmap);
    drawer.FillRectangle({0, 0, 0, 0}, ZColor(255, 255, 255), Alphablend);
    drawer.FillRectangle({1, 0, 1, 0}, ZColor(255, 255, 255, 254), Alphablend);
    EXPECT_EQ(drawer.GetPixel({0, 0}), ZColor(255, 255, 255));
    EXPECT_EQ(drawer.GetPixel({1, 0}), ZColor(253, 253, 253, 0));
    EXPECT_EQ(drawer.GetPixel({2, 0}), ZColor(0, 0, 0));
}

// Graphs compute positions from the user's numbers, so these may lie anywhere.
TEST(DrawerToZBitmap, DrawsNothingFarAway) {
    constexpr int low = std::numeric_limits<int>::min(), high = std::numeric_limits<int>::max();
    CountSheet sheet(4, 4);
    ZDrawerToZBitmap drawer(sheet);
    const ZBitmap source(9, 9);
    ZAlphaMask mask;
    source.ToAlphaMask(mask);
    for (const ZRect& rect : {ZRect{high, 0, low, 3},
                              {0, high, 3, low},
                              {low, low, low + 9, high},
                              {high - 9, low, high, high},
                              {low, high - 9, high, high}}) {
        drawer.FillRectangle(rect, CountSheet::one, AddAndOverflow);
        drawer.Rectangle(rect, CountSheet::one, AddAndOverflow);
        drawer.RoundRectangle(rect, 3, CountSheet::one, AddAndOverflow);
        drawer.FillRoundRectangle(rect, 3, CountSheet::one, AddAndOverflow);
        drawer.FillRectangleGradient(rect, CountSheet::one, CountSheet::one, 2, AddAndOverflow);
        drawer.Circle({rect.left, rect.top}, 9, CountSheet::one, AddAndOverflow);
        drawer.FillCircle({rect.left, rect.top}, 9, CountSheet::one, AddAndOverflow);
        for (const int position : {low, 0, high}) {
            drawer.BitBlt(rect, source, position, position, 255, AddAndOverflow);
            drawer.BitBltMask(rect, mask, position, position, CountSheet::one, AddAndOverflow);
        }
    }
    for (int y = 0; y < 4; ++y) EXPECT_EQ(sheet.Show(y), "0000");
}

TEST(DrawerToZBitmap, GradientsRunFromTheFirstColourToTheSecond) {
    ZBitmap bitmap(3, 3);
    ZDrawerToZBitmap drawer(bitmap);
    drawer.FillRectangleGradient({0, 0, 2, 2}, ZColor(0, 0, 0), ZColor(255, 255, 255), 2, Copy);
    EXPECT_EQ(bitmap.Row(0)[2], ZColor(0, 0, 0, 254));
    EXPECT_EQ(bitmap.Row(1)[2], ZColor(126, 126, 126, 254));
    EXPECT_EQ(bitmap.Row(2)[0], ZColor(254, 254, 254, 254));
    drawer.FillRectangleGradient({0, 0, 2, 0}, ZColor(0, 0, 0), ZColor(255, 0, 0), 1, Copy);
    EXPECT_EQ(bitmap.Row(0)[2], ZColor(254, 0, 0, 254));
}

TEST(Drawer, AFrameKeepsItsCornersAndFillsTheRest) {
    ZBitmap target(20, 20);
    const ZBitmap source(4, 4);
    const auto draw = [&](const ZRect& rect, const ZBitmapFrame& frame) {
        BlitRecorder recorder(target);
        ZDrawer(recorder, 0, 0, 20, 20).DrawBitmapFrame(rect, source, source.GetArea(), frame, 255, Copy);
        return recorder.notes;
    };
    EXPECT_EQ(draw({1, 1, 4, 4}, {1, 1}), "blit 1 1 4 4;");
    EXPECT_EQ(draw({0, 0, 9, 3}, {1, 0, ZBitmapFill::Stretch, {}, ZBitmapFill::Pattern}),
              "blit 0 0 0 3;stretch 1 0 8 3; from 1 0 2 3;blit 9 0 9 3;");
    EXPECT_THROW(draw({0, 0, 9, 9}, {0, 0, ZBitmapFill{4}}), ZException);
}

TEST(Drawer, ComposedShapesCoverTheirPixelsOnce) {
    CountSheet sheet(8, 3);
    ZDrawerToZBitmap drawer(sheet);
    drawer.DrawHorizontalLine(5, 0, 2, CountSheet::one, AddAndOverflow);
    ZBitmap dash(4, 1);
    dash.Fill(CountSheet::one);
    drawer.DrawBitmapCentered({3, 1}, dash, 255, AddAndOverflow);
    {
        const ZDrawerClipGuard outer(drawer, {1, 0, 7, 2}), inner(drawer, {0, 2, 5, 2});
        // A gradient comes out one step darker in each channel.
        drawer.FillRectangleGradientMirrored({0, 2, 7, 2}, ZColor(2, 2, 2), ZColor(8, 8, 8), 1,
                                             AddAndOverflow);
    }
    EXPECT_EQ(drawer.GetClipRect(), sheet.GetArea());
    EXPECT_EQ(sheet.Show(0), "00111100");
    EXPECT_EQ(sheet.Show(1), "01111000");
    EXPECT_EQ(sheet.Show(2), "03577500");
}

TEST(Drawer, ASelectionIsFaintInASolidOutline) {
    struct Styled : ZDrawerToZBitmap {
        using ZDrawerToZBitmap::ZDrawerToZBitmap;
        ZColor GetStateColor(ZStdColor) override { return {0, 0, 255, 127}; }
    };
    ZBitmap bitmap(3, 3);
    Styled(bitmap).DrawSelectionRectangle({2, 2, 0, 0}, {});
    EXPECT_EQ(bitmap.Row(1)[0].blue, 254);
    EXPECT_EQ(bitmap.Row(1)[1].blue, 24);
}

}  // namespace
