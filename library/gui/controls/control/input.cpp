#include "core/exception.h"
#include "gui/controls/control.h"
#include "gui/window/gui_context.h"
#include "gui/window/window_system.h"

namespace {

// The ZModifier bit of the button that was pressed, released or double-clicked.
uint8_t GetButton(const ZSystemEvent& event) {
    constexpr uint8_t buttons[] = {ZModifier::LeftButton, ZModifier::RightButton, ZModifier::MiddleButton};
    return buttons[event.type % 3];
}

}  // namespace

bool ZControl::DispatchEvent(const ZSystemEvent& event) {
    const ZControlPointer alive(this);
    const bool isUsed = Route(event);
    if (!alive) return true;
    // A capture grabs the pointer of the whole desktop, so it must end with the last release in any case.
    if (holdsCapture && event.IsRelease() && !(event.modifiers & ZModifier::Buttons)) ReleaseMouse();
    return isUsed || !alive || OfferUnused(event);
}

bool ZControl::Route(const ZSystemEvent& event) {
    if (event.IsMouse()) return RouteMouse(event);
    if (GetStyle().HandleEvent(*this, event)) return true;
    return event.IsKey() ? RouteKey(event) : RunHandlers(event);
}

bool ZControl::RouteMouse(const ZSystemEvent& event) {
    const ZControlPointer alive(this);
    // Each control gets its own MouseEnter and MouseLeave, so these are not passed on to children.
    const bool isCrossing = event.type == ZSystemEvent::MouseEnter || event.type == ZSystemEvent::MouseLeave;
    const ZControlPointer child = ChildAt(event.x, event.y);
    window->pointer = {event.x, event.y};
    window->pointerModifiers = event.modifiers;
    if (!isCrossing) UpdateHover(child);
    if (!alive || GetStyle().HandleEvent(*this, event)) return true;
    if (PreviewEvent(child, event) || !alive) return false;
    if (isCrossing) return RunHandlers(event);

    if (captureChild) return captureChild->DispatchEvent(event);
    const bool isForChild = child && child->TakesMouse() && !HasCapture();
    if (isForChild && (child->DispatchEvent(event) || !alive)) return true;

    const bool isStrayRelease = event.IsRelease() && !(pressed & GetButton(event));
    const bool isUsed = !isStrayRelease && RunHandlers(event);
    if (alive && !isForChild) UpdateCursorAt(event.x - originX, event.y - originY);
    return isUsed;
}

bool ZControl::RouteKey(const ZSystemEvent& event) {
    const ZControlPointer alive(this);
    if (PreviewEvent(GetFocusedChild(), event) || !alive) return true;
    ZControl* const child = GetFocusedChild();
    // A disabled child keeps the focus if its whole group was disabled, or if no other control can take it.
    const bool isForChild = child && child->visible && child->IsEnabled();
    return isForChild ? child->DispatchEvent(event) : RunHandlers(event);
}

// Offers an event on its way back up the tree to shortcuts and window event handlers.
bool ZControl::OfferUnused(const ZSystemEvent& event) {
    const ZControlPointer alive(this);
    bool isUsed = OfferShortcut(event, false);
    for (int i = 0; !isUsed && i < windowHandlers.Count(); ++i) {
        isUsed = windowHandlers[i]->OnWindowEvent(event);
        if (!alive) return true;
    }
    if (IsWindow() && contextHelpKey && event.type == ZSystemEvent::KeyDown && event.keyCode == ZKey::F1) {
        ZControl& asked = *DeepestChildAt(event.x, event.y);
        asked.ShowHelp(0, asked);
        if (!alive) return true;
    }
    // An unused press stops here, or the parent would take the mouse capture. Captions pass it on, and so do
    // controls in a window that can be dragged anywhere.
    return isUsed || (event.IsPress() && !independent && window->moveByCaptionOnly);
}

bool ZControl::OfferShortcut(const ZSystemEvent& event, bool beforeChildren) {
    const int key = static_cast<int>(event.keyCode);
    const auto modifiers = static_cast<uint8_t>(event.modifiers & ~ZModifier::Buttons);
    if (event.type == ZSystemEvent::KeyUp)
        return beforeChildren ? shortcutEvent.HasShortcutBeforeChildren(key, modifiers)
                              : shortcutEvent.HasShortcutAfterChildren(key, modifiers);
    if (event.type != ZSystemEvent::KeyDown) return false;
    ZEventProcessor& processor = GetEventProcessor();
    if (!shortcutEvent.Post(processor, {&processor, this, key, modifiers, event.x, event.y, beforeChildren}))
        return false;
    processor.SignalPending();
    return true;
}

bool ZControl::ForwardEvent(ZControl& target, ZSystemEvent event) {
    if (event.IsMouse()) {
        const Point from = window->ToScreen({originX, originY});
        const Point to = target.ToScreen({});
        event.x += from.x - to.x;
        event.y += from.y - to.y;
    }
    return target.DispatchEvent(event);
}

bool ZControl::RunHandlers(const ZSystemEvent& event) {
    const ZControlPointer alive(this);
    BeforeEvent(event);
    if (!alive) return true;
    const bool isUsed = OnEvent(event);
    if (alive) AfterEvent(event);
    return isUsed;
}

