#include "gui/raster/drawer.h"

#include <algorithm>

#include "core/exception.h"
#include "gui/raster/bitmap.h"
#include "gui/raster/color_model.h"

ZRect ZDrawer::Moved(const ZRect& rect) const {
    return {rect.left + offsetX, rect.top + offsetY, rect.right + offsetX, rect.bottom + offsetY};
}

ZDrawer::Points ZDrawer::Moved(const Points& points) const {
    Points moved = points;
    for (Point& point : moved) point = Moved(point);
    return moved;
}

int ZDrawer::GetWidth() const {
    return fixedWidth ? fixedWidth : target->GetWidth() - offsetX;
}
int ZDrawer::GetHeight() const {
    return fixedHeight ? fixedHeight : target->GetHeight() - offsetY;
}

ZBitmap* ZDrawer::GetIcon(ZStdIcon icon) {
    return target->GetIcon(icon);
}
ZBitmap* ZDrawer::GetBitmap(ZStdBitmap bitmap) {
    return target->GetBitmap(bitmap);
}
ZFont* ZDrawer::GetFont(int font) {
    return target->GetFont(font);
}
ZColor ZDrawer::GetStateColor(ZStdColor color) {
    return target->GetStateColor(color);
}
int ZDrawer::GetMetric(ZStdMetric metric) {
    return target->GetMetric(metric);
}
int ZDrawer::GetOpacity() {
    return target->GetOpacity();
}
int ZDrawer::ScaleX(int size) {
    return target->ScaleX(size);
}
int ZDrawer::ScaleY(int size) {
    return target->ScaleY(size);
}
uint8_t ZDrawer::GetState() {
    return target->GetState();
}
void ZDrawer::SetState(uint8_t state) {
    target->SetState(state);
}

ZRect ZDrawer::GetClipRect() const {
    const ZRect clip = target->GetClipRect();
    return {clip.left - offsetX, clip.top - offsetY, clip.right - offsetX, clip.bottom - offsetY};
}

void ZDrawer::SetClipRect(const ZRect& rect) {
    target->SetClipRect(Moved(rect));
}

void ZDrawer::BitBlt(const ZRect& rect, const ZBitmap& source, int sourceX, int sourceY, uint8_t opacity,
                     ZColorOp op) {
    target->BitBlt(Moved(rect), source, sourceX, sourceY, opacity, op);
}

void ZDrawer::BitBltMask(const ZRect& rect, const ZAlphaMask& mask, int maskX, int maskY, ZColor color,
                         ZColorOp op) {
    target->BitBltMask(Moved(rect), mask, maskX, maskY, color, op);
}

void ZDrawer::PatBlt(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect, uint8_t opacity,
                     ZColorOp op) {
    if (source.IsEmpty() || sourceRect.IsEmpty()) return;
    for (int y = rect.top; y <= rect.bottom; y += sourceRect.Height()) {
        const int bottom = std::min(y + sourceRect.Height() - 1, rect.bottom);
        for (int x = rect.left; x <= rect.right; x += sourceRect.Width())
            BitBlt({x, y, std::min(x + sourceRect.Width() - 1, rect.right), bottom}, source, sourceRect.left,
                   sourceRect.top, opacity, op);
    }
}

void ZDrawer::StretchBlt(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect, uint8_t opacity,
                         ZColorOp op) {
    target->StretchBlt(Moved(rect), source, sourceRect, opacity, op);
}

void ZDrawer::StretchBltH(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect, uint8_t opacity,
                          ZColorOp op) {
    if (source.IsEmpty() || sourceRect.IsEmpty()) return;
    for (int y = rect.top; y <= rect.bottom; y += sourceRect.Height()) {
        const int bottom = std::min(y + sourceRect.Height() - 1, rect.bottom);
        StretchBlt({rect.left, y, rect.right, bottom}, source,
                   {sourceRect.left, sourceRect.top, sourceRect.right, sourceRect.top + bottom - y}, opacity,
                   op);
    }
}

void ZDrawer::StretchBltV(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect, uint8_t opacity,
                          ZColorOp op) {
    if (source.IsEmpty() || sourceRect.IsEmpty()) return;
    for (int x = rect.left; x <= rect.right; x += sourceRect.Width()) {
        const int right = std::min(x + sourceRect.Width() - 1, rect.right);
        StretchBlt({x, rect.top, right, rect.bottom}, source,
                   {sourceRect.left, sourceRect.top, sourceRect.left + right - x, sourceRect.bottom}, opacity,
                   op);
    }
}

