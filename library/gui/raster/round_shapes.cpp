// Circles and rectangles with round corners. A rounded rectangle is a circle whose quarters have moved apart.

#include <algorithm>
#include <cmath>

#include "gui/raster/bitmap.h"
#include "gui/raster/pixel_operations.h"

namespace {

constexpr int LargestRadius = 46340;  // its square fits into 32 bits

// Whether any of a circle can lie in the clip rectangle.
bool IsVisible(const ZRect& clip, ZBitmap::Point centre, int64_t radius) {
    return std::abs(radius) <= LargestRadius && centre.x - radius <= clip.right &&
           centre.x + radius >= clip.left && centre.y - radius <= clip.bottom &&
           centre.y + radius >= clip.top;
}

int LimitRadius(const ZRect& rect, int radius) {
    const int64_t width = int64_t{rect.right} - rect.left, height = int64_t{rect.bottom} - rect.top;
    return static_cast<int>(std::min<int64_t>({radius, width / 2, height / 2, LargestRadius}));
}

// Coverage of a pixel at this place from the centre: full up to the radius, nothing one pixel further out.
uint8_t DiscCoverage(int64_t x, int64_t y, int radius) {
    const float distance = static_cast<float>(std::sqrt(static_cast<double>(x * x + y * y)));
    const float inside = static_cast<float>(radius) - distance;
    return static_cast<uint8_t>(255 * std::clamp(inside + 1., 0., 1.));
}

// Draws a pixel of the shape when it lies in the clip rectangle.
template <ZColorOp Op>
auto MakePlot(ZBitmap& bitmap, ZColor color) {
    return [&bitmap, color](int x, int y, uint8_t coverage) {
        if (bitmap.GetClipRect().Contains({x, y})) ZDrawPixel<Op>(bitmap.Row(y)[x], color, coverage);
    };
}

// The rim of a circle without the four points on its axes, each quarter around its own corner of the
// rectangle. Walks an eighth and mirrors it; the rim's exact place splits the coverage between the two pixels
// that it runs between.
template <typename Plot>
void WalkRim(const ZRect& centres, int radius, Plot plot) {
    const auto plotFour = [&](int x, int y, uint8_t coverage) {
        plot(centres.right + x, centres.bottom + y, coverage);
        plot(centres.right + x, centres.top - y, coverage);
        plot(centres.left - x, centres.bottom + y, coverage);
        plot(centres.left - x, centres.top - y, coverage);
    };
    for (int i = 1;; ++i) {
        const auto height = static_cast<double>(int64_t{radius} * radius - int64_t{i} * i);
        const float rim = static_cast<float>(std::sqrt(height));
        const int outer = static_cast<int>(rim + 1.);
        const float distance = static_cast<float>(outer) - rim;
        const auto coverage = static_cast<uint8_t>(255 - 255. * distance);
        const uint8_t rest = 255 - coverage;

        plotFour(i, outer, coverage);
        if (outer <= i) return;
        plotFour(outer, i, coverage);
        plotFour(i, outer - 1, rest);
        if (outer == i + 1) return;  // the diagonal: mirrored, these would be the same pixels
        plotFour(outer - 1, i, rest);
    }
}

}  // namespace

template <ZColorOp Op>
void ZBitmap::DrawCircle(Point centre, int radius, ZColor color) {
    if (!IsVisible(clip, centre, radius)) return;
    const auto plot = MakePlot<Op>(*this, color);
    plot(centre.x, centre.y + radius, 255);
    plot(centre.x, centre.y - radius, 255);
    plot(centre.x + radius, centre.y, 255);
    plot(centre.x - radius, centre.y, 255);
    if (radius != 0) WalkRim({centre.x, centre.y, centre.x, centre.y}, radius, plot);
}

