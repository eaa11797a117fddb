#include <cmath>

#include "core/exception.h"
#include "gui/controls/control.h"
#include "gui/controls/layouts/layout_measures.h"

namespace {

using Size = ZControl::Size;
using ZLayoutMeasures::GetPlasticSize;

Size Max(Size a, Size b) {
    return {std::max(a.x, b.x), std::max(a.y, b.y)};
}

Size GetMinimalSize(const ZControl& control) {
    return {control.minimalWidth, control.minimalHeight};
}

// Makes the inner area either wider or higher for a plastic client, whichever adds less.
Size FitPlasticClient(ZControl& client, Size inner) {
    const Size least = Max(inner, GetMinimalSize(client));
    const Size wider{std::max(inner.x, GetPlasticSize(client, ZAxis::X, least.y)), least.y};
    const Size higher{least.x, std::max(inner.y, GetPlasticSize(client, ZAxis::Y, least.x))};
    return int64_t{wider.x} + wider.y < int64_t{higher.x} + higher.y ? wider : higher;
}

// Enlarges the inner area, which the layouts leave, for the controls in it. False when there are none.
bool FitMiddle(const ZControl& control, Size& inner, ZLayout::SizeComputer computer) {
    bool isFilled = false;
    if (ZControl* const client = control.clientControl; client && client->visible) {
        const bool isMinimal = computer == ZLayout::SizeComputer::Minimal;
        inner = client->plastic ? FitPlasticClient(*client, inner)
                                : Max(inner, isMinimal ? GetMinimalSize(*client) : client->GetSize());
        inner.x += 2 * client->layoutBorderX;
        inner.y += 2 * client->layoutBorderY;
        isFilled = true;
    }
    if (!control.fitAbsoluteChildren) return isFilled;
    for (const ZControl* const child : control.children) {
        if (!child->visible || child->layoutPlaced || child->overlayControl) continue;
        inner = Max(inner, {child->x + child->GetWidth(), child->y + child->GetHeight()});
        isFilled = true;
    }
    return isFilled;
}

// The size, frame included, that the control needs for its layouts, its other children and its own content.
Size ComputeNeededSize(ZControl& control, const ZLayoutTotals& totals, ZLayout::SizeComputer computer) {
    const ZStyle& style = control.GetStyle();
    Size inner = Max(totals.inner,
                     {style.ScaleX(control.minimalClientWidth), style.ScaleY(control.minimalClientHeight)});
    const Size spareGaps = FitMiddle(control, inner, computer) ? Size{} : totals.GetGaps();
    if (control.plasticAdaptSize)
        inner = control.PlasticAdapt(inner);
    else if (computer == ZLayout::SizeComputer::Minimal)
        inner = Max(inner, control.ComputeContentSize());
    else
        inner = Max(inner, control.GetPreferredContentSize());

    const Size content{totals.outer.x - spareGaps.x + inner.x, totals.outer.y - spareGaps.y + inner.y};
    return style.ContentToControlSize(control, Max(content, style.GetMinimalContentSize(control)));
}

}  // namespace

void ZControl::SetSize(Size size) {
    if (size == Size{width, height}) return;
    width = size.x;
    height = size.y;
    if (IsWindow()) {
        UpdateLayout();
        return ResizeSystemWindow();
    }
    if (!window->shown) return;
    if (layoutPlaced) parent->PlaceRecursive();
    (layoutPlaced ? parent : this)->Invalidate();
}

uint8_t ZControl::GetAdaptDirections() {
    uint8_t directions = clientControl && clientControl->visible ? clientControl->GetAdaptDirections() : 0;
    for (const ZLayout* const layout : layouts) directions |= layout->GetAdaptDirections();
    return directions;
}

int ZControl::ComputePlasticSize(bool, int) {
    throw ZException("Service \"compute plastic control size\" is not implemented.", ZError::NotImplemented);
}

void ZControl::ApplyDefaultSize() {
    const Size size = GetStyle().GetDefaultSize(*this);
    width = size.x;
    height = size.y;
    minimalWidth = minimalHeight = 0;
}

void ZControl::ApplyDefaultSizes() {
    if (layoutPlaced && autoSize) {
        const Size size = GetStyle().GetDefaultSize(*this);
        width = size.x;
        height = size.y;
    }
    for (ZControl* const child : children) child->ApplyDefaultSizes();
}

void ZControl::ComputeMinimalSizes() {
    for (int i = 0; i < children.Count(); ++i) children[i]->ComputeMinimalSizes();
    ZLayoutTotals totals;
    if (layoutsInMinimalSize)
        for (ZLayout* const layout : layouts) layout->ComputeMinimalSize(*this, totals);
    const Size needed = ComputeNeededSize(*this, totals, ZLayout::SizeComputer::Minimal);

    if (autodetectMinimalSize) {
        minimalWidth = needed.x;
        minimalHeight = needed.y;
    }
    if (ratioFromMinimalSize) {
        layoutRatioX = minimalWidth;
        layoutRatioY = minimalHeight;
    }
    if (!autoSize || overlayControl) return;
    Size size = shrinkToMinimal ? needed : Max({width, height}, needed);
    if (IsWindow()) {
        const uint8_t directions = GetAdaptDirections();
        if (!(directions & Horizontal)) size.x = needed.x;
        if (!(directions & Vertical)) size.y = needed.y;
    }
    SetSize(size);
}

void ZControl::ComputeRequiredSize() {
    ZLayoutTotals totals;
    for (ZLayout* const layout : layouts) layout->ComputeCurrentSize(*this, totals);
    const Size needed = ComputeNeededSize(*this, totals, ZLayout::SizeComputer::Current);
    SetSize(Max({width, height}, needed));
    minimalWidth = needed.x;
    minimalHeight = needed.y;
}

void ZControl::ComputeAdaptedSizes() {
    for (int i = 0; i < children.Count(); ++i) children[i]->ComputeAdaptedSizes();
    if (adaptSize) ComputeRequiredSize();
}

// Finds the width for the aspect ratio by bisection, between the narrowest size and the screen's width.
Size ZControl::PlasticAdapt(Size size) {
    const auto tightFor = [this](int forWidth) {
        const int fitting = ComputePlasticSize(false, forWidth);
        return Size{ComputePlasticSize(true, fitting), fitting};
    };
    const ZRect screen = GetWindowWorkArea();
    const double shape = static_cast<double>(screen.Width()) / std::max(screen.Height(), 1) * aspect;

    plastic = true;
    int narrow = std::max({size.x, ComputeContentSize().x, 1});
    Size wide = tightFor(GetStyle().RemoveFrameSize(*this, false, screen.Width()));
    for (int pass = 0; pass < 4 && narrow < wide.x; ++pass) {
        const int middle = static_cast<int>(std::sqrt(static_cast<double>(narrow) * wide.x));
        if (const Size candidate = tightFor(middle); middle >= shape * candidate.y)
            wide = candidate;
        else
            narrow = middle;
    }
    plastic = false;
    return Max(size, wide);
}

void ZControl::ResetDetectedMinimalSize() {
    window->minimalSizeDetected = false;
    UpdateLayout();
}

void ZControl::UpdateCollapsedSize() {
    if (!collapsed) return;
    const Size size = GetStyle().GetCaptionSize(*this);
    collapsedWidth = size.x;
    collapsedHeight = size.y;
}
