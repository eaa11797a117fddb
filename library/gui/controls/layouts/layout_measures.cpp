#include "gui/controls/layouts/layout_measures.h"

#include "gui/controls/style.h"

namespace ZLayoutMeasures {

int GetOuterSize(const ZControl& control, ZAxis axis, ZLayout::SizeComputer computer) {
    const int minimal = Pick(axis, control.minimalWidth, control.minimalHeight);
    const int current = GetCurrentSize(control, axis);
    const int borders = GetBorders(control, axis);
    if (computer == ZLayout::SizeComputer::Current) return (control.plastic ? minimal : current) + borders;

    if (axis == ZAxis::Y && control.collapsed) return 0;
    const bool keepsItsSize = GetRatio(control, axis) == 0 && !control.plastic;
    return (keepsItsSize ? std::max(minimal, current) : minimal) + borders;
}

int GetPlasticSize(ZControl& control, ZAxis axis, int sizeAcross) {
    const ZStyle& style = control.GetStyle();
    const bool isWidth = axis == ZAxis::X;
    const int contentAcross = style.RemoveFrameSize(control, isWidth, sizeAcross);
    return style.AddFrameSize(control, !isWidth, control.ComputePlasticSize(isWidth, contentAcross));
}

int GetGrowingDirections(ZControl& control) {
    if (!control.visible) return 0;
    const int given = (control.layoutRatioX > 0 ? ZControl::Horizontal : 0) |
                      (control.layoutRatioY > 0 ? ZControl::Vertical : 0);
    return given & control.GetAdaptDirections();
}

void AddStrip(ZLayoutTotals& totals, ZAxis across, bool atFarSide, int thickness, int spacing, int length) {
    const ZAxis along = Across(across);
    Pick(across, totals.outer) += thickness;
    // Earlier strips need a certain length in this direction, and this strip covers a part of it. Only
    // spacing beyond that length can be left out when the middle is empty.
    const int stillNeeded = Pick(across, totals.inner) - thickness;
    Pick(across, atFarSide ? totals.gapAfter : totals.gapBefore) =
        std::max(0, std::min(-stillNeeded, spacing));
    Pick(along, totals.gapBefore) = Pick(along, totals.gapAfter) = 0;
    Pick(across, totals.inner) = std::max(0, stillNeeded);
    Pick(along, totals.inner) = std::max(Pick(along, totals.inner), length);
}

}  // namespace ZLayoutMeasures
