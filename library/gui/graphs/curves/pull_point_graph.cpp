#include "gui/graphs/curves/pull_point_graph.h"

#include <cmath>

#include "core/text/formatter.h"
#include "gui/controls/usage.h"
#include "gui/graphs/graph_editor.h"
#include "gui/raster/bitmap.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"
#include "values/format.h"

namespace {

// Lengths of a handle, in pixels from the edge of its point.
constexpr int ShortestHandle = 10;
constexpr int LongestHandle = 50;
// Steps for each pixel or notch of the wheel, as fractions of the whole range.
constexpr double FineStep = 0.0005;
constexpr double HandleStep = 0.005;
constexpr double WheelStep = 0.025;

int GetHandleLength(int radius, double fraction) {
    return ZTruncate<int16_t>(
        ZRoundHalfUp(radius + ShortestHandle + (LongestHandle - ShortestHandle) * fraction));
}

}  // namespace

ZList<ZPullPointGraph::PullPoint> ZPullPointGraph::CopyPoints() const {
    ZLockGuard guard(lock);
    ZList<PullPoint> points;
    for (int i = 0; i < GetPointCount(); ++i) points.Add(GetPoint(i));
    return points;
}

template <typename Change>
void ZPullPointGraph::ChangePoint(int index, Change change) {
    {
        ZLockGuard guard(lock);
        if (index >= GetPointCount()) return;
        PullPoint point = GetPoint(index);
        change(point);
        point.x = ranges.x.Clamp(point.x);
        point.y = ranges.y.Clamp(point.y);
        if (point.width) point.width = ZGraphRange().Clamp(*point.width);
        if (point.vertical) point.vertical = VerticalRange.Clamp(*point.vertical);
        SetPoint(index, point);
    }
    Invalidate();
}

void ZPullPointGraph::Select(int index) {
    ZLockGuard guard(lock);
    if (selection) *selection = index;
}

void ZPullPointGraph::ReportChange(int index) {
    if (liveChanges)
        Post(changeEvent, index);
    else
        unreported = index;
}

const ZBitmap* ZPullPointGraph::FindImage(int index) const {
    const ZBitmap* image = GetPointImage(index);
    return image && !image->IsEmpty() ? image : nullptr;
}

int ZPullPointGraph::GetRadius(int index) const {
    const ZBitmap* image = FindImage(index);
    return image ? image->Width() / 2 : 5;
}

// Points take precedence over bars, and bars over vertical handles; enabled points over disabled ones.
ZPullPointGraph::Hit ZPullPointGraph::HitTest(const ZGraphEditor& editor, Point mouse) const {
    const ZList<PullPoint> points = CopyPoints();
    const ZGraphTransform transform = GetTransform(editor);
    for (const Part part : {Part::Centre, Part::Width, Part::Vertical}) {
        Hit switchedOff;
        for (int i = 0; i < points.Count(); ++i) {
            const Point centre = transform.ToTruncated({points[i].x, points[i].y});
            if (!IsOnHandle(part, points[i], {mouse.x - centre.x, mouse.y - centre.y}, GetRadius(i)))
                continue;
            if (points[i].enabled) return {part, i};
            if (part == Part::Centre) switchedOff = {part, i};
        }
        if (switchedOff.index >= 0) return switchedOff;
    }
    return {};
}

bool ZPullPointGraph::IsOnHandle(Part part, const PullPoint& point, Point offset, int radius) const {
    const auto isWithin = [&](int across, int down) {
        return std::abs(offset.x) <= radius + across && std::abs(offset.y) <= radius + down;
    };
    if (part == Part::Centre) return isWithin(0, 0);
    if (part == Part::Width) return point.width && isWithin(LongestHandle, 0);
    return verticalHandles && point.vertical && isWithin(0, LongestHandle) &&
           (offset.y < 0 ? handleAbove : handleBelow);
}

