#pragma once

#include <algorithm>

// A point or a size.
template <typename T>
struct ZVector2DT {
    T x{};
    T y{};
    constexpr bool operator==(const ZVector2DT&) const = default;
};

// Four integer edges, all inclusive: {0, 0, 9, 9} covers 10 x 10 pixels. Empty when right < left or bottom <
// top.
struct ZRect {
    int left = 0;
    int top = 0;
    int right = -1;
    int bottom = -1;

    static constexpr ZRect At(ZVector2DT<int> corner, ZVector2DT<int> size) {
        return {corner.x, corner.y, corner.x + size.x - 1, corner.y + size.y - 1};
    }

    constexpr int Width() const { return right - left + 1; }
    constexpr int Height() const { return bottom - top + 1; }
    constexpr bool IsEmpty() const { return right < left || bottom < top; }
    constexpr bool operator==(const ZRect&) const = default;

    constexpr ZRect& Intersect(const ZRect& a, const ZRect& b) {
        *this = {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
                 std::min(a.bottom, b.bottom)};
        return *this;
    }
    // The smallest rectangle around both.
    constexpr ZRect United(const ZRect& other) const {
        if (IsEmpty() || other.IsEmpty()) return IsEmpty() ? other : *this;
        return {std::min(left, other.left), std::min(top, other.top), std::max(right, other.right),
                std::max(bottom, other.bottom)};
    }
    constexpr ZRect Moved(int x, int y) const { return {left + x, top + y, right + x, bottom + y}; }
    constexpr bool Contains(ZVector2DT<int> point) const {
        return left <= point.x && point.x <= right && top <= point.y && point.y <= bottom;
    }
};
