// Pictures and masks drawn pixel for pixel.

#include <algorithm>
#include <cstring>

#include "gui/raster/alpha_mask.h"
#include "gui/raster/bitmap.h"
#include "gui/raster/pixel_operations.h"

namespace {

// The part of a blit that lies inside both the target's clip rectangle and the source. Coordinates may be far
// outside, since graphs compute them from numbers that the user enters.
struct ClippedBlit {
    ClippedBlit(const ZRect& rect, const ZRect& clip, const ZBaseBitmap& source, int x, int y)
        : target(rect), sourceX(x), sourceY(y) {
        if (target.IsEmpty()) return;
        Cut(target.left, target.right, sourceX, clip.left, clip.right, source.Width());
        Cut(target.top, target.bottom, sourceY, clip.top, clip.bottom, source.Height());
    }

    static void Cut(int& first, int& last, int& position, int64_t clipFirst, int64_t clipLast, int size) {
        const int64_t start = std::max({int64_t{first}, clipFirst, int64_t{first} - position});
        const int64_t offset = start - first + position;
        const int64_t end = std::min({int64_t{last}, clipLast, start + size - offset - 1});
        const bool isVisible = start <= end;
        first = isVisible ? static_cast<int>(start) : 0;
        last = isVisible ? static_cast<int>(end) : -1;
        position = isVisible ? static_cast<int>(offset) : 0;
    }

    ZRect target;
    int sourceX;
    int sourceY;
};

ZAlphaMask Inverted(const ZAlphaMask& mask) {
    ZAlphaMask inverted;
    inverted.SetSize(mask.Width(), mask.Height());
    std::transform(mask.Row(0), mask.Row(mask.Height()), inverted.Row(0),
                   [](uint8_t value) { return static_cast<uint8_t>(255 - value); });
    return inverted;
}

}  // namespace

template <ZColorOp Op>
void ZBitmap::BitBlt(const ZRect& rect, const ZBitmap& source, int sourceX, int sourceY, uint8_t opacity) {
    if (source.IsIndexed()) return BitBlt<Op>(rect, source.ToTrueColor(), sourceX, sourceY, opacity);
    const ClippedBlit blit(rect, clip, source, sourceX, sourceY);
    if (blit.target.IsEmpty()) return;
    for (int y = blit.target.top; y <= blit.target.bottom; ++y) {
        ZColor* const target = Row(y) + blit.target.left;
        const ZColor* const pixels = source.Row(blit.sourceY + y - blit.target.top) + blit.sourceX;
        if constexpr (Op == ZColorOp::Copy)
            std::memmove(target, pixels, sizeof(ZColor) * blit.target.Width());
        else
            ZDrawRow<Op>(target, blit.target.Width(), pixels, opacity);
    }
}

void ZBitmap::BlitCopyWithOpacity(const ZRect& rect, const ZBitmap& source, int sourceX, int sourceY,
                                  uint8_t opacity) {
    if (source.IsIndexed()) return BlitCopyWithOpacity(rect, source.ToTrueColor(), sourceX, sourceY, opacity);
    const ClippedBlit blit(rect, clip, source, sourceX, sourceY);
    if (blit.target.IsEmpty()) return;
    for (int y = blit.target.top; y <= blit.target.bottom; ++y)
        ZDrawRow<ZColorOp::Copy>(Row(y) + blit.target.left, blit.target.Width(),
                                 source.Row(blit.sourceY + y - blit.target.top) + blit.sourceX, opacity);
}

template <ZColorOp Op>
void ZBitmap::BitBltOp(const ZRect& rect, const ZAlphaMask& mask, int maskX, int maskY, ZColor color,
                       bool invert) {
    if (invert) return BitBltOp<Op>(rect, Inverted(mask), maskX, maskY, color);
    const ClippedBlit blit(rect, clip, mask, maskX, maskY);
    const ZRect& target = blit.target;
    if (target.IsEmpty()) return;
    const auto drawRun = [&](int row, int first, int last) {
        if (first > last) return;
        ZDrawRow<Op>(Row(target.top + row - blit.sourceY) + target.left + first - blit.sourceX,
                     last - first + 1, color, mask.Row(row) + first);
    };
    const int lastColumn = blit.sourceX + target.Width() - 1;
    const int lastRow = blit.sourceY + target.Height() - 1;
    if (!mask.HasSpans()) {
        for (int row = blit.sourceY; row <= lastRow; ++row) drawRun(row, blit.sourceX, lastColumn);
        return;
    }
    for (const ZAlphaMask::Span& span : mask.Spans()) {
        if (span.row > lastRow) break;
        if (span.row >= blit.sourceY)
            drawRun(span.row, std::max(span.first, blit.sourceX), std::min(span.last, lastColumn));
    }
}

template <ZColorOp Op>
void ZBitmap::PatBlt(const ZRect& rect, const ZBitmap& pattern, const ZRect& band, uint8_t opacity,
                     Point origin) {
    if (pattern.IsIndexed()) return PatBlt<Op>(rect, pattern.ToTrueColor(), band, opacity, origin);
    const ZRect tile = ZRect().Intersect(band, {0, 0, pattern.width - 1, pattern.height - 1});
    const ZRect area = ZRect().Intersect(rect, clip);
    if (tile.IsEmpty() || area.IsEmpty()) return;
    const auto phase = [](int position, int start, int size) {
        const auto offset = (int64_t{position} - start) % size;
        return static_cast<int>(offset < 0 ? offset + size : offset);
    };
    const int firstColumn = phase(area.left, origin.x, tile.Width());
    for (int y = area.top; y <= area.bottom; ++y) {
        const ZColor* const pixels = pattern.Row(tile.top + phase(y, origin.y, tile.Height())) + tile.left;
        for (int x = area.left, column = firstColumn; x <= area.right; column = 0) {
            const int count = std::min(tile.Width() - column, area.right - x + 1);
            ZDrawRow<Op>(Row(y) + x, count, pixels + column, opacity);
            x += count;
        }
    }
}

#define INSTANCE(Op)                                                                                        \
    template void ZBitmap::BitBlt<ZColorOp::Op>(const ZRect&, const ZBitmap&, int, int, uint8_t);           \
    template void ZBitmap::BitBltOp<ZColorOp::Op>(const ZRect&, const ZAlphaMask&, int, int, ZColor, bool); \
    template void ZBitmap::PatBlt<ZColorOp::Op>(const ZRect&, const ZBitmap&, const ZRect&, uint8_t, Point);
Z_FOR_EACH_COLOR_OP(INSTANCE)
#undef INSTANCE