void ZDrawer::DrawBitmapFitted(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect,
                               int placement, uint8_t opacity, ZColorOp op) {
    const int sourceWidth = sourceRect.right - sourceRect.left,
              sourceHeight = sourceRect.bottom - sourceRect.top;
    const int fullWidth = rect.right - rect.left, fullHeight = rect.bottom - rect.top;
    if (sourceWidth <= 0 || sourceHeight <= 0 || fullWidth <= 0 || fullHeight <= 0) return;

    int width = sourceWidth, height = sourceHeight;
    if (sourceWidth > fullWidth || sourceHeight > fullHeight) {
        const int64_t heightLimit = int64_t{fullHeight} * sourceWidth,
                      widthLimit = int64_t{fullWidth} * sourceHeight;
        const bool byWidth = heightLimit >= widthLimit;
        width = byWidth ? fullWidth : static_cast<int>(heightLimit / sourceHeight);
        height = byWidth ? static_cast<int>(widthLimit / sourceWidth) : fullHeight;
    }
    if (placement & FullWidth) width = fullWidth;
    if (placement & FullHeight) height = fullHeight;
    const auto place = [&](int first, int space, bool atStart, bool atEnd) {
        return first + (atStart ? 0 : atEnd ? space : space / 2);
    };
    const int x = place(rect.left, fullWidth - width, placement & Left, placement & Right);
    const int y = place(rect.top, fullHeight - height, placement & Top, placement & Bottom);

    const ZRect placed{x, y, x + width, y + height};
    if (width == sourceWidth && height == sourceHeight)
        BitBlt(placed, source, sourceRect.left, sourceRect.top, opacity, op);
    else
        StretchBlt(placed, source, sourceRect, opacity, op);
}

void ZDrawer::DrawBitmapCentered(Point centre, const ZBitmap& source, uint8_t opacity, ZColorOp op) {
    const int left = centre.x - source.Width() / 2, top = centre.y - source.Height() / 2;
    BitBlt({left, top, left + source.Width() - 1, top + source.Height() - 1}, source, 0, 0, opacity, op);
}

void ZDrawer::DrawBitmapArea(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect,
                             ZBitmapFill fill, uint8_t opacity, ZColorOp op) {
    if (source.IsEmpty()) return;
    switch (fill) {
        case ZBitmapFill::Stretch:
            return StretchBlt(rect, source, sourceRect, opacity, op);
        case ZBitmapFill::HPattern:
            return StretchBltV(rect, source, sourceRect, opacity, op);
        case ZBitmapFill::VPattern:
            return StretchBltH(rect, source, sourceRect, opacity, op);
        case ZBitmapFill::Pattern:
            return PatBlt(rect, source, sourceRect, opacity, op);
    }
    throw ZException("Invalid bitmap layout flags specified for processing.");
}

void ZDrawer::DrawBitmapFrame(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect,
                              const ZBitmapFrame& frame, uint8_t opacity, ZColorOp op) {
    if (rect.Width() == sourceRect.Width() && rect.Height() == sourceRect.Height())
        return BitBlt(rect, source, sourceRect.left, sourceRect.top, opacity, op);

    const auto piece = [&frame](const ZRect& whole, int column, int row) {
        const int x[] = {whole.left, whole.left + frame.cornerWidth, whole.right + 1 - frame.cornerWidth,
                         whole.right + 1};
        const int y[] = {whole.top, whole.top + frame.cornerHeight, whole.bottom + 1 - frame.cornerHeight,
                         whole.bottom + 1};
        return ZRect{x[column], y[row], x[column + 1] - 1, y[row + 1] - 1};
    };
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            const ZRect to = piece(rect, column, row), from = piece(sourceRect, column, row);
            if (to.IsEmpty() || from.IsEmpty()) continue;
            if (row == 1)
                DrawBitmapArea(to, source, from, column == 1 ? frame.centre : frame.verticalEdges, opacity,
                               op);
            else if (column == 1)
                DrawBitmapArea(to, source, from, frame.horizontalEdges, opacity, op);
            else
                BitBlt(to, source, from.left, from.top, opacity, op);
        }
    }
}