// The end of a visible bar may lie over a disabled point. A drag then takes the bar, and a click the point.
ZPullPointGraph::Hit ZPullPointGraph::FindDragged(const ZGraphEditor& editor, Point mouse) const {
    constexpr int reach = 5;
    const Hit hit = HitTest(editor, mouse);
    const ZList<PullPoint> points = CopyPoints();
    if (hit.part != Part::Centre || points[hit.index].enabled) return hit;
    for (int i = 0; i < points.Count(); ++i) {
        if (!points[i].enabled || !points[i].width) continue;
        const Point centre = GetTransform(editor).ToTruncated({points[i].x, points[i].y});
        const int across = std::abs(mouse.x - centre.x) - GetHandleLength(GetRadius(i), *points[i].width);
        if (std::abs(across) <= reach && std::abs(mouse.y - centre.y) <= reach) return {Part::Width, i};
    }
    return hit;
}

std::optional<ZStdCursor> ZPullPointGraph::GetCursor(ZGraphEditor& editor, Point mouse, uint8_t) {
    if (dragged.part != Part::None)
        return dragged.part == Part::Centre ? ZStdCursor::Move : ZStdCursor::Hollow;
    switch (FindDragged(editor, mouse).part) {
        case Part::Centre:
            return ZStdCursor::Move;
        case Part::Width:
            return ZStdCursor::ArrowLR;
        case Part::Vertical:
            return ZStdCursor::ArrowUD;
        default:
            return {};
    }
}

bool ZPullPointGraph::OnEvent(ZGraphEditor& editor, const ZSystemEvent& event) {
    const Point mouse = {event.x, event.y};
    const bool inside = editor.GetGraphArea().Contains(mouse);
    switch (event.type) {
        case ZSystemEvent::LeftDown:
            unreported = -1;
            dragged = {};
            return inside && BeginDrag(editor, mouse);
        case ZSystemEvent::MouseMove:
            return dragged.part != Part::None && Drag(editor, mouse, event.modifiers);
        case ZSystemEvent::LeftUp:
            return EndDrag();
        case ZSystemEvent::RightDown:
            rightPressed = inside ? HitTest(editor, mouse).index : -1;
            return rightPressed >= 0;
        case ZSystemEvent::RightUp:
            return inside && OnRightClick(editor, mouse);
        case ZSystemEvent::LeftDoubleClick:
            dragged = {};
            return inside && OnDoubleClick(editor, mouse);
        case ZSystemEvent::MouseWheel:
            return inside && OnWheel(editor, event);
        default:
            return false;
    }
}

bool ZPullPointGraph::BeginDrag(const ZGraphEditor& editor, Point mouse) {
    dragged = FindDragged(editor, mouse);
    if (dragged.part == Part::None) return false;
    const ZList<PullPoint> points = CopyPoints();
    grabbedLeft = dragged.index < points.Count() &&
                  mouse.x < GetTransform(editor).x.ToTruncated(points[dragged.index].x);
    lastMouse = mouse;
    Select(dragged.index);
    Invalidate();
    return true;
}

bool ZPullPointGraph::Drag(ZGraphEditor& editor, Point mouse, uint8_t modifiers) {
    const bool fine = modifiers & ZModifier::Control;
    const Point moved = {mouse.x - lastMouse.x, lastMouse.y - mouse.y};
    const PointF place = GetTransform(editor).ToValue(mouse);
    const double step = fine ? FineStep : HandleStep;
    ChangePoint(dragged.index, [&](PullPoint& point) {
        if (dragged.part == Part::Centre) {
            if (!(modifiers & ZModifier::Shift))
                point.x = fine ? point.x + moved.x * FineStep * ranges.x.Width() : place.x;
            if (!(modifiers & ZModifier::Alt))
                point.y = fine ? point.y + moved.y * FineStep * ranges.y.Width() : place.y;
        } else if (dragged.part == Part::Width) {
            if (point.width) *point.width += (grabbedLeft ? -moved.x : moved.x) * step;
        } else if (point.vertical) {
            *point.vertical += moved.y * step * VerticalRange.Width();
        }
    });
    ReportChange(dragged.index);

    // While a handle is dragged the pointer is hidden and stays where it is, so the screen's edge is no
    // limit.
    const bool stays = dragged.part != Part::Centre && mouse != lastMouse &&
                       editor.SetCursorPosition(lastMouse.x, lastMouse.y);
    if (!stays) lastMouse = mouse;
    return true;
}

