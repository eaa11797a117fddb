#include "gui/raster/text_line_layout.h"

#include <climits>

ZTextLineLayout::ZTextLineLayout(ZFont& textFont, const ZString& wholeText, const ZRect& rectangle,
                                 int layoutBits)
    : font(textFont), text(wholeText), rect(rectangle), bits(layoutBits) {
    for (int start = 0, width = 0; const int count = MeasureLine(start, width); start += count) {
        totalHeight += font.GetLineHeight();
        maxWidth = std::max(maxWidth, width);
    }
    const int space = std::max(rect.Height() - totalHeight, 0);
    y = rect.top - font.GetLineHeight();
    if (bits & ZTextLayoutBits::VerticalCentre)
        y += space / 2;
    else if (bits & ZTextLayoutBits::Bottom)
        y += space;
}

int ZTextLineLayout::MeasureLine(int start, int& width) {
    if (!(bits & ZTextLayoutBits::SingleLine)) return font.FitText(text, rect.Width(), &width, start);
    return start == 0 ? font.FitTextNoWrap(text, INT_MAX, &width) : 0;
}

bool ZTextLineLayout::NextLine() {
    const int top = y + font.GetLineHeight();
    if (end > 0 && top > rect.bottom) return false;
    int width = 0;
    const int count = MeasureLine(end, width);
    if (count == 0) return false;
    first = end;
    end += count;
    y = top;
    Align(width);
    return true;
}

void ZTextLineLayout::Align(int width) {
    const int space = rect.Width() - width;
    x = rect.left;
    gap = remainder = blanks = 0;
    switch (bits & ZTextLayoutBits::Justified) {
        case ZTextLayoutBits::Centre:
            x += (space + 1) >> 1;
            break;
        case ZTextLayoutBits::Right:
            x += space;
            break;
        case ZTextLayoutBits::Justified: {
            // Only a line that goes on in the next one is stretched.
            if (bits & ZTextLayoutBits::SingleLine || end == text.Length() || text[end - 1] == u'\n') break;
            // The blank at the end of the line counts for the gaps, but gets no share of the remainder.
            const int gaps = end - first - 1;
            gap = gaps > 0 ? space / gaps : 0;
            remainder = space - gap * gaps;
            for (int i = first; i < end - 1; ++i) blanks += text[i] == u' ' || text[i] == u'\t';
            break;
        }
    }
}
