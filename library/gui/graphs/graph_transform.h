#pragma once

#include <algorithm>

#include "core/content/rect.h"
#include "values/rounding.h"

// The values along one axis of a graph.
struct ZGraphRange {
    double Width() const { return maximum - minimum; }
    double At(double fraction) const { return minimum + Width() * fraction; }
    double Normalize(double value) const { return (value - minimum) / Width(); }
    // NaN becomes the minimum.
    double Clamp(double value) const { return value > minimum ? std::min(value, maximum) : minimum; }
    bool Contains(double value) const { return minimum <= value && value <= maximum; }
    bool operator==(const ZGraphRange&) const = default;

    double minimum = 0;
    double maximum = 1;
};

struct ZGraphRanges {
    bool Contains(ZVector2DT<double> point) const { return x.Contains(point.x) && y.Contains(point.y); }

    ZGraphRange x{};
    ZGraphRange y{};
};

// Maps the values of one axis to pixels of a graph editor, and back.
struct ZGraphMapping {
    double ToPixel(double value) const {
        return (value - visible.minimum) * (length / visible.Width()) + origin;
    }
    double ToValue(double pixel) const {
        return length ? visible.At((pixel - origin) / length) : visible.minimum;
    }
    int ToTruncated(double value) const { return ZTruncate<int>(Limit(ToPixel(value))); }
    int ToRounded(double value) const { return ZTruncate<int>(ZRoundHalfUp(Limit(ToPixel(value)))); }

    // Deep zoom gives positions beyond 32 bits. This limit is far out of sight and leaves headroom for sums.
    static double Limit(double pixel) { return std::clamp(pixel, -1e8, 1e8); }

    ZGraphRange visible;
    int origin = 0;  // the pixel of the visible minimum
    int length = 0;  // from there to the maximum; negative for y, which grows upwards
};

struct ZGraphTransform {
    ZVector2DT<double> ToValue(ZVector2DT<int> pixel) const {
        return {x.ToValue(pixel.x), y.ToValue(pixel.y)};
    }
    ZVector2DT<int> ToTruncated(ZVector2DT<double> at) const {
        return {x.ToTruncated(at.x), y.ToTruncated(at.y)};
    }
    ZVector2DT<int> ToRounded(ZVector2DT<double> at) const { return {x.ToRounded(at.x), y.ToRounded(at.y)}; }

    ZGraphMapping x;
    ZGraphMapping y;
};
