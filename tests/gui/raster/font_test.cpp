#include "gui/raster/font.h"

#include <gtest/gtest.h>

#include "core/library_end.h"
#include "tests/gui/raster/pixel_font.h"
#include "tests/support/print.h"
#include "tests/support/thrown.h"

namespace {

const ZFontDescriptor Sans{.path = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf"};
const ZFontDescriptor BoldSans{.path = "/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf"};

int CountCovered(const ZAlphaMask& mask) {
    int count = 0;
    for (int y = 0; y < mask.Height(); ++y)
        count += static_cast<int>(mask.Width() - std::count(mask.Row(y), mask.Row(y) + mask.Width(), 0));
    return count;
}

TEST(Font, RendersGlyphsAtItsSize) {
    ZFont font;
    font.OpenDescriptor(Sans);
    font.SetSize(12, 0);
    EXPECT_GE(font.GetLineHeight(), 12);
    const ZFont::Glyph& glyph = font.GetGlyph(u'H');
    EXPECT_EQ(glyph.top + glyph.coverage.Height(), font.GetAscent()) << "it stands on the baseline";
    EXPECT_GT(CountCovered(glyph.coverage), 12);
    EXPECT_TRUE(glyph.coverage.HasSpans());
    EXPECT_EQ(&glyph, &font.GetGlyph(u'H'));

    const int advance = glyph.advance;
    EXPECT_GT(font.GetAdvance(u' '), 0);
    EXPECT_TRUE(font.GetGlyph(u' ').coverage.IsEmpty());
    EXPECT_EQ(font.GetAdvance(u'\t'), font.GetAdvance(u' ')) << "no sign for a missing character";
    EXPECT_EQ(font.GetAdvance(u'\n'), 0);
    EXPECT_EQ(font.GetTextWidth(ZString::FromUTF8("\U0001F3B8")), font.GetAdvance(u'\uFFFF'))
        << "one sign for a character of two code units";

    font.SetSize(24, 0);
    EXPECT_NEAR(font.GetGlyph(u'H').advance, 2 * advance, 1);
    for (const double size : {1e9, std::numeric_limits<double>::quiet_NaN()})
        EXPECT_EQ(ThrownMessage([&] { font.SetSize(size, size); }), "Unable to accept required font size.")
            << size;
}

// Advances that are rounded by more than that tear words apart.
TEST(Font, SpacesSmallLettersWithinHalfAPixelOfTheirDesign) {
    constexpr int scale = 64;
    ZFont small, large;
    small.OpenDescriptor(Sans);
    small.SetSize(12, 0);
    large.OpenDescriptor(Sans);
    large.SetSize(12 * scale, 0);
    for (char16_t letter = u' '; letter <= u'~'; ++letter)
        EXPECT_NEAR(small.GetAdvance(letter), large.GetAdvance(letter) * 1. / scale, 0.51)
            << static_cast<char>(letter);
}

TEST(Font, ReadsPixelFonts) {
    ZFont font;
    OpenPixelFont(font);
    const ZFont::Glyph& glyph = font.GetGlyph(u'A');
    ASSERT_EQ(glyph.coverage.Width(), 1);
    EXPECT_EQ(glyph.coverage.Row(0)[0], 255);
}

// The width of a slanted or widened letter against the plain one.
TEST(Font, ImitatesOnlyMissingStyles) {
    const auto getWidths = [](const ZFontDescriptor& descriptor, bool bold, bool italic) {
        ZFont font;
        font.OpenDescriptor(descriptor);
        font.SetSize(100, 0);
        const double plain = font.GetGlyph(u'I').coverage.Width();
        font.SetStyle(bold, italic);
        EXPECT_EQ(font.GetDescriptor().bold, bold || &descriptor == &BoldSans);
        EXPECT_EQ(font.GetDescriptor().italic, italic);
        return font.GetGlyph(u'I').coverage.Width() - plain;
    };
    EXPECT_EQ(getWidths(Sans, false, false), 0);
    const double wider = getWidths(Sans, true, false), slanted = getWidths(Sans, false, true);
    EXPECT_GT(wider, 1);
    EXPECT_NEAR(slanted, 73 * .25, 2) << "by the height of a capital letter";
    EXPECT_NEAR(getWidths(Sans, true, true), wider + slanted, 2);
    EXPECT_EQ(getWidths(BoldSans, true, false), 0);
    EXPECT_NEAR(getWidths(BoldSans, true, true), slanted, 2);
}

TEST(Font, IsFoundInTheSystem) {
    const ZString name = "dejavu sans mono";
    const ZFontDescriptor& bold = ZFont::FindSystemFont(name, true, false, false);
    EXPECT_EQ(bold.name, "DejaVu Sans Mono");
    EXPECT_TRUE(bold.bold && !bold.italic);
    EXPECT_EQ(ThrownMessage([&] { ZFont::FindSystemFont(name, false, true, false); }),
              "Font dejavu sans mono was not found in the system with correct styles.");
    EXPECT_EQ(ThrownMessage([] { ZFont::FindSystemFont("Nowhere", false, false, true); }),
              "Font Nowhere was not found in the system.");

    for (const bool italic : {false, true})
        EXPECT_FALSE(ZFont::FindSystemFont("DejaVu Sans", false, italic, true).bold);

    ZFont font;
    font.OpenSystemFont(name, false, true, true);
    EXPECT_TRUE(font.GetDescriptor().italic) << "imitated";
    ZRunLibraryEnd();
    font.SetSize(12, 0);
    EXPECT_GT(font.GetAdvance(u'A'), 0) << "still open";
    font.OpenSystemFont(name, true, false, false);
}

TEST(Font, RefusesOtherFiles) {
    ZFont font;
    EXPECT_EQ(ThrownMessage([&] { font.OpenDescriptor({.path = "/nowhere.ttf"}); }),
              "Invalid file contents. Invalid font file format.");
    const std::string text(4096, 'x');
    // The reason that follows depends on the version of FreeType.
    const ZString message = ThrownMessage([&] { font.OpenMemory(text.data(), 4096, {}); });
    EXPECT_EQ(message.FindNoCase("Invalid file contents. "), 0) << message.ToStdString();
    EXPECT_EQ(font.GetTextWidth("abc"), 0);
}

}  // namespace
