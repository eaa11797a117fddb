#pragma once

#include "gui/controls/control.h"
#include "gui/controls/layouts/layout.h"

// Functions by which layouts measure their controls, along either axis.
namespace ZLayoutMeasures {

constexpr ZAxis Across(ZAxis axis) {
    return axis == ZAxis::X ? ZAxis::Y : ZAxis::X;
}

// The one of two values that belongs to the axis.
template <typename T>
constexpr T& Pick(ZAxis axis, T& forX, T& forY) {
    return axis == ZAxis::X ? forX : forY;
}

constexpr int& Pick(ZAxis axis, ZVector2DT<int>& pair) {
    return Pick(axis, pair.x, pair.y);
}

constexpr int GetLength(const ZRect& rect, ZAxis axis) {
    return axis == ZAxis::X ? rect.Width() : rect.Height();
}

// total · part ÷ whole, or 0 when the whole is 0, as a sum of ratios may be.
constexpr int Share(int total, int part, int whole) {
    return whole ? static_cast<int>(int64_t{total} * part / whole) : 0;
}

inline int GetRatio(const ZControl& control, ZAxis axis) {
    return Pick(axis, control.layoutRatioX, control.layoutRatioY);
}

// The borders of both sides together.
inline int GetBorders(const ZControl& control, ZAxis axis) {
    return 2 * Pick(axis, control.layoutBorderX, control.layoutBorderY);
}

inline int GetCurrentSize(const ZControl& control, ZAxis axis) {
    return axis == ZAxis::X ? control.GetWidth() : control.GetHeight();
}

// The control's size with its layout borders.
int GetOuterSize(const ZControl& control, ZAxis axis, ZLayout::SizeComputer computer);
// The size of a plastic control along the axis, for this size across it. Both include its frame.
int GetPlasticSize(ZControl& control, ZAxis axis, int sizeAcross);
// The directions in which a control is given spare space and can use it.
int GetGrowingDirections(ZControl& control);
// Adds a strip at the near or the far side of the middle to the totals. The thickness includes the spacing.
void AddStrip(ZLayoutTotals& totals, ZAxis across, bool atFarSide, int thickness, int spacing, int length);

}  // namespace ZLayoutMeasures
