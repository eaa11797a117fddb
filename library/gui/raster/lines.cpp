// Anti-aliased lines one pixel wide.

#include <cmath>
#include <cstdlib>

#include "gui/raster/bitmap.h"
#include "gui/raster/clip_line.h"
#include "gui/raster/pixel_operations.h"

namespace {

constexpr int Sign(int value) {
    return (value > 0) - (value < 0);
}

// Steps pixel by pixel along the longer direction of the line. Each step splits the full coverage between the
// two pixels nearest to the line, by its distance from them. Both ends are covered fully. plot(x, y,
// coverage) gets every pixel inside the clip rectangle.
template <typename Plot>
void WalkLine(const ZRect& clip, ZBitmap::Point from, ZBitmap::Point to, Plot plot) {
    if (!ZClipLineToRect(clip, from, to)) return;
    const int width = std::abs(to.x - from.x), height = std::abs(to.y - from.y);
    const bool across = width > height;
    const int length = across ? width : height;
    const int64_t slope = 512 * int64_t{across ? height : width};
    const int64_t fullStep = 512 * int64_t{length};
    const int forward = across ? Sign(to.x - from.x) : Sign(to.y - from.y);
    const int sideways = (across ? to.y < from.y : to.x < from.x) ? -1 : 1;

    const auto visit = [&](int along, int side, int coverage) {
        const ZBitmap::Point pixel = across ? ZBitmap::Point{along, side} : ZBitmap::Point{side, along};
        if (clip.Contains(pixel)) plot(pixel.x, pixel.y, static_cast<uint8_t>(coverage));
    };
    int along = across ? from.x : from.y;
    int side = across ? from.y : from.x;
    int64_t distance = 0;  // from the pixel to the line, in 1 / (512 * length) of a pixel
    for (int i = 0; i < length; ++i) {
        const int offset = static_cast<int>(distance / (2 * int64_t{length}));
        visit(along, side, 255 - std::abs(offset));
        if (offset) visit(along, offset < 0 ? side - sideways : side + sideways, std::abs(offset));
        distance += slope;
        if (2 * distance >= fullStep) {
            distance -= fullStep;
            side += sideways;
        }
        along += forward;
    }
    visit(along, side, 255);
}

}  // namespace

template <ZColorOp Op>
void ZBitmap::DrawLine(Point from, Point to, ZColor color) {
    WalkLine(clip, from, to,
             [&](int x, int y, uint8_t coverage) { ZDrawPixel<Op>(Row(y)[x], color, coverage); });
}

void ZBitmap::DrawLine(Point from, Point to, ZColor even, ZColor odd) {
    WalkLine(clip, from, to, [&](int x, int y, uint8_t) {
        ZDrawPixel<ZColorOp::Alphablend>(Row(y)[x], (x + y) & 1 ? odd : even, 255);
    });
}

template <ZColorOp Op>
void ZBitmap::LineTo(Point point, ZColor color) {
    if (point == currentPoint) return;
    DrawLine<Op>(currentPoint, point, color);
    currentPoint = point;
}

template <ZColorOp Op>
void ZBitmap::PolyLine(const Points& points, ZColor color) {
    if (points.IsEmpty()) return;
    MoveTo(points[0]);
    for (const Point point : points) LineTo<Op>(point, color);
}

template <ZColorOp Op>
void ZBitmap::LineTo(PointF point, ZColor color) {
    constexpr double same = 1e-50;
    if (std::abs(currentPointF.x - point.x) < same && std::abs(currentPointF.y - point.y) < same) return;
    DrawSubpixelLine<Op>(currentPointF, point, color);
    currentPointF = point;
}

// Draws a pixel-sized square for each pixel of the length, split among the four pixels that it lies on.
template <ZColorOp Op>
void ZBitmap::DrawSubpixelLine(PointF from, PointF to, ZColor color) {
    if (!ZClipSegmentToRect(clip, from, to)) return;

    const auto plot = [&](int x, int y, int coverage) {
        if (coverage && clip.Contains({x, y}))
            ZDrawPixel<Op>(Row(y)[x], color, static_cast<uint8_t>(coverage));
    };
    const auto dab = [&](PointF position) {
        const int x = static_cast<int>(position.x), y = static_cast<int>(position.y);
        const int right = static_cast<int>((position.x - x) * 255),
                  below = static_cast<int>((position.y - y) * 255);
        plot(x + 1, y + 1, (right + 1) * below >> 8);
        plot(x + 1, y, (right + 1) * (255 - below) >> 8);
        plot(x, y + 1, (256 - right) * below >> 8);
        plot(x, y, (256 - right) * (255 - below) >> 8);
    };

    const double dx = to.x - from.x, dy = to.y - from.y;
    const double length = std::sqrt(dx * dx + dy * dy);
    if (std::isnan(length)) return;
    const PointF step = length == 0 ? PointF{1, 0} : PointF{dx / length, dy / length};
    constexpr double tolerance = 1.2e-38;
    if (std::abs(step.x) >= 0.001) {
        for (PointF at = from; at.x <= to.x + tolerance; at = {at.x + step.x, at.y + step.y}) dab(at);
    } else {
        const bool down = from.y <= to.y;
        const PointF top = down ? from : to, bottom = down ? to : from;
        const PointF stepDown = down ? step : PointF{-step.x, -step.y};
        for (PointF at = top; at.y <= bottom.y + tolerance; at = {at.x + stepDown.x, at.y + stepDown.y})
            dab(at);
    }
}

#define INSTANCE(Op)                                                      \
    template void ZBitmap::DrawLine<ZColorOp::Op>(Point, Point, ZColor);  \
    template void ZBitmap::LineTo<ZColorOp::Op>(Point, ZColor);           \
    template void ZBitmap::PolyLine<ZColorOp::Op>(const Points&, ZColor); \
    template void ZBitmap::LineTo<ZColorOp::Op>(PointF, ZColor);          \
    template void ZBitmap::DrawSubpixelLine<ZColorOp::Op>(PointF, PointF, ZColor);
Z_FOR_EACH_COLOR_OP(INSTANCE)
#undef INSTANCE
