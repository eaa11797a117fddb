#include "gui/controls/control.h"
#include "gui/raster/bitmap.h"
#include "gui/window/window_system.h"

uint8_t ZControl::GetDrawState() const {
    uint8_t state = 0;
    if (IsEnabled()) state |= ZDrawState::Enabled;
    if (HasFocus()) state |= ZDrawState::Focused;
    if (mouseInside && hoverHighlight) state |= ZDrawState::Hot;
    if (showPressed && (pressed & ZModifier::LeftButton)) state |= ZDrawState::Pressed;
    return state;
}

ZColor ZControl::GetStateColor(ZStdColor color) {
    return GetStyle().GetStateColor(color, this, GetDrawState());
}

void ZControl::DrawBackground(ZDrawer& drawer) {
    if (!IsWindow() || !backgroundBitmap) return GetStyle().DrawBackground(*this, drawer);
    const ZRect rect = ZRect::At({}, {backgroundBitmap->Width(), backgroundBitmap->Height()});
    drawer.BitBlt(rect, *backgroundBitmap, 0, 0, 255, ZColorOp::Copy);
}

void ZControl::Invalidate() {
    InvalidateRect(visibleRect);
}

void ZControl::InvalidateRect(const ZRect& rect) {
    ZWindowSystem* const system = FindSystem();
    assert(!system || system->IsGUIThread());
    if (!window->shown || !IsShown()) return;
    const ZRect seen = ZRect().Intersect(rect, visibleRect);
    if (MarkDirty(seen) && system) system->InvalidateWindowRect(*this, seen.Moved(originX, originY));
}

void ZControl::UpdateWindow() {
    if (ZWindowSystem* const system = FindSystem(); system && window->shown)
        system->UpdateNativeWindow(*this);
}

void ZControl::RepaintNow() {
    Invalidate();
    UpdateWindow();
}

bool ZControl::MarkDirty(const ZRect& rect) {
    return !rect.IsEmpty() && GetStyle().GetRenderer().Invalidate(*this, rect);
}

void ZControl::MarkAllDirty() {
    MarkDirty(ZRect::At({}, GetSize()));
}

// Painting a control covers its children, so their parts of the dirty area are painted again too.
void ZControl::PreparePaint(const ZRect& fromParent) {
    paintRect = std::exchange(pendingRect, {}).United(fromParent);
    for (ZControl* const child : children) {
        const ZRect place = child->GetRectInParent();
        child->PreparePaint(ZRect().Intersect(place, paintRect).Moved(-place.left, -place.top));
    }
}

void ZControl::PaintTree(ZDrawer& windowDrawer) {
    if (!IsShown()) return;
    const ZRect rect = ZRect().Intersect(std::exchange(paintRect, {}), visibleRect);
    if (!rect.IsEmpty()) GetStyle().GetRenderer().PaintControl(*this, rect, windowDrawer);
    for (int i = 0; i < children.Count(); ++i) children[i]->PaintTree(windowDrawer);
    paintCallback.Fire({nullptr, this});
}
