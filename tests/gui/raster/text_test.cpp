#include <climits>

#include "gui/raster/drawer_to_bitmap.h"
#include "gui/raster/text_line_layout.h"
#include "tests/gui/raster/coverage.h"
#include "tests/gui/raster/pixel_font.h"

namespace {

using namespace ZTextLayoutBits;

class Text : public testing::Test {
protected:
    void SetUp() override { OpenPixelFont(font); }

    // Where each line's visible characters begin: "0:0 4 8/3:0".
    std::string Place(const ZString& text, const ZRect& rect, int bits) {
        std::string result;
        ZTextLineLayout layout(font, text, rect, bits);
        while (layout.NextLine()) {
            std::string line;
            int top = INT_MIN;
            layout.PlaceGlyphs([&](const ZFont::Glyph&, int x, int y) {
                line += " " + std::to_string(x);
                top = y - 1;  // the baseline's distance from the line's top
            });
            if (line.empty()) line = " ";
            result += (result.empty() ? "" : "/") + (top == INT_MIN ? "" : std::to_string(top) + ":") +
                      line.substr(1);
        }
        return result;
    }

    ZFont font;
};

TEST_F(Text, BreaksAndAlignsLines) {
    const struct {
        const char* text;
        ZRect rect;
        int bits;
        const char* places;
    } cases[] = {
        {"", {0, 0, 99, 99}, 0, ""},
        {"AB CD", {0, 0, 99, 99}, 0, "0:0 4 12 16"},
        {"AB CD", {0, 0, 15, 99}, 0, "0:0 4/3:0 4"},
        {"ABCDEFG", {0, 0, 15, 99}, 0, "0:0 4 8 12/3:0 4 8"},
        {"AB CDEFGH", {0, 0, 15, 99}, 0, "0:0 4/3:0 4 8 12/6:0 4"},
        {"WA", {0, 0, 5, 99}, 0, ""},
        {"AB\nCD", {0, 0, 99, 99}, 0, "0:0 4/3:0 4"},
        {"A\n\nB\n", {0, 0, 99, 99}, 0, "0:0//6:0"},
        {"AB\nCD", {0, 0, 99, 99}, SingleLine, "0:0 4"},
        {"AB CD", {0, 0, 3, 99}, SingleLine, "0:0 4 12 16"},
        {"A\rB\tC", {0, 0, 99, 99}, 0, "0:0 4 12"},
        {"AB", {10, 0, 18, 99}, Centre, "0:11 15"},
        {"ABCDE", {10, 0, 18, 99}, Centre | SingleLine, "0:5 9 13 17 21"},
        {"AB", {10, 0, 18, 99}, Right, "0:11 15"},
        {"AB", {0, 10, 99, 19}, VerticalCentre, "13:0 4"},
        {"AB", {0, 10, 99, 19}, Bottom, "17:0 4"},
        {"A\nB\nC\nD", {0, 10, 99, 16}, VerticalCentre, "10:0/13:0/16:0"},
        // 3 pixels over 6 gaps: the blanks share them.
        {"A B C D", {0, 0, 22, 99}, Justified, "0:0 9 19/3:0"},
        // 9 pixels over 4 gaps.
        {"ABCD EFGHI", {0, 0, 24, 99}, Justified, "0:0 6 12 18/3:0 4 8 12 16"},
        {"A B\nC D", {0, 0, 22, 99}, Justified, "0:0 8/3:0 8"},
    };
    for (const auto& test : cases)
        EXPECT_EQ(Place(test.text, test.rect, test.bits), test.places) << test.text << ", " << test.bits;
}

TEST_F(Text, KnowsItsSize) {
    const ZTextLineLayout layout(font, "AB CD\nEFG", {0, 0, 15, 0}, 0);
    EXPECT_EQ(layout.GetTotalHeight(), 9);
    EXPECT_EQ(layout.GetMaxWidth(), 12);

    font.extraSpacing = 1;
    EXPECT_EQ(font.GetTextWidth("AB W"), 4 * 5 + 4);
    EXPECT_EQ(font.GetLongestWordWidth("A BB WWW CC"), 27);

    font.extraSpacing = 0;
    const struct {
        const char* text;
        int maxWidth, wrapped, wrappedWidth, notWrapped, notWrappedWidth;
    } cases[] = {
        {"AB CD", 16, 3, 8, 4, 16}, {"ABCDEFG", 19, 4, 16, 4, 16}, {"AB CD", 20, 5, 20, 5, 20},
        {"AB\nCD", 99, 3, 8, 2, 8}, {"", 9, 0, 0, 0, 0},
    };
    for (const auto& test : cases) {
        int width;
        EXPECT_EQ(font.FitText(test.text, test.maxWidth, &width), test.wrapped) << test.text;
        EXPECT_EQ(width, test.wrappedWidth) << test.text;
        EXPECT_EQ(font.FitTextNoWrap(test.text, test.maxWidth, &width), test.notWrapped) << test.text;
        EXPECT_EQ(width, test.notWrappedWidth) << test.text;
    }
}

TEST_F(Text, IsDrawnInsideTheClipRectangleOnly) {
    CoverageSheet sheet(12, 3);
    ZDrawerToZBitmap drawer(sheet);
    drawer.AlignedTextOut(font, {0, 0, 11, 2}, "ABC", 0, CoverageSheet::ink, ZColorOp::Copy);
    EXPECT_EQ(sheet.Show(0), "- - - - - - - - - - - -");
    EXPECT_EQ(sheet.Show(1), "255 - - - 255 - - - 255 - - -");

    CoverageSheet clipped(12, 3);
    clipped.SetClipRect({1, 0, 7, 2});
    ZDrawerToZBitmap clippedDrawer(clipped);
    clippedDrawer.AlignedTextOut(font, {0, 0, 11, 2}, "ABC", 0, CoverageSheet::ink, ZColorOp::Copy);
    EXPECT_EQ(clipped.Show(1), "- - - - 255 - - - - - - -");
}

TEST_F(Text, HasReliefFromElevenPixelsOn) {
    for (const int height : {10, 11}) {
        OpenPixelFont(font, height);
        ZBitmap sheet(5, height + 1);
        ZDrawerToZBitmap drawer(sheet);
        drawer.reliefAlpha = 128;
        drawer.AlignedTextOut(font, {0, 0, 4, height}, "A", 0, ZColor(255, 255, 255), ZColorOp::Copy);
        EXPECT_EQ(sheet.Row(height - 2)[0], ZColor(255, 255, 255));
        EXPECT_EQ(sheet.Row(height - 1)[1], height > 10 ? ZColor(0, 0, 0, 128) : ZColor(0, 0, 0, 0));

        ZBitmap empty(5, height + 1);
        ZDrawerToZBitmap emptyDrawer(empty);
        emptyDrawer.reliefAlpha = 255;
        emptyDrawer.AlignedTextOut(font, {0, 0, 4, height}, "A", 0, ZColor(255, 255, 255, 0), ZColorOp::Copy);
        EXPECT_EQ(empty.Colors(), std::vector(empty.Colors().size(), ZColor(0, 0, 0, 0)));
    }
}

}  // namespace
