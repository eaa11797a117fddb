#include "gui/raster/text_measuring.h"

#include "gui/raster/text_line_layout.h"

namespace {

constexpr int Unlimited = INT_MAX - 1;

}  // namespace

ZVector2DT<int> ZGetTextExtent(ZFont& font, const ZString& text) {
    return ZGetTextSizeForWidth(font, text, Unlimited, 0);
}

ZVector2DT<int> ZGetTextSizeForWidth(ZFont& font, const ZString& text, int width, int layout) {
    const ZTextLineLayout lines(font, text, {0, 0, width - 1, Unlimited - 1}, layout);
    return {lines.GetMaxWidth(), lines.GetTotalHeight()};
}

int ZGetMinimalTextWidth(ZFont& font, const ZString& text, int layout) {
    if (layout & ZTextLayoutBits::SingleLine) return ZGetTextSizeForWidth(font, text, Unlimited, layout).x;
    return font.GetLongestWordWidth(text);
}

int ZGetTextWidthForHeight(ZFont& font, const ZString& text, int height, int layout) {
    int tooNarrow = ZGetMinimalTextWidth(font, text, layout);
    int enough = ZGetTextSizeForWidth(font, text, Unlimited, layout).x;
    while (enough - tooNarrow > 1) {
        const int width = (enough + tooNarrow) / 2;
        const ZVector2DT<int> size = ZGetTextSizeForWidth(font, text, width, layout);
        if (size.y <= height)
            enough = std::min(size.x, width);
        else
            tooNarrow = width;
    }
    return enough;
}
