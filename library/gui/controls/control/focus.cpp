#include "gui/controls/control.h"

namespace {

void ListDepthFirst(ZControl& control, ZControlList& list) {
    list.Add(&control);
    for (ZControl* const child : control.children) ListDepthFirst(*child, list);
}

}  // namespace

void ZControl::SetFocus() {
    if (IsWindow()) ActivateWindow();
    if (HasFocus() || !CanTakeFocus()) return;
    const ZControlPointer alive(this);
    if (ZControl* const before = std::exchange(window->focusedControl, this))
        before->DispatchEvent({.type = ZSystemEvent::FocusLost});
    if (alive) DispatchEvent({.type = ZSystemEvent::FocusGained});
}

bool ZControl::CanTakeFocus() const {
    if (!tabStop || !acceptsInput || !IsEnabled()) return false;
    if (IsSystemWindowVisible()) return IsShown();
    // The focus may be set before the window is shown, when its controls have no sizes yet.
    for (const ZControl* control = this; control->parent; control = control->parent)
        if (!control->visible) return false;
    return true;
}

bool ZControl::IsOnFocusPath() const {
    return HasFocus() || GetFocusedChild();
}

ZControl* ZControl::GetFocusedChild() const {
    ZControl* control = window->focusedControl;
    while (control && control->parent != this) control = control->parent;
    return control;
}

ZControl* ZControl::FindFocusable(int step) {
    ZControlList ring;
    ListDepthFirst(*window, ring);
    const int count = ring.Count();
    const int own = static_cast<int>(std::ranges::find(ring, this) - ring.begin());
    for (int distance = 1; distance < count; ++distance) {
        ZControl* const control = ring[(own + count + step * distance) % count];
        if (control->CanTakeFocus()) return control;
    }
    return this;
}