// Only the first and the last row are smoothed in every pixel; the others at their two ends.
template <ZColorOp Op>
void ZBitmap::FillCircle(Point centre, int radius, ZColor color) {
    if (radius <= 0 || !IsVisible(clip, centre, radius)) return;
    const int firstRow = std::max(-radius, clip.top - centre.y);
    const int lastRow = std::min(radius, clip.bottom - centre.y);
    for (int y = firstRow; y <= lastRow; ++y) {
        const double edge = std::abs(y) - 0.5;
        const float square = static_cast<float>(static_cast<double>(int64_t{radius} * radius) - edge * edge);
        const int halfWidth =
            static_cast<int>(static_cast<float>(std::sqrt(static_cast<double>(square))) + 0.5);
        const int first = std::max(-halfWidth, clip.left - centre.x);
        const int last = std::min(halfWidth, clip.right - centre.x);
        if (first > last) continue;

        ZColor* const pixels = Row(centre.y + y);
        const auto smooth = [&](int x) {
            ZDrawPixel<Op>(pixels[centre.x + x], color, DiscCoverage(x, y, radius));
        };
        if ((y == firstRow && y < 0) || y == lastRow) {
            for (int x = first; x <= last; ++x) smooth(x);
            continue;
        }
        smooth(first);
        if (last == first) continue;
        ZDrawRow<Op>(pixels + centre.x + first + 1, last - first - 1, color, uint8_t{255});
        smooth(last);
    }
}

template <ZColorOp Op>
void ZBitmap::DrawRoundRect(const ZRect& rect, int radius, ZColor color) {
    radius = LimitRadius(rect, radius);
    if (radius <= 0) return FrameRect<Op>(rect, color);
    const ZRect centres{rect.left + radius, rect.top + radius, rect.right - radius, rect.bottom - radius};
    const auto plot = MakePlot<Op>(*this, color);
    HLine<Op>(centres.left, rect.top, centres.right, color);
    HLine<Op>(centres.left, rect.bottom, centres.right, color);
    VLine<Op>(rect.left, centres.top, centres.bottom, color);
    VLine<Op>(rect.right, centres.top, centres.bottom, color);
    WalkRim(centres, radius, plot);
}

template <ZColorOp Op>
void ZBitmap::FillRoundRect(const ZRect& rect, int radius, ZColor color) {
    radius = LimitRadius(rect, radius);
    if (radius <= 0) return FillRect<Op>(rect, color);
    const ZRect centres{rect.left + radius, rect.top + radius, rect.right - radius, rect.bottom - radius};
    const auto plot = MakePlot<Op>(*this, color);
    FillRect<Op>({rect.left, centres.top, rect.right, centres.bottom}, color);
    const auto fillRow = [&](int y, int distance) {
        if (y < clip.top || y > clip.bottom) return;
        const float edge = static_cast<float>(distance) - 0.5f;
        const float square =
            static_cast<float>(static_cast<double>(int64_t{radius} * radius) - double{edge * edge});
        const int halfWidth =
            static_cast<int>(static_cast<float>(std::sqrt(static_cast<double>(square))) + double{0.99f});
        const int smooth = distance == radius ? halfWidth : 1;
        for (int x = halfWidth; x > halfWidth - smooth; --x) {
            plot(centres.left - x, y, DiscCoverage(x, distance, radius));
            plot(centres.right + x, y, DiscCoverage(x, distance, radius));
        }
        HLine<Op>(centres.left - halfWidth + smooth, y, centres.right + halfWidth - smooth, color);
    };
    for (int distance = 1; distance <= radius; ++distance) {
        fillRow(centres.top - distance, distance);
        fillRow(centres.bottom + distance, distance);
    }
}

#define INSTANCE(Op)                                                               \
    template void ZBitmap::DrawCircle<ZColorOp::Op>(Point, int, ZColor);           \
    template void ZBitmap::FillCircle<ZColorOp::Op>(Point, int, ZColor);           \
    template void ZBitmap::DrawRoundRect<ZColorOp::Op>(const ZRect&, int, ZColor); \
    template void ZBitmap::FillRoundRect<ZColorOp::Op>(const ZRect&, int, ZColor);
Z_FOR_EACH_COLOR_OP(INSTANCE)
#undef INSTANCE
