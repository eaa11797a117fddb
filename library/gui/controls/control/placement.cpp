#include "gui/controls/control.h"
#include "gui/controls/layouts/layout.h"
#include "gui/window/window_system.h"

namespace {

struct Span {
    int position;
    int size;
};

// One axis of a control's place in an area. The placement has 1 for the low edge and 2 for the high one.
Span PlaceOnAxis(int low, int high, int size, int border, bool fills, int placement) {
    if (fills) return {low + border, high - low + 1 - 2 * border};
    if (placement & 1) return {low + border, size};
    if (placement & 2) return {high - size - border, size};
    return {low + (high - size - low + 1) / 2, size};
}

}  // namespace

ZControl::Point ZControl::ComputePosition() const {
    if (overlayControl || (layoutPlaced && absoluteInLayout)) return {x, y};
    if (layoutPlaced || !parent) return {offsetX + x, offsetY + y};
    return {offsetX + x + parent->clientRect.left, offsetY + y + parent->clientRect.top};
}

ZRect ZControl::GetRectInParent() const {
    return ZRect::At(ComputePosition(), GetSize());
}

ZRect ZControl::GetClientRect() {
    ZRect rect = bounds;
    GetStyle().AdjustClientRect(*this, rect);
    return rect;
}

bool ZControl::HitTest(int windowX, int windowY) {
    return GetStyle().HitTest(*this, windowX - originX, windowY - originY);
}

ZControl::Point ZControl::ToScreen(Point local) const {
    // Asks the server, since the desktop and the host move windows without telling.
    const ZWindowSystem* const system = FindSystem();
    const ZRect place = system ? system->GetWindowBounds(*window) : ZRect{window->x, window->y};
    return {place.left + originX + local.x, place.top + originY + local.y};
}

void ZControl::UpdateLayout() {
    if (!window->shown) return;
    if (IsWindow()) return LayoutWindow();
    if (!visible) return;
    Invalidate();
    PlaceRecursive();
}

void ZControl::PlaceRecursive() {
    if (!window->shown) return;
    UpdatePlacement();
    // By index, since the placement of a child may add further children.
    for (int i = 0; i < children.Count(); ++i)
        if (children[i]->visible) children[i]->PlaceRecursive();
    placed = true;
}

void ZControl::UpdatePlacement() {
    if (captionType != ZCaptionType::None && (captionButtons & HelpButton) && !useParentHelp)
        UpdateHelpButton();
    stylePrepared = true;
    GetStyle().UpdateInversion(*this);
    ArrangeChildren();

    if (!parent) {
        visibleRect = ZRect::At({}, GetSize());
        return;
    }
    const ZRect place = GetRectInParent();
    visibleRect.Intersect(place, parent->visibleRect);
    if (!overlayControl)
        visibleRect.Intersect(visibleRect, layoutPlaced ? parent->fullClientRect : parent->clientRect);
    visibleRect = visibleRect.Moved(-place.left, -place.top);
}

void ZControl::ArrangeChildren() {
    ComputeRects();
    ComputeOrigin();
    for (ZControl* const child : children) child->UpdateCollapsedSize();
    ZRect rest = clientRect;
    for (int i = 0; i < layouts.Count(); ++i) rest = layouts[i]->Arrange(*this, rest);
    clientRect = rest;
    bounds.Intersect(bounds, rest);
    if (clientControl) clientControl->PlaceClientControl(clientRect);
}

void ZControl::ComputeRects() {
    GetStyle().GetFrameRects(*this, bounds, clientRect);
    AdjustContentRects(bounds, clientRect);
    fullClientRect = clientRect;
}

void ZControl::ComputeOrigin() {
    const Point position = ComputePosition();
    originX = parent ? parent->originX + position.x : 0;
    originY = parent ? parent->originY + position.y : 0;
}

void ZControl::PlaceClientControl(const ZRect& area) {
    const int placement = static_cast<int>(layoutPlacement);
    const Span across =
        PlaceOnAxis(area.left, area.right, GetWidth(), layoutBorderX, layoutRatioX || plastic, placement);
    const Span down = PlaceOnAxis(area.top, area.bottom, GetHeight(), layoutBorderY, layoutRatioY || plastic,
                                  placement >> 2);
    x = across.position;
    width = across.size;
    y = down.position;
    if (!collapsed) height = down.size;
    ComputeOrigin();
}
