#include "gui/raster/drawer_to_bitmap.h"
#include "gui/raster/text_line_layout.h"

void ZDrawerToZBitmap::AlignedTextOut(ZFont& font, const ZRect& rect, const ZString& text, int layout,
                                      ZColor color, ZColorOp op) {
    const auto draw = [&]<ZColorOp Op>(const ZRect& area, ZColor ink) {
        if (ink.alpha == 0) return;
        ZTextLineLayout lines(font, text, area, layout);
        while (lines.NextLine()) {
            lines.PlaceGlyphs([&](const ZFont::Glyph& glyph, int x, int y) {
                const ZRect place{x, y, x + glyph.coverage.Width() - 1, y + glyph.coverage.Height() - 1};
                bitmap->BitBltOp<Op>(place, glyph.coverage, 0, 0, ink);
            });
        }
    };
    constexpr int smallestLineWithRelief = 11;
    const ZColor relief(255 - color.red, 255 - color.green, 255 - color.blue,
                        (color.alpha + 1) * reliefAlpha >> 8);
    ZBoundary("ZDrawerToZBitmap::AlignedTextOut", [&] {
        ZWithColorOp(op, [&]<ZColorOp Op>() {
            if (font.GetLineHeight() >= smallestLineWithRelief)
                draw.template operator()<Op>({rect.left + 1, rect.top + 1, rect.right + 1, rect.bottom + 1},
                                             relief);
            draw.template operator()<Op>(rect, color);
        });
    });
}
