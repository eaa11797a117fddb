#include "gui/controls/layouts/layout_strips.h"

#include <ranges>

#include "gui/controls/layouts/layout_measures.h"
#include "gui/controls/markup/attributes.h"

using namespace ZLayoutMeasures;

namespace {

auto Visible(const ZList<ZControl*>& controls) {
    return controls | std::views::filter([](const ZControl* control) { return control->visible; });
}

// A collapsed control keeps the height of its caption.
bool TakesShare(const ZControl& control, ZAxis along) {
    return GetRatio(control, along) != 0 && !(along == ZAxis::Y && control.collapsed);
}

int& NearEdge(ZRect& rect, ZAxis axis) {
    return Pick(axis, rect.left, rect.top);
}

int& FarEdge(ZRect& rect, ZAxis axis) {
    return Pick(axis, rect.right, rect.bottom);
}

}  // namespace

void ZLayoutSideBase::LoadControlAttributes(ZControl* control, const ZXMLItem& element) {
    ZReadAttribute(element, "space", control->layoutSpace);
}

bool ZLayoutSideBase::HasVisibleControl() const {
    return !Visible(controls).empty();
}

int ZLayoutSideBase::GetThickness(SizeComputer computer) const {
    int thickness = 0;
    for (const ZControl* control : Visible(controls))
        thickness = std::max(thickness, GetOuterSize(*control, Across(along), computer));
    return thickness;
}

ZLayoutSideBase::Lengths ZLayoutSideBase::Measure(int thickness, SizeComputer computer) {
    const int spacing = GetSpacing();
    Lengths lengths;
    for (ZControl* control : Visible(controls)) {
        const int ratio = GetRatio(*control, along);
        if (control->plastic) {
            const int size = GetPlasticSize(*control, along, thickness - GetBorders(*control, Across(along)));
            Pick(along, control->width, control->height) = size;
            (ratio ? lengths.plasticWithRatio : lengths.fixed) += size;
            lengths.ratios += ratio;
        } else if (TakesShare(*control, along)) {
            lengths.ratios += ratio;
        } else {
            lengths.fixed += GetOuterSize(*control, along, computer);
        }
        lengths.fixed += spacing + control->layoutSpace;
    }
    return lengths;
}

int ZLayoutSideBase::GetExtent(const Lengths& lengths, SizeComputer computer) const {
    int shared = 0;
    for (const ZControl* control : Visible(controls)) {
        if (lengths.ratios <= 0 || control->plastic || !TakesShare(*control, along)) continue;
        const int size = GetOuterSize(*control, along, computer);
        shared = std::max(shared, Share(size, lengths.ratios, GetRatio(*control, along)));
    }
    return std::max(0, lengths.fixed + shared - GetSpacing());
}

void ZLayoutSideBase::Place(const ZRect& strip) {
    const Lengths lengths = Measure(GetLength(strip, Across(along)), SizeComputer::Current);
    const int spacing = GetSpacing();
    int spare = std::max(0, GetLength(strip, along) - lengths.fixed + spacing);
    int ratios = lengths.ratios;
    ZRect cell = strip;
    for (ZControl* control : Visible(controls)) {
        int length = control->plastic ? GetCurrentSize(*control, along)
                                      : GetOuterSize(*control, along, SizeComputer::Current);
        if (TakesShare(*control, along)) {
            // A share of the remaining length, so that the last control gets the pixels lost by rounding.
            length = Share(spare, GetRatio(*control, along), ratios);
            spare -= length;
            ratios -= GetRatio(*control, along);
        }
        FarEdge(cell, along) = NearEdge(cell, along) + length - 1;
        control->PlaceClientControl(cell);
        NearEdge(cell, along) += length + control->layoutSpace + spacing;
    }
}

ZLayoutSide::ZLayoutSide(ZControl* owner, Side side)
    : ZLayoutSideBase(owner, side == Side::Left || side == Side::Right ? ZAxis::Y : ZAxis::X),
      atFarSide(side == Side::Right || side == Side::Bottom) {
    if (side < Side::Left || side > Side::Bottom) throw ZException("Invalid side-layout direction.");
}

ZRect ZLayoutSide::Arrange(ZControl&, const ZRect& rect) {
    FitSinglePlasticControl(GetLength(rect, along));
    const int thickness = GetThickness(SizeComputer::Current);
    if (thickness <= 0) return rect;

    const ZAxis across = Across(along);
    ZRect strip = rect, rest = rect;
    if (atFarSide) {
        NearEdge(strip, across) = FarEdge(strip, across) - thickness + 1;
        FarEdge(rest, across) -= thickness + GetSpacing();
    } else {
        FarEdge(strip, across) = NearEdge(strip, across) + thickness - 1;
        NearEdge(rest, across) += thickness + GetSpacing();
    }
    Place(strip);
    return rest;
}

void ZLayoutSide::ComputeMinimalSize(ZControl& owner, ZLayoutTotals& totals) {
    FitSinglePlasticControl(along == ZAxis::X ? owner.ScaleX(owner.minimalClientWidth)
                                              : owner.ScaleY(owner.minimalClientHeight));
    ComputeSize(totals, SizeComputer::Minimal);
}

void ZLayoutSide::ComputeSize(ZLayoutTotals& totals, SizeComputer computer) {
    const int thickness = GetThickness(computer);
    if (thickness <= 0) return;
    const int length = GetExtent(Measure(thickness, computer), computer);
    AddStrip(totals, Across(along), atFarSide, thickness + GetSpacing(), GetSpacing(), length);
}

int ZLayoutSide::GetAdaptDirections() const {
    int directions = 0;
    for (ZControl* control : controls) directions |= GetGrowingDirections(*control);
    return directions & (along == ZAxis::X ? ZControl::Horizontal : ZControl::Vertical);
}

// A single plastic control fills the length of its strip, which decides how thick the strip must be.
void ZLayoutSide::FitSinglePlasticControl(int length) {
    if (controls.Count() != 1 || !controls[0]->visible || !controls[0]->plastic) return;
    ZControl& control = *controls[0];
    const ZAxis across = Across(along);
    Pick(across, control.minimalWidth, control.minimalHeight) = GetPlasticSize(control, across, length);
}

ZRect ZLayoutClient::Arrange(ZControl&, const ZRect& rect) {
    Place(rect);
    return {};
}

void ZLayoutClient::ComputeSize(ZLayoutTotals& totals, SizeComputer computer) {
    if (!HasVisibleControl()) return;
    const int thickness = GetThickness(computer);
    Lengths lengths = Measure(thickness, computer);
    lengths.fixed += lengths.plasticWithRatio;
    AddStrip(totals, Across(along), false, thickness + GetSpacing(), 0, GetExtent(lengths, computer));
    totals.ClearGaps();
}

int ZLayoutClient::GetAdaptDirections() const {
    int directions = 0;
    for (ZControl* control : controls) directions |= GetGrowingDirections(*control);
    return directions;
}