bool ZPullPointGraph::EndDrag() {
    int reported = std::exchange(unreported, -1);
    if (selection) {
        ZLockGuard guard(lock);
        if (reported < 0) reported = *selection;
        *selection = -1;
    }
    if (reported >= 0) Post(changeEvent, reported);

    const bool wasDragging = std::exchange(dragged, {}).part != Part::None;
    if (wasDragging) Invalidate();
    return wasDragging || reported >= 0;
}

bool ZPullPointGraph::OnRightClick(const ZGraphEditor& editor, Point mouse) {
    const Hit hit = HitTest(editor, mouse);
    if (hit.index < 0 || hit.index != rightPressed) return false;
    if (hit.part == Part::Centre)
        Post(rightClickEvent, hit.index);
    else
        ResetHandle(hit);
    return true;
}

void ZPullPointGraph::ResetHandle(Hit hit) {
    ChangePoint(hit.index, [&](PullPoint& point) {
        if (hit.part == Part::Width && point.width) point.width = defaultWidth;
        if (hit.part == Part::Vertical && point.vertical) point.vertical = 0;
    });
    Post(changeEvent, hit.index);
}

bool ZPullPointGraph::OnDoubleClick(const ZGraphEditor& editor, Point mouse) {
    const Hit hit = HitTest(editor, mouse);
    if (hit.part == Part::None) return BringBackNearest(GetTransform(editor).ToValue(mouse), mouse);
    if (hit.part == Part::Centre) {
        ChangePoint(hit.index, [](PullPoint& point) { point.enabled = !point.enabled; });
        Post(changeEvent, hit.index);
    } else {
        ResetHandle(hit);
    }
    return true;
}

bool ZPullPointGraph::BringBackNearest(PointF place, Point mouse) {
    const ZList<PullPoint> points = CopyPoints();
    const auto getDistance = [&](int i) { return std::hypot(points[i].x - place.x, points[i].y - place.y); };
    int nearest = -1;
    for (int i = 0; i < points.Count(); ++i)
        if (!points[i].enabled && (nearest < 0 || getDistance(i) < getDistance(nearest))) nearest = i;
    if (nearest < 0) return false;

    ChangePoint(nearest, [&](PullPoint& point) {
        ResetPoint(nearest);
        point = GetPoint(nearest);
        point.x = place.x;
        point.y = place.y;
        point.enabled = true;
    });
    dragged = {Part::Centre, nearest};
    lastMouse = mouse;
    Select(nearest);
    Post(changeEvent, nearest);
    return true;
}

bool ZPullPointGraph::OnWheel(const ZGraphEditor& editor, const ZSystemEvent& event) {
    const Hit hit = HitTest(editor, {event.x, event.y});
    if (hit.part != Part::Centre) return false;
    bool hasWidth = false;
    ChangePoint(hit.index, [&](PullPoint& point) {
        hasWidth = point.width.has_value();
        const double step = event.modifiers & ZModifier::Control ? FineStep : WheelStep;
        if (hasWidth) *point.width += step * event.GetWheelNotches();
    });
    if (hasWidth) ReportChange(hit.index);
    return hasWidth;
}

void ZPullPointGraph::Draw(ZGraphEditor& editor, ZDrawer& drawer) {
    const ZList<PullPoint> points = CopyPoints();
    const ZGraphTransform transform = GetTransform(editor);
    const ZDrawerClipGuard clip(drawer, editor.GetOverlayRect());
    for (int i = points.Count() - 1; i >= 0; --i)
        DrawPoint(drawer, i, points[i], transform.ToRounded({points[i].x, points[i].y}),
                  editor.GetGraphArea());

    if (dragged.index < 0 || dragged.index >= points.Count()) return;
    const PullPoint& point = points[dragged.index];
    if (dragged.part == Part::Centre) editor.SetHint(GetPointText(editor, point));
    if (dragged.part == Part::Width && point.width) editor.SetHint(GetWidthText(*point.width));
    if (dragged.part == Part::Vertical && point.vertical) editor.SetHint(GetVerticalText(*point.vertical));
}

