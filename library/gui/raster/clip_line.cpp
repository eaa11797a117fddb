#include "gui/raster/clip_line.h"

#include <cstdint>
#include <utility>

namespace {

enum Side { Left = 1, Right = 2, Above = 4, Below = 8 };

template <typename T>
int SidesOf(const ZRect& rect, T x, T y) {
    return (x < rect.left ? Left : 0) | (x > rect.right ? Right : 0) | (y < rect.top ? Above : 0) |
           (y > rect.bottom ? Below : 0);
}

}  // namespace

bool ZClipLineToRect(const ZRect& rect, ZVector2DT<int>& first, ZVector2DT<int>& second) {
    if (rect.IsEmpty()) return false;
    if (first.x > second.x) std::swap(first, second);

    // Differences of two points need 33 bits, their products 66.
    using Wide = __int128;
    int64_t x0 = first.x, y0 = first.y, x1 = second.x, y1 = second.y;
    const auto part = [](int64_t size, int64_t distance, int64_t length) {
        return static_cast<int64_t>(Wide{size} * distance / length);
    };
    const auto clip = [&] {
        if (SidesOf(rect, x0, y0) & SidesOf(rect, x1, y1)) return false;
        int sides = SidesOf(rect, x0, y0) | SidesOf(rect, x1, y1);
        if (sides & Left) {
            y0 += part(y1 - y0, rect.left - x0, x1 - x0);
            x0 = rect.left;
        }
        if (sides & Right) {
            y1 -= part(y1 - y0, x1 - rect.right, x1 - x0);
            x1 = rect.right;
        }
        if (SidesOf(rect, x0, y0) & SidesOf(rect, x1, y1)) return false;
        sides = SidesOf(rect, x0, y0) | SidesOf(rect, x1, y1);
        if (sides & Above) {
            if (y0 < rect.top) {
                x0 += part(rect.top - y0, x1 - x0, y1 - y0);
                y0 = rect.top;
            } else {
                x1 += part(rect.top - y1, x1 - x0, y1 - y0);
                y1 = rect.top;
            }
        }
        if (sides & Below) {
            if (y0 > rect.bottom) {
                x0 -= part(x1 - x0, y0 - rect.bottom, y1 - y0);
                y0 = rect.bottom;
            } else {
                x1 -= part(x1 - x0, y1 - rect.bottom, y1 - y0);
                y1 = rect.bottom;
            }
        }
        return true;
    };
    const bool visible = clip();
    first = {static_cast<int>(x0), static_cast<int>(y0)};
    second = {static_cast<int>(x1), static_cast<int>(y1)};
    return visible;
}

bool ZClipSegmentToRect(const ZRect& rect, ZVector2DT<double>& first, ZVector2DT<double>& second) {
    if (rect.left >= rect.right || rect.top >= rect.bottom) return false;
    if (second.x < first.x) std::swap(first, second);

    auto& [x0, y0] = first;
    auto& [x1, y1] = second;
    if (SidesOf(rect, x0, y0) & SidesOf(rect, x1, y1)) return false;
    const int sides = SidesOf(rect, x0, y0) | SidesOf(rect, x1, y1);
    if (sides & Left) {
        y0 += (rect.left - x0) * (y1 - y0) / (x1 - x0);
        x0 = rect.left;
    }
    if (sides & Right) {
        y1 -= (y1 - y0) * (x1 - rect.right) / (x1 - x0);
        x1 = rect.right;
    }
    if (SidesOf(rect, x0, y0) & SidesOf(rect, x1, y1)) return false;
    if (y0 < rect.top) {
        x0 += (x1 - x0) * (rect.top - y0) / (y1 - y0);
        y0 = rect.top;
    } else if (y1 < rect.top) {
        x1 += (rect.top - y1) * (x1 - x0) / (y1 - y0);
        y1 = rect.top;
    }
    if (y0 > rect.bottom) {
        x0 -= (x1 - x0) * (y0 - rect.bottom) / (y1 - y0);
        y0 = rect.bottom;
    } else if (y1 > rect.bottom) {
        x1 -= (y1 - rect.bottom) * (x1 - x0) / (y1 - y0);
        y1 = rect.bottom;
    }
    return true;
}