void ZDrawer::AlignedTextOut(ZFont& font, const ZRect& rect, const ZString& text, int layout, ZColor color,
                             ZColorOp) {
    target->AlignedTextOut(font, Moved(rect), text, layout, color, ZColorOp::Alphablend);
}

void ZDrawer::MoveTo(Point point) {
    target->MoveTo(Moved(point));
}
void ZDrawer::LineTo(Point point, ZColor color, ZColorOp op) {
    target->LineTo(Moved(point), color, op);
}
void ZDrawer::MoveToF(PointF point) {
    target->MoveToF(Moved(point));
}
void ZDrawer::LineToF(PointF point, ZColor color, ZColorOp op) {
    target->LineToF(Moved(point), color, op);
}
void ZDrawer::PolyLine(const Points& points, ZColor color, ZColorOp op) {
    target->PolyLine(Moved(points), color, op);
}
void ZDrawer::DrawDottedLine(Point from, Point to, ZColor even, ZColor odd) {
    target->DrawDottedLine(Moved(from), Moved(to), even, odd);
}

void ZDrawer::DrawHorizontalLine(int x1, int y, int x2, ZColor color, ZColorOp op) {
    FillRectangle({std::min(x1, x2), y, std::max(x1, x2), y}, color, op);
}

void ZDrawer::DrawVerticalLine(int x, int y1, int y2, ZColor color, ZColorOp op) {
    FillRectangle({x, std::min(y1, y2), x, std::max(y1, y2)}, color, op);
}

void ZDrawer::Rectangle(const ZRect& rect, ZColor color, ZColorOp op) {
    target->Rectangle(Moved(rect), color, op);
}

void ZDrawer::FillRectangle(const ZRect& rect, ZColor color, ZColorOp op) {
    target->FillRectangle(Moved(rect), color, op);
}

void ZDrawer::FillRectangleGradient(const ZRect& rect, ZColor from, ZColor to, int direction, ZColorOp op) {
    target->FillRectangleGradient(Moved(rect), from, to, direction, op);
}

void ZDrawer::FillRectangleGradientMirrored(const ZRect& rect, ZColor edge, ZColor middle, int direction,
                                            ZColorOp op) {
    if (rect.IsEmpty()) return;
    ZRect first = rect, second = rect;
    if (direction == 2) {
        first.bottom = (rect.top + rect.bottom) / 2;
        second.top = first.bottom + 1;
    } else {
        first.right = (rect.left + rect.right) / 2;
        second.left = first.right + 1;
    }
    FillRectangleGradient(first, edge, middle, direction, op);
    FillRectangleGradient(second, middle, edge, direction, op);
}

void ZDrawer::DrawSelectionRectangle(const ZRect& rect, ZStdColor color) {
    const ZRect sorted{std::min(rect.left, rect.right), std::min(rect.top, rect.bottom),
                       std::max(rect.left, rect.right), std::max(rect.top, rect.bottom)};
    ZColor outline = GetStateColor(color);
    FillRectangle(sorted, ZFade(outline, 50), ZColorOp::Alphablend);
    outline.alpha = 255;
    Rectangle(sorted, outline, ZColorOp::Alphablend);
}

void ZDrawer::RoundRectangle(const ZRect& rect, int radius, ZColor color, ZColorOp op) {
    target->RoundRectangle(Moved(rect), radius, color, op);
}

void ZDrawer::FillRoundRectangle(const ZRect& rect, int radius, ZColor color, ZColorOp op) {
    target->FillRoundRectangle(Moved(rect), radius, color, op);
}

void ZDrawer::Circle(Point centre, int radius, ZColor color, ZColorOp op) {
    target->Circle(Moved(centre), radius, color, op);
}

void ZDrawer::FillCircle(Point centre, int radius, ZColor color, ZColorOp op) {
    target->FillCircle(Moved(centre), radius, color, op);
}

void ZDrawer::FillPolygon(const Points& points, ZColor color, ZColorOp op) {
    target->FillPolygon(Moved(points), color, op);
}

ZColor ZDrawer::GetPixel(Point point) const {
    return target->GetPixel(Moved(point));
}
void ZDrawer::SetPixel(Point point, ZColor color) {
    target->SetPixel(Moved(point), color);
}
