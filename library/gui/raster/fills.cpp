// Rectangles, rows and columns of one colour.

#include <algorithm>

#include "gui/raster/bitmap.h"
#include "gui/raster/pixel_operations.h"

namespace {

// Graphs are filled column by column. Calling ZDrawRow for each single pixel would cost more than drawing it.
template <ZColorOp Op>
[[gnu::flatten]] void DrawColumn(ZColor* top, int count, ptrdiff_t stride, ZColor color) {
    for (int y = 0; y < count; ++y) ZDrawPixel<Op>(top[y * stride], color, 255);
}

}  // namespace

template <ZColorOp Op>
void ZBitmap::FillRect(const ZRect& rect, ZColor color) {
    const ZRect area = ZRect().Intersect(rect, clip);
    if (area.IsEmpty()) return;
    if (area.Width() == 1) return DrawColumn<Op>(Row(area.top) + area.left, area.Height(), width, color);
    for (int y = area.top; y <= area.bottom; ++y)
        ZDrawRow<Op>(Row(y) + area.left, area.Width(), color, uint8_t{255});
}

void ZBitmap::FillRectDirect(const ZRect& rect, ZColor color) {
    const ZRect area = ZRect().Intersect(rect, clip);
    if (area.IsEmpty()) return;
    const int width = area.Width();
    for (int y = area.top; y <= area.bottom; ++y) {
        ZColor* const row = Row(y) + area.left;
        int x = 0;
        for (; x + 4 <= width; x += 4)
            _mm_storeu_si128(reinterpret_cast<__m128i*>(row + x), ZFourAt(color, x));
        for (; x < width; ++x) row[x] = color;
    }
}

template <ZColorOp Op>
void ZBitmap::HLine(int x1, int y, int x2, ZColor color) {
    FillRect<Op>({std::min(x1, x2), y, std::max(x1, x2), y}, color);
}

template <ZColorOp Op>
void ZBitmap::VLine(int x, int y1, int y2, ZColor color) {
    FillRect<Op>({x, std::min(y1, y2), x, std::max(y1, y2)}, color);
}

// Every pixel of the outline is drawn once.
template <ZColorOp Op>
void ZBitmap::FrameRect(const ZRect& rect, ZColor color) {
    if (rect.IsEmpty()) return;
    HLine<Op>(rect.left, rect.top, rect.right, color);
    if (rect.bottom > rect.top) HLine<Op>(rect.left, rect.bottom, rect.right, color);
    if (int64_t{rect.bottom} - rect.top < 2) return;
    VLine<Op>(rect.left, rect.top + 1, rect.bottom - 1, color);
    if (rect.right > rect.left) VLine<Op>(rect.right, rect.top + 1, rect.bottom - 1, color);
}

#define INSTANCE(Op)                                                     \
    template void ZBitmap::FillRect<ZColorOp::Op>(const ZRect&, ZColor); \
    template void ZBitmap::HLine<ZColorOp::Op>(int, int, int, ZColor);   \
    template void ZBitmap::VLine<ZColorOp::Op>(int, int, int, ZColor);   \
    template void ZBitmap::FrameRect<ZColorOp::Op>(const ZRect&, ZColor);
Z_FOR_EACH_COLOR_OP(INSTANCE)
#undef INSTANCE