void ZPullPointGraph::DrawPoint(ZDrawer& drawer, int index, const PullPoint& point, Point centre,
                                const ZRect& plot) const {
    const auto [x, y] = centre;
    const int radius = GetRadius(index);
    const int alpha = point.enabled ? drawer.GetOpacity() : drawer.GetOpacity() * 51 >> 8;
    const ZColor own = GetPointColor(index);
    const ZColor paint = ZFade(own.alpha ? own : ZComplement(GetColor(drawer)), alpha * 221 >> 8);

    if (point.enabled && point.width) {
        // A point may overlap the plot's edge. Its bar is clipped there, or it would cross out axis labels.
        const ZDrawerClipGuard clip(drawer, {plot.left, y - radius, plot.right, y + radius});
        const int reach = GetHandleLength(radius, *point.width);
        for (const ZRect& part :
             {ZRect{x - reach + 1, y - 1, x - radius, y + 1}, ZRect{x + radius, y - 1, x + reach - 1, y + 1},
              ZRect{x - reach - 1, y - 3, x - reach + 1, y + 3},
              ZRect{x + reach - 1, y - 3, x + reach + 1, y + 3}})
            drawer.FillRectangle(part, paint, ZColorOp::Alphablend);
    }
    if (point.enabled && point.vertical && verticalHandles)
        DrawVerticalHandles(drawer, *point.vertical, centre, radius, paint);

    if (const ZBitmap* image = FindImage(index))
        return drawer.DrawBitmapCentered(centre, *image, static_cast<uint8_t>(alpha), ZColorOp::Alphablend);
    using namespace ZTextLayoutBits;
    drawer.FillCircle(centre, radius, paint, ZColorOp::Alphablend);
    drawer.AlignedTextOut(*drawer.GetFont(static_cast<int>(ZStdFont::Small)),
                          {x - radius, y - radius, x + radius, y + radius}, ZString::FromInteger(index + 1),
                          Centre | VerticalCentre | SingleLine, ZColor(255, 255, 255, alpha),
                          ZColorOp::Alphablend);
}

void ZPullPointGraph::DrawVerticalHandles(ZDrawer& drawer, double vertical, Point centre, int radius,
                                          ZColor paint) const {
    double fraction = VerticalRange.Normalize(vertical);
    bool above = handleAbove, below = handleBelow;
    // With handles allowed on both sides, the sign decides on which side the handle is drawn.
    if (above && below) {
        const double offCentre = std::abs(fraction - 0.5) < 0.001 ? 0 : fraction - 0.5;
        above = offCentre >= 0;
        below = offCentre <= 0;
        fraction = 2 * std::abs(offCentre);
    }

    const auto [x, y] = centre;
    const int reach = GetHandleLength(radius, fraction);
    const auto fill = [&](const ZRect& part) { drawer.FillRectangle(part, paint, ZColorOp::Alphablend); };
    if (above) {
        fill({x - 1, y - reach + 1, x + 1, y - radius});
        fill({x - 3, y - reach - 1, x + 3, y - reach + 1});
    }
    if (below) {
        fill({x - 1, y + radius, x + 1, y + reach - 1});
        fill({x - 3, y + reach - 1, x + 3, y + reach + 1});
    }
}

ZString ZPullPointGraph::GetPointText(const ZGraphEditor& editor, const PullPoint& point) const {
    return editor.FormatPoint({point.x, point.y});
}

ZString ZPullPointGraph::GetWidthText(double width) const {
    return ZFormatPercents(width);
}

ZString ZPullPointGraph::GetVerticalText(double vertical) const {
    return ZFormat(ZTranslate("Dynamic gain\n{+0.2} dB"), vertical);
}

void ZPullPointGraph::DescribeUsage(ZXMLItem& usage) {
    ZAddUsageLines(
        usage,
        {"<control>Left mouse button</control> can be used to drag a <i>point</i> or <i>point width</i>. "
         "Hold <control>Ctrl</control> for more accuracy. Hold <control>Shift</control> to keep X "
         "coordinate and move just with Y. Press <control>Alt</control> while dragging to keep Y coordinate "
         "and move just with X.",
         "<control>Left mouse button double-click</control> enables or disables the point.",
         "<control>Mouse wheel</control> modifies a <i>point width</i>. Hold <control>Ctrl</control> for "
         "more accuracy."});
}
