#pragma once

#include "core/content/content.h"
#include "core/content/rect.h"
#include "gui/raster/font.h"

// Breaks a text into lines that fit into a rectangle and places them there, one after the other:
//
//     ZTextLineLayout layout(font, text, rect, ZTextLayoutBits::Centre);
//     while (layout.NextLine()) layout.PlaceGlyphs([](const ZFont::Glyph& glyph, int x, int y) { … });
//
// The size of the whole text is known from the beginning.
class ZTextLineLayout {
public:
    // The font and the text must outlive the layout.
    ZTextLineLayout(ZFont& textFont, const ZString& wholeText, const ZRect& rectangle, int layoutBits);

    int GetTotalHeight() const { return totalHeight; }
    int GetMaxWidth() const { return maxWidth; }

    // False behind the last line, or when the next one begins below the rectangle.
    bool NextLine();
    // Calls back for everything visible in the line, with the place of the glyph's image.
    template <typename Place>
    void PlaceGlyphs(Place&& place);

private:
    // Answers the line's length, 0 behind the last one.
    int MeasureLine(int start, int& width);
    void Align(int width);

    ZFont& font;
    const ZString& text;
    const ZRect rect;
    const int bits;
    int totalHeight = 0;
    int maxWidth = 0;

    int first = 0;  // characters of the line
    int end = 0;
    int x = 0;
    int y = 0;
    // What a justified line adds: `gap` after every character, and `remainder`, which the blanks share.
    int gap = 0;
    int remainder = 0;
    int blanks = 0;
};

template <typename Place>
void ZTextLineLayout::PlaceGlyphs(Place&& place) {
    int pen = x, left = remainder, blanksLeft = blanks;
    for (int i = first; i < end; ++i) {
        const char16_t character = text[i];
        if (character < u' ' && character != u'\t') continue;
        const ZFont::Glyph& glyph = font.GetGlyph(character);
        if (!glyph.coverage.IsEmpty()) place(glyph, pen + glyph.left, y + glyph.top);
        pen += glyph.advance + font.extraSpacing + gap;
        if (character > u' ' || blanksLeft == 0) continue;
        const int share = left / blanksLeft--;
        left -= share;
        pen += share;
    }
}
