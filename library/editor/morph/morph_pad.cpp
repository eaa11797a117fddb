#include "editor/morph/morph_pad.h"

#include <cmath>

#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"

namespace {

constexpr ZColorOp Blend = ZColorOp::Alphablend;

double GetShare(int pixel, int first, int length) {
    return std::clamp(static_cast<double>(pixel - first) / std::max(length, 1), 0.0, 1.0);
}

}  // namespace

ZMorphPad::ZMorphPad(ZControl* parentControl, const ZString& controlId, Position start)
    : ZControl(parentControl, controlId), position(start) {
    minimalClientWidth = minimalClientHeight = 300;
    tabStop = false;
}

ZRect ZMorphPad::GetArea() const {
    const int margin = GetHandleRadius();
    return {bounds.left + margin, bounds.top + margin, bounds.right - margin, bounds.bottom - margin};
}

ZControl::Point ZMorphPad::GetHandleCentre() const {
    const ZRect area = GetArea();
    return {area.left + static_cast<int>(std::lround((area.Width() - 1) * position.x)),
            area.top + static_cast<int>(std::lround((area.Height() - 1) * position.y))};
}

bool ZMorphPad::IsOnHandle(Point point) const {
    const Point centre = GetHandleCentre();
    return std::max(std::abs(point.x - centre.x), std::abs(point.y - centre.y)) <= GetHandleRadius();
}

void ZMorphPad::MoveHandleTo(Point centre) {
    const ZRect area = GetArea();
    const Position moved{GetShare(centre.x, area.left, area.Width() - 1),
                         GetShare(centre.y, area.top, area.Height() - 1)};
    if (moved == position) return;
    position = moved;
    Invalidate();
    Notify();
}

bool ZMorphPad::OnEvent(const ZSystemEvent& event) {
    const Point mouse = ToLocal(event);
    if (event.type == ZSystemEvent::LeftDown) {
        const Point centre = IsOnHandle(mouse) ? GetHandleCentre() : mouse;
        grab = Point{mouse.x - centre.x, mouse.y - centre.y};
        if (!IsOnHandle(mouse)) MoveHandleTo(mouse);
        return true;
    }
    if (!grab) return ZControl::OnEvent(event);
    if (event.type == ZSystemEvent::MouseMove) {
        MoveHandleTo({mouse.x - grab->x, mouse.y - grab->y});
        return true;
    }
    const bool isCaptureLost = event.type == ZSystemEvent::MouseLeave && !HasCapture();
    if (event.type != ZSystemEvent::LeftUp && !isCaptureLost) return ZControl::OnEvent(event);
    grab.reset();
    return true;
}

ZStdCursor ZMorphPad::GetCursor(int localX, int localY, ZCursor*& own) {
    if (grab) return ZStdCursor::Hollow;
    return IsOnHandle({localX, localY}) ? ZStdCursor::Move : ZControl::GetCursor(localX, localY, own);
}

void ZMorphPad::Draw(ZDrawer& drawer) {
    DrawGuides(drawer);
    DrawCorners(drawer);
    DrawHandle(drawer);
}

void ZMorphPad::DrawGuides(ZDrawer& drawer) const {
    const ZColor color = drawer.GetStateColor(ZStdColor::Blue);
    const ZColor faint = ZFade(color, 80);
    const Point centre{(bounds.left + bounds.right) / 2, (bounds.top + bounds.bottom) / 2};
    drawer.PolyLine({{bounds.left, bounds.top}, {bounds.right, bounds.bottom}}, faint, Blend);
    drawer.PolyLine({{bounds.right, bounds.top}, {bounds.left, bounds.bottom}}, faint, Blend);
    drawer.DrawVerticalLine(centre.x, bounds.top, bounds.bottom, faint, Blend);
    drawer.DrawHorizontalLine(bounds.left, centre.y, bounds.right, faint, Blend);
    drawer.FillCircle(centre, ScaleX(3), color, Blend);
}

void ZMorphPad::DrawCorners(ZDrawer& drawer) const {
    const int side = 2 * GetHandleRadius();
    const int right = bounds.right - side + 1;
    const int bottom = bounds.bottom - side + 1;
    const std::pair<const char*, Point> corners[] = {{"A", {bounds.left, bounds.top}},
                                                     {"B", {right, bounds.top}},
                                                     {"C", {bounds.left, bottom}},
                                                     {"D", {right, bottom}}};
    const ZColor color = drawer.GetStateColor(ZStdColor::Blue);
    for (const auto& [letter, corner] : corners) {
        const ZRect square = ZRect::At(corner, {side, side});
        drawer.FillRectangle(square, color, Blend);
        drawer.AlignedTextOut(*drawer.GetFont(-1), square, letter,
                              ZTextLayoutBits::Centre | ZTextLayoutBits::VerticalCentre,
                              ZGetContrastColor(color), Blend);
    }
}

void ZMorphPad::DrawHandle(ZDrawer& drawer) const {
    const ZColor color = drawer.GetStateColor(ZStdColor::Shape);
    const Point centre = GetHandleCentre();
    drawer.FillCircle(centre, GetHandleRadius(), ZFade(color, 60), Blend);
    drawer.Circle(centre, GetHandleRadius(), color, Blend);
    drawer.FillCircle(centre, ScaleX(2), color, Blend);
}
