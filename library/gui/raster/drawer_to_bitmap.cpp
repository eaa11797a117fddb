#include "gui/raster/drawer_to_bitmap.h"

#include <algorithm>

#include "core/exception.h"

namespace {

// Calls draw.operator()<Op>() for the operation.
template <typename Draw>
void Run(const char* label, ZColorOp op, Draw&& draw) {
    ZBoundary(label, [&] { ZWithColorOp(op, draw); });
}

}  // namespace

void ZDrawerToZBitmap::BitBlt(const ZRect& rect, const ZBitmap& source, int sourceX, int sourceY,
                              uint8_t opacity, ZColorOp op) {
    Run("ZDrawerToZBitmap::BitBlt", op,
        [&]<ZColorOp Op>() { bitmap->BitBlt<Op>(rect, source, sourceX, sourceY, opacity); });
}

void ZDrawerToZBitmap::BitBltMask(const ZRect& rect, const ZAlphaMask& mask, int maskX, int maskY,
                                  ZColor color, ZColorOp op) {
    ZWithColorOp(op, [&]<ZColorOp Op>() { bitmap->BitBltOp<Op>(rect, mask, maskX, maskY, color); });
}

void ZDrawerToZBitmap::PatBlt(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect,
                              uint8_t opacity, ZColorOp op) {
    Run("ZDrawerToZBitmap::PatBlt", op, [&]<ZColorOp Op>() {
        bitmap->PatBlt<Op>(rect, source, sourceRect, opacity, {rect.left, rect.top});
    });
}

void ZDrawerToZBitmap::StretchBlt(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect,
                                  uint8_t opacity, ZColorOp op) {
    Run("ZDrawerToZBitmap::StretchBlt", op, [&]<ZColorOp Op>() {
        bitmap->StretchBlt<Op>(rect, source, static_cast<float>(sourceRect.left),
                               static_cast<float>(sourceRect.top), static_cast<float>(sourceRect.right),
                               static_cast<float>(sourceRect.bottom), opacity);
    });
}

void ZDrawerToZBitmap::StretchBltH(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect,
                                   uint8_t opacity, ZColorOp op) {
    Run("ZDrawerToZBitmap::StretchBltH", op, [&]<ZColorOp Op>() {
        bitmap->StretchBltH<Op>(rect, source, static_cast<float>(sourceRect.left), sourceRect.top,
                                static_cast<float>(sourceRect.right), sourceRect.bottom, opacity);
    });
}

void ZDrawerToZBitmap::StretchBltV(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect,
                                   uint8_t opacity, ZColorOp op) {
    Run("ZDrawerToZBitmap::StretchBltV", op, [&]<ZColorOp Op>() {
        bitmap->StretchBltV<Op>(rect, source, sourceRect.left, static_cast<float>(sourceRect.top),
                                sourceRect.right, static_cast<float>(sourceRect.bottom), opacity);
    });
}

void ZDrawerToZBitmap::LineTo(Point point, ZColor color, ZColorOp op) {
    ZWithColorOp(op, [&]<ZColorOp Op>() { bitmap->LineTo<Op>(point, color); });
}

void ZDrawerToZBitmap::LineToF(PointF point, ZColor color, ZColorOp op) {
    ZWithColorOp(op, [&]<ZColorOp Op>() { bitmap->LineTo<Op>(point, color); });
}

void ZDrawerToZBitmap::PolyLine(const Points& points, ZColor color, ZColorOp op) {
    ZWithColorOp(op, [&]<ZColorOp Op>() { bitmap->PolyLine<Op>(points, color); });
}

void ZDrawerToZBitmap::Rectangle(const ZRect& rect, ZColor color, ZColorOp op) {
    ZWithColorOp(op, [&]<ZColorOp Op>() { bitmap->FrameRect<Op>(rect, color); });
}

void ZDrawerToZBitmap::FillRectangle(const ZRect& rect, ZColor color, ZColorOp op) {
    if (op == ZColorOp::Copy || (op == ZColorOp::Alphablend && color.alpha == 255))
        return bitmap->FillRectDirect(rect, color);
    ZWithColorOp(op, [&]<ZColorOp Op>() { bitmap->FillRect<Op>(rect, color); });
}

void ZDrawerToZBitmap::FillRectangleGradient(const ZRect& rect, ZColor from, ZColor to, int direction,
                                             ZColorOp op) {
    if (rect.IsEmpty()) return;
    const bool across = direction == 1;
    const int64_t start = across ? rect.left : rect.top, end = across ? rect.right : rect.bottom;
    const ZRect visible = ZRect().Intersect(rect, GetClipRect());
    const int last = across ? visible.right : visible.bottom;
    for (int line = across ? visible.left : visible.top; line <= last; ++line) {
        const int weight = static_cast<int>(255 * (line - start) / std::max<int64_t>(end - start, 1));
        const auto mix = [weight](int a, int b) { return ((255 - weight) * a + weight * b) >> 8; };
        const ZColor color(mix(from.red, to.red), mix(from.green, to.green), mix(from.blue, to.blue),
                           mix(from.alpha, to.alpha));
        FillRectangle(
            across ? ZRect{line, rect.top, line, rect.bottom} : ZRect{rect.left, line, rect.right, line},
            color, op);
    }
}

void ZDrawerToZBitmap::RoundRectangle(const ZRect& rect, int radius, ZColor color, ZColorOp op) {
    ZWithColorOp(op, [&]<ZColorOp Op>() { bitmap->DrawRoundRect<Op>(rect, radius, color); });
}

void ZDrawerToZBitmap::FillRoundRectangle(const ZRect& rect, int radius, ZColor color, ZColorOp op) {
    ZWithColorOp(op, [&]<ZColorOp Op>() { bitmap->FillRoundRect<Op>(rect, radius, color); });
}

void ZDrawerToZBitmap::Circle(Point centre, int radius, ZColor color, ZColorOp op) {
    ZWithColorOp(op, [&]<ZColorOp Op>() { bitmap->DrawCircle<Op>(centre, radius, color); });
}

void ZDrawerToZBitmap::FillCircle(Point centre, int radius, ZColor color, ZColorOp op) {
    ZWithColorOp(op, [&]<ZColorOp Op>() { bitmap->FillCircle<Op>(centre, radius, color); });
}

void ZDrawerToZBitmap::FillPolygon(const Points& points, ZColor color, ZColorOp op) {
    Run("ZDrawerToZBitmap::FillPolygon", op, [&]<ZColorOp Op>() { bitmap->FillPolygon<Op>(points, color); });
}

ZColor ZDrawerToZBitmap::GetPixel(Point point) const {
    return bitmap->GetClipRect().Contains(point) ? bitmap->Row(point.y)[point.x] : ZColor(0, 0, 0);
}

void ZDrawerToZBitmap::SetPixel(Point point, ZColor color) {
    if (bitmap->GetClipRect().Contains(point)) bitmap->Row(point.y)[point.x] = color;
}
