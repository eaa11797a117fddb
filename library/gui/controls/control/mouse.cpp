#include "gui/controls/control.h"
#include "gui/window/windows.h"

void ZControl::CaptureMouse() {
    captureChild = nullptr;
    for (ZControl* control = this; control->parent; control = control->parent) {
        control->parent->SetHoverChild(control);
        control->parent->captureChild = control;
    }
    if (std::exchange(window->holdsCapture, true)) return;
    if (ZWindowSystem* const system = FindSystem()) system->SetMouseCapture(*window, true);
}

void ZControl::ReleaseMouse() {
    window->OnCaptureLost();
}

bool ZControl::IsOnCapturePath() const {
    return parent ? parent->captureChild == this : holdsCapture;
}

// Sends no MouseLeave: the press has ended as it should, or its control is being destroyed.
void ZControl::DropCapture() {
    for (ZControl* control = window; control->captureChild;) {
        // An unused double click may have marked the ancestors of the capturing control as pressed.
        if (std::exchange(control->pressed, 0)) control->RepaintForMouse();
        control = std::exchange(control->captureChild, nullptr);
    }
    window->windowDrag.reset();
    if (!std::exchange(window->holdsCapture, false)) return;
    if (ZWindowSystem* const system = FindSystem()) system->SetMouseCapture(*window, false);
}

void ZControl::OnCaptureLost() {
    if (IsWindow() && !holdsCapture) return;
    const ZControlPointer alive(this);
    const ZControlPointer captor = std::exchange(captureChild, nullptr);
    if (IsWindow()) {
        DropCapture();
        ReadPointer();
    }
    if (captor) captor->OnCaptureLost();
    if (!alive) return;
    if (captor && hoverChild == captor) hoverChild = nullptr;
    SetHoverChild(nullptr);
    mouseInside = false;
    DispatchAtPointer(ZSystemEvent::MouseLeave);
    if (alive && IsWindow()) UpdateHoverPath();
}

void ZControl::OnMouseEnter() {
    mouseInside = true;
    if (parent) parent->SetHoverChild(this);
    if (ZWindowSystem* const system = FindSystem(); system && IsWindow()) system->TrackMouseLeave(*this);
    DispatchAtPointer(ZSystemEvent::MouseEnter);
}

void ZControl::OnMouseLeave() {
    // A drag goes on outside the window.
    if (holdsCapture) return;
    if (IsWindow()) ReadPointer();
    SetHoverChild(nullptr);
    mouseInside = false;
    captureChild = nullptr;
    if (parent && parent->hoverChild == this) parent->hoverChild = nullptr;
    DispatchAtPointer(ZSystemEvent::MouseLeave);
}

void ZControl::UpdateHover(ZControl* child) {
    if (captureChild || windowDrag || HasCapture()) return;
    SetHoverChild(child);
    if (!mouseInside) OnMouseEnter();
}

// Called after a capture, during which no MouseEnter or MouseLeave was sent.
void ZControl::UpdateHoverPath() {
    if (!IsShown() || !AcceptsInput() || !HitTest(pointer.x, pointer.y)) {
        if (mouseInside) OnMouseLeave();
        return;
    }
    const Point position = pointer;
    for (ZControlPointer control = this; control && control->TakesMouse();) {
        const ZControlPointer child = control->ChildAt(position.x, position.y);
        control->UpdateHover(child);
        control = child;
    }
}

void ZControl::SetHoverChild(ZControl* child) {
    if (child == hoverChild) return;
    const ZControlPointer next = child;
    if (hoverChild) hoverChild->OnMouseLeave();
    hoverChild = next;
}

void ZControl::ReadPointer() {
    if (!IsSystemWindowVisible()) return;
    pointer = GetCursorPosition();
    pointerModifiers = GetKeyModifiers();
}

void ZControl::DispatchAtPointer(ZSystemEvent::Type type) {
    DispatchEvent({.type = type,
                   .x = window->pointer.x,
                   .y = window->pointer.y,
                   .modifiers = window->pointerModifiers});
}

ZStdCursor ZControl::GetCursor(int localX, int localY, ZCursor*& own) {
    if (parent) {
        if (!passive) return ZStdCursor::Arrow;
        return parent->GetCursor(localX + originX - parent->originX, localY + originY - parent->originY, own);
    }
    const uint8_t borders = HitTestBorders(localX, localY);
    const bool isAcross = borders & (LeftBorder | RightBorder);
    if (borders & (TopBorder | BottomBorder)) return isAcross ? ZStdCursor::Size : ZStdCursor::ArrowUD;
    return isAcross ? ZStdCursor::ArrowLR : ZStdCursor::Arrow;
}

void ZControl::UpdateMouseCursor() {
    if (!FindSystem() || !IsSystemWindowVisible()) return;
    const Point position = GetCursorPosition();
    if (!HitTest(position.x, position.y)) return;
    ZControl* control = this;
    while (control->captureChild) control = control->captureChild;
    if (control == this) control = DeepestChildAt(position.x, position.y);
    control->UpdateCursorAt(position.x - control->originX, position.y - control->originY);
}

void ZControl::UpdateCursorAt(int localX, int localY) {
    ZWindowSystem* const system = FindSystem();
    if (!system) return;
    ZCursor* cursor = nullptr;
    ZStdCursor shape = ZStdCursor::Arrow;
    if (const int forced = ZWindows::Get()->GetForcedCursor(); forced != -1)
        shape = static_cast<ZStdCursor>(forced);
    else if (window->active)
        shape = GetCursor(localX, localY, cursor);
    if (!cursor) cursor = GetStyle().GetCursor(shape);
    if (cursor) system->SetMouseCursor(*this, *cursor);
}

ZControl::Point ZControl::GetCursorPosition() const {
    const ZWindowSystem* const system = FindSystem();
    return system ? system->GetMousePositionInWindow(*window) : window->pointer;
}

ZControl::Point ZControl::GetScreenCursorPosition() const {
    const ZWindowSystem* const system = FindSystem();
    return system ? system->GetMousePosition() : window->ToScreen(window->pointer);
}

bool ZControl::SetCursorPosition(int localX, int localY) {
    ZWindowSystem* const system = FindSystem();
    return system && system->SetMousePositionInWindow(*window, {localX + originX, localY + originY});
}

uint8_t ZControl::GetKeyModifiers() {
    return ZWindows::Get() ? ZWindows::Get()->GetSystem().GetModifiers() : 0;
}

bool ZControl::TakesInputWhileInactive(Point position) {
    return DeepestChildAt(position.x, position.y)->inputWhileInactive;
}

void ZControl::PlaceCaret(Point position) {
    ZControl* const control = DeepestChildAt(position.x, position.y);
    if (control != this) control->PlaceCaret(position);
}
