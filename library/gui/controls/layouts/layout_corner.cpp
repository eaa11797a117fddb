#include "gui/controls/layouts/layout_corner.h"

#include "gui/controls/control.h"
#include "gui/controls/markup/attributes.h"
#include "gui/controls/style.h"

ZLayoutCorner::ZLayoutCorner(ZControl* owner) : ZLayout(owner) {
    // The strips create their controls in the owner, but are not in its list of layouts.
    for (ZLayout* strip : GetStrips()) strip->ownerControl = owner;
}

void ZLayoutCorner::SetCorner(Corner corner, ZControl* control) {
    if (corners[corner]) DetachControl(corners[corner]);
    if (!control) return;
    AttachControl(control);
    control->layoutPlacement = ZAlignment::Center;
    corners[corner] = control;
}

void ZLayoutCorner::LoadControlAttributes(ZControl* control, const ZXMLItem& element) {
    const ZString& target = element.GetRequiredAttribute("target");
    for (const Corner corner : {TopLeft, TopRight, BottomLeft, BottomRight})
        if (target.EqualsNoCase(ZFormat("corner{0}", int{corner}))) return SetCorner(corner, control);

    const std::pair<const char*, ZLayout*> strips[] = {
        {"left", &leftStrip}, {"top", &topStrip}, {"right", &rightStrip}, {"bottom", &bottomStrip}};
    for (const auto& [name, strip] : strips) {
        if (!target.EqualsNoCase(name)) continue;
        strip->AddControl(control);
        return strip->LoadControlAttributes(control, element);
    }
    throw ZException("Invalid target for corner layout.");
}

ZRect ZLayoutCorner::Arrange(ZControl& owner, const ZRect& rect) {
    const int spacing = owner.GetStyle().GetMetric(ZStdMetric::DefLayoutSpace) + space;
    const Frame frame = MeasureStrips();
    const ZRect in{rect.left + frame.left, rect.top + frame.top, rect.right - frame.right,
                   rect.bottom - frame.bottom};

    const ZRect cells[] = {{rect.left, rect.top, in.left - 1, in.top - 1},
                           {in.right + 1, rect.top, rect.right, in.top - 1},
                           {rect.left, in.bottom + 1, in.left - 1, rect.bottom},
                           {in.right + 1, in.bottom + 1, rect.right, rect.bottom}};
    for (size_t i = 0; i < corners.size(); ++i)
        if (corners[i]) corners[i]->PlaceClientControl(cells[i]);

    const auto gap = [&](Corner corner) { return corners[corner] ? spacing : 0; };
    leftStrip.Arrange(owner, {rect.left, in.top + gap(TopLeft), in.left - 1, in.bottom - gap(BottomLeft)});
    topStrip.Arrange(owner, {in.left + gap(TopLeft), rect.top, in.right - gap(TopRight), in.top - 1});
    rightStrip.Arrange(owner,
                       {in.right + 1, in.top + gap(TopRight), rect.right, in.bottom - gap(BottomRight)});
    bottomStrip.Arrange(owner,
                        {in.left + gap(BottomLeft), in.bottom + 1, in.right - gap(BottomRight), rect.bottom});

    const auto beside = [&](int thickness) { return thickness > 0 ? spacing : 0; };
    return {in.left + beside(frame.left), in.top + beside(frame.top), in.right - beside(frame.right),
            in.bottom - beside(frame.bottom)};
}

int ZLayoutCorner::GetAdaptDirections() const {
    return leftStrip.GetAdaptDirections() | topStrip.GetAdaptDirections() | rightStrip.GetAdaptDirections() |
           bottomStrip.GetAdaptDirections();
}

ZLayoutCorner::Frame ZLayoutCorner::MeasureStrips() {
    const auto measure = [](ZLayout& strip) {
        ZLayoutTotals totals;
        strip.ComputeSize(totals, SizeComputer::Minimal);
        return totals;
    };
    const ZLayoutTotals left = measure(leftStrip), top = measure(topStrip);
    const ZLayoutTotals right = measure(rightStrip), bottom = measure(bottomStrip);
    Frame frame{left.outer.x,
                top.outer.y,
                right.outer.x,
                bottom.outer.y,
                {std::max(top.inner.x, bottom.inner.x), std::max(left.inner.y, right.inner.y)}};

    const auto makeRoom = [&](Corner corner, int& width, int& height) {
        if (!corners[corner]) return;
        width = std::max(width, corners[corner]->minimalWidth);
        height = std::max(height, corners[corner]->minimalHeight);
    };
    makeRoom(TopLeft, frame.left, frame.top);
    makeRoom(TopRight, frame.right, frame.top);
    makeRoom(BottomLeft, frame.left, frame.bottom);
    makeRoom(BottomRight, frame.right, frame.bottom);
    return frame;
}

void ZLayoutCorner::ComputeSize(ZLayoutTotals& totals, SizeComputer) {
    const Frame frame = MeasureStrips();
    const auto gaps = [&](Corner a, Corner b) { return GetSpacing() * (!!corners[a] + !!corners[b]); };
    const int width =
        frame.left + frame.right + std::max(gaps(TopLeft, BottomLeft), gaps(TopRight, BottomRight));
    const int height =
        frame.top + frame.bottom + std::max(gaps(TopLeft, TopRight), gaps(BottomLeft, BottomRight));
    totals.outer.x += width;
    totals.outer.y += height;
    totals.inner.x = std::max(totals.inner.x - width, frame.inner.x);
    totals.inner.y = std::max(totals.inner.y - height, frame.inner.y);
    totals.ClearGaps();
}

void ZLayoutCorner::DetachControl(ZControl* control) {
    ZLayout::DetachControl(control);
    *std::ranges::find(corners, control) = nullptr;
}

void ZLayoutCorner::Forget(ZControl* control) {
    ZLayout::Forget(control);
    for (ZLayout* strip : GetStrips()) strip->Forget(control);
}
