#include "gui/controls/control.h"
#include "gui/window/windows.h"

namespace {

// One axis of a window whose low or high border follows the pointer, while the other one stays.
void DragBorder(int& low, int& high, bool isLow, bool isHigh, int pointer, int minimal, int maximal) {
    const auto limited = [&](int size) { return std::max(std::min(size, maximal), std::max(minimal, 1)); };
    if (isLow) low = high + 1 - limited(high + 1 - pointer);
    if (isHigh) high = low - 1 + limited(pointer - low);
}

}  // namespace

ZRect ZControl::GetWorkAreaAt(const Point* position) {
    constexpr ZRect withoutDisplay{0, 0, 1279, 799};
    return ZWindows::Get() ? ZWindows::Get()->GetSystem().GetMonitorWorkArea(position) : withoutDisplay;
}

ZRect ZControl::GetWorkArea(const ZControl* control) {
    if (!control) return GetWorkAreaAt(nullptr);
    const Point centre = control->ToScreen({control->GetWidth() / 2, control->GetHeight() / 2});
    return GetWorkAreaAt(&centre);
}

void ZControl::MoveWindowTo(Point position) {
    const ZRect area = GetWorkAreaAt(&position);
    MoveSystemWindow({std::max(area.left, std::min(position.x, area.right - window->GetWidth() + 1)),
                      std::max(area.top, std::min(position.y, area.bottom - window->GetHeight() + 1))});
}

void ZControl::MoveToScreenCenter() {
    const ZRect area = GetWorkArea(window->owner);
    // The caption of a window that is larger than the screen must stay within reach.
    MoveSystemWindow({std::max(area.left, (area.left + area.right) / 2 - window->GetWidth() / 2),
                      std::max(area.top, (area.top + area.bottom) / 2 - window->GetHeight() / 2)});
}

void ZControl::MoveSystemWindow(Point position) {
    if (ZWindowSystem* const system = FindSystem()) return system->SetWindowPosition(*window, position);
    window->SetScreenPosition(position);
}

void ZControl::SetScreenPosition(Point position) {
    x = position.x;
    y = position.y;
}

void ZControl::SetSystemWindowRect(const ZRect& rect) {
    MoveSystemWindow({rect.left, rect.top});
    window->ResizeTo(rect.Width(), rect.Height());
    if (ZWindowSystem* const system = FindSystem()) system->SetWindowSize(*window, window->GetSize());
}

void ZControl::SyncFromSystemWindow(bool sizeChanged) {
    const ZWindowSystem* const system = FindSystem();
    if (!system) return;
    const ZRect rect = system->GetWindowBounds(*window);
    window->SetScreenPosition({rect.left, rect.top});
    if (sizeChanged) window->ResizeTo(rect.Width(), rect.Height());
}

// Never resizes the system window in turn: with a desktop that insists on its size, that would never end.
void ZControl::ResizeTo(int newWidth, int newHeight) {
    if (collapsed || (newWidth == width && newHeight == height)) return;
    const Size size{std::max(newWidth, minimalWidth), std::max(newHeight, minimalHeight)};
    if (size == GetSize()) return;
    width = size.x;
    height = size.y;
    UpdateLayout();
    OnWindowSizeChanged(GetSize());
}

void ZControl::ResizeSystemWindow() {
    if (ZWindowSystem* const system = FindSystem()) {
        system->UpdateSizeLimits(*this);
        system->SetWindowSize(*this, GetSize());
    }
    OnWindowSizeChanged(GetSize());
}

void ZControl::Maximize() {
    ZWindowSystem* const system = FindSystem();
    if (!system || !(window->resizableX || window->resizableY)) return;
    ReleaseMouse();
    system->Maximize(*window);
}

void ZControl::Restore() {
    ZWindowSystem* const system = FindSystem();
    if (!system || !(window->resizableX || window->resizableY)) return;
    ReleaseMouse();
    system->Restore(*window);
    // A window that was maximised from the start has no earlier place to return to.
    system->SetWindowSize(*window, window->GetSize());
    if (std::exchange(window->moveToScreenCenter, false)) MoveToScreenCenter();
}

void ZControl::Minimize() {
    ZWindowSystem* const system = FindSystem();
    if (!system || !IsNotEmbedded()) return;
    ReleaseMouse();
    system->Minimize(*window);
    if (window->ownedWindow && window->owner) window->owner->Minimize();
}

bool ZControl::IsMaximized() const {
    const ZWindowSystem* const system = FindSystem();
    return system && system->IsMaximized(*window);
}

uint8_t ZControl::HitTestBorders(int localX, int localY) {
    if (collapsed || backgroundBitmap || IsMaximized() || ChildAt(localX + originX, localY + originY))
        return 0;
    const auto isNearEdge = [](int position, int size, int grip) {
        return position < grip || position > size - grip;
    };
    const int cornerGrip = 4 * resizeBorder;
    const bool isCorner = isNearEdge(localX, width, cornerGrip) && isNearEdge(localY, height, cornerGrip);
    const int grip = isCorner ? cornerGrip : resizeBorder;
    const auto findBorder = [&](int position, int size, Border low, Border high) -> uint8_t {
        if (position > size - grip) return high;
        return position < grip && !embedded ? low : 0;
    };
    return (resizableX ? findBorder(localX, width, LeftBorder, RightBorder) : 0) |
           (resizableY ? findBorder(localY, height, TopBorder, BottomBorder) : 0);
}

bool ZControl::HitTestCaption(int localX, int localY) {
    return GetStyle().IsInCaption(*this, localX, localY);
}

void ZControl::BeginResize(int localX, int localY, uint8_t borders) {
    window->BeginDrag(borders, {localX, localY});
}

void ZControl::BeginMove(int localX, int localY) {
    window->BeginDrag(0, {localX, localY});
}

void ZControl::BeginDrag(uint8_t borders, Point grip) {
    if (IsMaximized()) return;
    SyncFromSystemWindow(false);
    CaptureMouse();
    windowDrag = {borders, grip, ZRect::At({x, y}, GetSize())};
}

void ZControl::ContinueDrag(const ZSystemEvent& event) {
    const auto [borders, grip, start] = *windowDrag;
    // Positions of events are relative to the window, so they are out of date when the drag moves it.
    const bool movesCorner = !borders || (borders & (LeftBorder | TopBorder));
    const Point mouse =
        movesCorner ? GetScreenCursorPosition() : Point{start.left + event.x, start.top + event.y};
    if (event.type == ZSystemEvent::LeftUp) ReleaseMouse();
    if (!borders) return MoveSystemWindow({mouse.x - grip.x, mouse.y - grip.y});

    ZRect rect = start;
    DragBorder(rect.left, rect.right, borders & LeftBorder, borders & RightBorder, mouse.x, minimalWidth,
               maximalWidth);
    DragBorder(rect.top, rect.bottom, borders & TopBorder, borders & BottomBorder, mouse.y, minimalHeight,
               maximalHeight);
    if (movesCorner) MoveSystemWindow({rect.left, rect.top});
    SetSize({rect.Width(), rect.Height()});
}
