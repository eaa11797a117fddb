#include <cmath>

#include "gui/controls/scrolling/scroll_bar.h"
#include "gui/controls/scrolling/zoomer.h"
#include "gui/graphs/graph_editor.h"

bool ZGraphEditor::OnEvent(const ZSystemEvent& event) {
    if (event.IsMouse()) {
        mouse = event.type == ZSystemEvent::MouseLeave ? Point{-1, -1} : ToLocal(event);
        if (valueHint) Invalidate();
    }
    if (xZoomer->visible && yZoomer->visible && OnGesture(event)) return true;

    // A graph may show a menu, and the editor may be destroyed before the menu closes.
    const ZControlPointer alive(this);
    if (!OfferToGraphs(event)) return OnZoomEvent(event) || ZControl::OnEvent(event);
    if (alive && !event.IsKey()) ZControl::OnEvent(event);
    return true;
}

// No button release will follow, so the graphs get one here; otherwise they would go on dragging.
void ZGraphEditor::OnCaptureLost() {
    gesture = Gesture::None;
    if (pressed & ZModifier::LeftButton) {
        OfferToGraphs({.type = ZSystemEvent::LeftUp, .x = originX + mouse.x, .y = originY + mouse.y});
        Invalidate();
    }
    ZControl::OnCaptureLost();
}

bool ZGraphEditor::OfferToGraphs(const ZSystemEvent& event) {
    if (area.IsEmpty()) return false;
    ZSystemEvent local = event;
    local.x -= originX;
    local.y -= originY;
    for (const Entry& entry : graphs) {
        ZGraph& graph = *entry.graph;
        if (graph.visible && graph.enabled && graph.OnEvent(*this, local)) return true;
    }
    return false;
}

// Zooms and scrolls with Alt. The graphs get none of the mouse events from the press to the release.
bool ZGraphEditor::OnGesture(const ZSystemEvent& event) {
    const bool begins = (event.modifiers & ZModifier::Alt) && area.Contains(mouse);
    switch (event.type) {
        case ZSystemEvent::LeftDown:
            if (!begins) return false;
            gesture = event.modifiers & ZModifier::Control ? Gesture::Pan : Gesture::RectZoom;
            gestureStart = gestureEnd = GetTransform().ToValue(mouse);
            break;
        case ZSystemEvent::RightDown:
            if (!begins) return false;
            gesture = Gesture::Click;
            break;
        case ZSystemEvent::LeftDoubleClick:
        case ZSystemEvent::RightDoubleClick:
            if (!begins) return false;
            gesture = Gesture::Click;
            event.type == ZSystemEvent::LeftDoubleClick ? ZoomOutAt(mouse) : ZoomInAt(mouse);
            break;
        case ZSystemEvent::MouseMove:
            if (gesture == Gesture::None) return false;
            gestureEnd = GetTransform().ToValue(mouse);
            if (gesture == Gesture::Pan) Pan();
            break;
        case ZSystemEvent::LeftUp:
        case ZSystemEvent::RightUp: {
            const Gesture ended = std::exchange(gesture, Gesture::None);
            if (ended == Gesture::None) return false;
            if (ended == Gesture::RectZoom) ZoomToRectangle();
            break;
        }
        default:
            return false;
    }
    Invalidate();
    return true;
}

void ZGraphEditor::Pan() {
    xZoomer->SetPosition(xZoomer->GetPosition() + gestureStart.x - gestureEnd.x);
    yZoomer->SetPosition(yZoomer->GetPosition() + gestureEnd.y - gestureStart.y);
    OnZoomChanged();
    gestureStart = GetTransform().ToValue(mouse);
}

void ZGraphEditor::ZoomToRectangle() {
    // A smaller rectangle is a click during which the mouse has moved a little.
    constexpr int smallest = 3;
    const Point from = GetTransform().ToRounded(gestureStart);
    const Point to = GetTransform().ToRounded(gestureEnd);
    if (std::abs(to.x - from.x) < smallest || std::abs(to.y - from.y) < smallest) return;

    const auto [left, right] = std::minmax(gestureStart.x, gestureEnd.x);
    const auto [bottom, top] = std::minmax(gestureStart.y, gestureEnd.y);
    xZoomer->SetPage(right - left);
    xZoomer->SetPosition(left);
    yZoomer->SetPage(top - bottom);
    yZoomer->SetPosition(1 - top);
    OnZoomChanged();
}

void ZGraphEditor::ZoomInAt(Point pixel) {
    if (xZoomer->visible) xZoomer->ZoomInAt(PixelToX(pixel.x), false);
    if (yZoomer->visible) yZoomer->ZoomInAt(1 - PixelToY(pixel.y), false);
    OnZoomChanged();
}

void ZGraphEditor::ZoomOutAt(Point pixel) {
    if (xZoomer->visible) xZoomer->ZoomOutAt(PixelToX(pixel.x), false);
    if (yZoomer->visible) yZoomer->ZoomOutAt(1 - PixelToY(pixel.y), false);
    OnZoomChanged();
}

bool ZGraphEditor::OnZoomEvent(const ZSystemEvent& event) {
    switch (event.type) {
        case ZSystemEvent::MouseWheel:
            if (event.GetWheelNotches() >= 0)
                ZoomInAt(mouse);
            else
                ZoomOutAt(mouse);
            return true;
        case ZSystemEvent::KeyDown:
        case ZSystemEvent::KeyUp:
            return OnArrowKey(event);
        case ZSystemEvent::Character:
            return u'0' <= event.character && event.character <= u'9' && OnDigit(event.character);
        default:
            return false;
    }
}

bool ZGraphEditor::OnArrowKey(const ZSystemEvent& event) {
    const uint32_t key = event.keyCode;
    if (key < ZKey::Left || key > ZKey::Down) return false;
    if (event.type == ZSystemEvent::KeyUp) return true;
    ZScrollBar& bar = *(key == ZKey::Left || key == ZKey::Right ? xZoomer : yZoomer)->scrollBar;
    if (key == ZKey::Left || key == ZKey::Up)
        bar.StepBackward(true);
    else
        bar.StepForward(true);
    return true;
}

// In keyboard order: 1 shows everything, and 0 zooms in most.
bool ZGraphEditor::OnDigit(char16_t digit) {
    const double fraction = std::pow(0.75, digit == u'0' ? 9 : digit - u'1');
    for (ZZoomer* zoomer : {xZoomer, yZoomer})
        if (zoomer->visible) zoomer->SetZoom(fraction, true);
    return xZoomer->visible || yZoomer->visible;
}

ZStdCursor ZGraphEditor::GetCursor(int localX, int localY, ZCursor*& own) {
    if (gesture != Gesture::None) return gesture == Gesture::Pan ? ZStdCursor::Move : ZStdCursor::Cross;
    const uint8_t modifiers = GetKeyModifiers();
    for (const Entry& entry : graphs) {
        if (!entry.graph->visible || !entry.graph->enabled) continue;
        if (const auto cursor = entry.graph->GetCursor(*this, {localX, localY}, modifiers)) return *cursor;
    }
    if ((modifiers & ZModifier::Alt) && (xZoomer->visible || yZoomer->visible))
        return modifiers & ZModifier::Control ? ZStdCursor::Move : ZStdCursor::Cross;
    return ZControl::GetCursor(localX, localY, own);
}