void ZControl::BeforeEvent(const ZSystemEvent& event) {
    if (event.IsPress() || event.IsDoubleClick()) {
        const ZControlPointer alive(this);
        if (event.IsPress()) SetFocus();
        if (!alive) return;
        CaptureMouse();
        pressed |= GetButton(event);
        RepaintForMouse();
    } else if (event.type == ZSystemEvent::MouseEnter) {
        RepaintForMouse();
    } else if (event.type == ZSystemEvent::FocusGained || event.type == ZSystemEvent::FocusLost) {
        if (!passive) Invalidate();
    } else if (event.type == ZSystemEvent::Activation) {
        active = event.activated;
        if (active) UpdateMouseCursor();
    }
}

void ZControl::AfterEvent(const ZSystemEvent& event) {
    if ((event.IsRelease() || event.IsDoubleClick()) && bounds.Contains(ToLocal(event)))
        Post(mouseEvents[event.type - ZSystemEvent::LeftUp], event.x, event.y);
    if (event.type == ZSystemEvent::MouseLeave) {
        pressed = 0;
        RepaintForMouse();
    } else if (event.IsRelease()) {
        pressed &= ~GetButton(event);
        RepaintForMouse();
        if (pressed) return;
        DropCapture();
        window->UpdateHoverPath();
    }
}

void ZControl::RepaintForMouse() {
    if (hoverHighlight && !passive) Invalidate();
}

bool ZControl::PreviewEvent(ZControl*, const ZSystemEvent& event) {
    if (windowDrag && (event.type == ZSystemEvent::MouseMove || event.type == ZSystemEvent::LeftUp)) {
        ContinueDrag(event);
        return true;
    }
    if (event.type != ZSystemEvent::KeyDown && event.type != ZSystemEvent::KeyUp) return false;
    // Some cursors depend on the keys that are held.
    if (IsWindow()) UpdateMouseCursor();
    return OfferShortcut(event, true);
}

bool ZControl::OnEvent(const ZSystemEvent& event) {
    if (event.type == ZSystemEvent::KeyDown || event.type == ZSystemEvent::KeyUp) return OnKey(event);
    const bool isDeactivated = event.type == ZSystemEvent::Activation && !event.activated;
    if (!isDeactivated || !closeOnDeactivate || !ownedWindow || FindShownDialog()) return false;
    // A window that loses the focus because it is hidden stays open.
    const ZWindowSystem* const system = FindSystem();
    if (system && (system->IsMinimized(*this) || system->IsOutOfSight(*this))) return false;
    // If the user has left the editor, the menus and dialogs below this window end too. Otherwise a menu
    // would stay above all programs, and a dialog would go on blocking its editor.
    const bool endsAll = system && system->HasUserLeft(*this);
    for (ZControlPointer next = this; next && next->ownedWindow && next->closeOnDeactivate;) {
        const ZControlPointer below = endsAll ? next->owner : nullptr;
        next->EndModal(ZModalValue::Cancel);
        next = below;
    }
    return false;
}

bool ZControl::OnKey(const ZSystemEvent& event) {
    const bool isDown = event.type == ZSystemEvent::KeyDown;
    const auto moveFocus = [&](bool isBackwards) {
        if (isDown) isBackwards ? FocusPrevious() : FocusNext();
        return true;
    };
    switch (event.keyCode) {
        case ZKey::Tab:
            return moveFocus(event.modifiers & ZModifier::Shift);
        case ZKey::Left:
        case ZKey::Up:
            return moveFocus(true);
        case ZKey::Right:
        case ZKey::Down:
            return moveFocus(false);
        case ZKey::Escape:
            if (!window->closeOnEscape) return false;
            if (isDown) RequestClose();
            return true;
        default:
            return false;
    }
}

bool ZControl::OnWindowEvent(const ZSystemEvent& event) {
    if (!IsWindow() || event.type != ZSystemEvent::LeftDown) return false;
    if (const uint8_t borders = HitTestBorders(event.x, event.y)) {
        BeginResize(event.x, event.y, borders);
        return true;
    }
    if (!CanDragWindow() || (moveByCaptionOnly && !HitTestCaption(event.x, event.y))) return false;
    BeginMove(event.x, event.y);
    return true;
}

void ZControl::AddWindowEventHandler() {
    if (!std::ranges::count(window->windowHandlers, this)) window->windowHandlers.Add(this);
}

void ZControl::RemoveWindowEventHandler() {
    std::erase(window->windowHandlers, this);
}

bool ZControl::Notify() {
    return notifyEvent.Fire({nullptr, this});
}

void ZControl::PostNotify() {
    Post(notifyEvent);
}

ZEventProcessor& ZControl::GetEventProcessor() {
    ZGUIContext* const context = ZGUIContext::Get();
    if (!context) throw ZException("There is no window manager.", ZError::NotInitialized);
    return *context;
}

void ZControl::SetTimer(int milliseconds) {
    timerRunning = milliseconds > 0;
    if (ZWindowSystem* const system = FindSystem()) system->SetWindowTimer(*this, milliseconds);
}

void ZControl::KillTimer() {
    if (timerRunning) SetTimer(0);
}

bool ZControl::OnDropFiles(const ZStringList& paths) {
    return parent && parent->OnDropFiles(paths);
}

bool ZControl::DispatchDroppedFiles(const ZStringList& paths) {
    if (!AcceptsInput()) return false;
    const Point position = GetCursorPosition();
    for (ZControl* control = DeepestChildAt(position.x, position.y); control; control = control->parent)
        if (control->acceptsDroppedFiles) return control->OnDropFiles(paths);
    return false;
}
