#include "gui/graphs/envelopes/envelope_picture.h"

#include <cmath>

#include "gui/graphs/envelopes/envelope_graph.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"

namespace {

constexpr int ShortestSmoothingBar = 8;  // pixels to each side

bool IsNear(ZVector2DT<int> a, ZVector2DT<int> b, int distance) {
    return std::abs(a.x - b.x) <= distance && std::abs(a.y - b.y) <= distance;
}

ZColor Darken(ZColor color) {
    const int value = std::max({color.red, color.green, color.blue});
    return value >= 128 ? ZShade(color, 128) : ZColor(0, 0, 0, color.alpha);
}

}  // namespace

ZEnvelopePicture::ZEnvelopePicture(ZEnvelope copy, const ZGraphEditor& graphEditor)
    : envelope(std::move(copy)),
      transform(graphEditor.GetTransform(ZEnvelopeGraph::GetRangesOf(envelope))),
      editor(graphEditor),
      computer(envelope) {}

double ZEnvelopePicture::GetValue(double x) {
    computer.Rewind(x);
    return computer.GetValue(x);
}

std::optional<ZEnvelopePicture::Point> ZEnvelopePicture::GetHandlePixel(int segment) {
    const ZEnvelope::Point& start = envelope.points[segment];
    const ZEnvelope::Point& end = envelope.points[segment + 1];
    const ZSegmentTypeInfo& type = ZGetSegmentTypeInfo(start.Type);
    if (!type.usesC) return {};
    if (!type.handleOnCurve)
        return transform.ToTruncated(
            {std::lerp(start.x, end.x, (1 + start.cx) / 2), std::lerp(start.y, end.y, (1 + start.c) / 2)});
    if (end.x - start.x < 1e-5) return transform.ToTruncated({start.x, (start.y + end.y) / 2});
    const double middle = (start.x + end.x) / 2;
    return transform.ToTruncated({middle, GetValue(middle)});
}

int ZEnvelopePicture::HitTestPoint(Point mouse) const {
    for (int i = 0; i < envelope.points.Count(); ++i)
        if (IsNear(transform.ToTruncated({envelope.points[i].x, envelope.points[i].y}), mouse, 5)) return i;
    return -1;
}

int ZEnvelopePicture::HitTestHandle(Point mouse) {
    for (int i = 0; i + 1 < envelope.points.Count(); ++i)
        if (const std::optional<Point> handle = GetHandlePixel(i); handle && IsNear(*handle, mouse, 4))
            return i;
    return -1;
}

int ZEnvelopePicture::HitTestSmoothing(Point mouse) const {
    if (envelope.points.Count() < 2) return -1;
    for (int i = 0; i < envelope.points.Count(); ++i) {
        const Point centre = transform.ToTruncated({envelope.points[i].x, envelope.points[i].y});
        const ZEnvelope::Span ends = envelope.GetSmoothingEnds(i);
        const ZRect bar = {
            std::min(transform.x.ToTruncated(ends.left), centre.x - ShortestSmoothingBar), centre.y - 5,
            std::max(transform.x.ToTruncated(ends.right), centre.x + ShortestSmoothingBar), centre.y + 5};
        if (bar.Contains(mouse)) return i;
    }
    return -1;
}

int ZEnvelopePicture::HitTestSegment(Point mouse) {
    const double x = transform.x.ToValue(mouse.x);
    if (std::abs(transform.y.ToTruncated(GetValue(x)) - mouse.y) > 2) return -1;
    const int segment = envelope.FindSegment(x);
    return segment + 1 < envelope.points.Count() ? segment : -1;
}

void ZEnvelopePicture::DrawCurve(ZDrawer& drawer, ZColor color, std::optional<double> fillBase,
                                 bool exactEnds) {
    const ZRect& area = editor.GetGraphArea();
    ZList<float> values(area.Width());
    const double start = transform.x.ToValue(area.left);
    computer.Rewind(start);
    computer.Render(values.data(), start, transform.x.ToValue(area.left + 1) - start, values.Count());
    if (fillBase) FillArea(drawer, color, *fillBase, values);

    const ZDrawerClipGuard clip(drawer, editor.GetFrameRect());
    const auto getRow = [&](double y) { return ZGraphMapping::Limit(transform.y.ToPixel(y)); };
    const auto getRendered = [&](int column) {
        return PointF{1.0 * column, getRow(values[column - area.left])};
    };
    const auto lineTo = [&](PointF pixel) { drawer.LineToF(pixel, ZFade(color, 200), ZColorOp::Alphablend); };
    for (int i = 0; i + 1 < envelope.points.Count(); ++i) {
        const ZEnvelope::Point& from = envelope.points[i];
        const ZEnvelope::Point& to = envelope.points[i + 1];
        const int fromColumn = transform.x.ToRounded(from.x), toColumn = transform.x.ToRounded(to.x);
        if (toColumn < area.left || fromColumn > area.right) continue;

        // When a point is out of sight, the line starts or ends at the edge, at the rendered height.
        const int first = std::max(fromColumn, area.left), last = std::min(toColumn, area.right);
        drawer.MoveToF(exactEnds && first == fromColumn ? PointF{1.0 * first, getRow(from.y)}
                                                        : getRendered(first));
        for (int column = first + 1; column <= last; ++column) lineTo(getRendered(column));
        if (exactEnds && last == toColumn) lineTo({transform.x.ToPixel(to.x), getRow(to.y)});
    }
}

void ZEnvelopePicture::FillArea(ZDrawer& drawer, ZColor color, double base,
                                const ZList<float>& values) const {
    const ZRect& area = editor.GetGraphArea();
    const ZDrawerClipGuard clip(drawer, area);
    const ZColor light = ZFade(color, 100), dark = Darken(light);
    const ZGraphRange range = ZEnvelopeGraph::GetRangesOf(envelope).y;
    const int baseRow = transform.y.ToRounded(base);
    for (int column = area.left; column <= area.right; ++column) {
        const int row = transform.y.ToRounded(range.Clamp(values[column - area.left]));
        drawer.FillRectangleGradient({column, std::min(row, baseRow), column, std::max(row, baseRow)}, light,
                                     dark, ZControl::Vertical, ZColorOp::Alphablend);
    }
}

void ZEnvelopePicture::DrawPoints(ZDrawer& drawer, ZColor color,
                                  const std::optional<ZGraphRanges>& highlighted) const {
    constexpr ZColor selectedColor(0, 255, 0), lockedColor(255, 0, 0);
    const ZColor plainColor = ZFade(color, 200);
    const ZDrawerClipGuard clip(drawer, editor.GetOverlayRect());
    for (int i = 0; i < envelope.points.Count(); ++i) {
        const ZEnvelope::Point& point = envelope.points[i];
        const auto [x, y] = transform.ToRounded({point.x, point.y});
        if (envelope.points.Count() >= 2) {
            const ZEnvelope::Span ends = envelope.GetSmoothingEnds(i);
            const int left = std::min(transform.x.ToRounded(ends.left), x - ShortestSmoothingBar);
            const int right = std::max(transform.x.ToRounded(ends.right), x + ShortestSmoothingBar);
            for (const ZRect& part :
                 {ZRect{left, y - 1, right, y + 1}, ZRect{left - 1, y - 5, left + 1, y + 5},
                  ZRect{right - 1, y - 5, right + 1, y + 5}})
                drawer.FillRectangle(part, plainColor, ZColorOp::Alphablend);
        }
        const bool selected = point.Has(ZEnvelope::Point::Selected) ||
                              (highlighted && highlighted->Contains({point.x, point.y}));
        const ZColor unselected = point.Has(ZEnvelope::Point::Locked) ? lockedColor : plainColor;
        drawer.FillCircle({x, y}, 2, selected ? selectedColor : unselected, ZColorOp::Alphablend);
    }
}

void ZEnvelopePicture::DrawHandles(ZDrawer& drawer, ZColor color) {
    const ZColor ring = ZFade(color, 200);
    const ZDrawerClipGuard clip(drawer, editor.GetFrameRect());
    for (int i = 0; i + 1 < envelope.points.Count(); ++i) {
        const std::optional<Point> handle = GetHandlePixel(i);
        if (!handle) continue;
        drawer.FillCircle(*handle, 3, ZInvertBrightness(ring), ZColorOp::Alphablend);
        drawer.Circle(*handle, 3, ring, ZColorOp::Alphablend);
    }
}

void ZDrawEnvelopeCurve(const ZEnvelope& envelope, ZDrawer& drawer, ZColor color, ZColorOp op) {
    const int columns = drawer.GetWidth() - 2, rows = drawer.GetHeight() - 2;
    if (columns < 1 || rows < 1) return;
    const ZGraphRanges ranges = ZEnvelopeGraph::GetRangesOf(envelope);
    ZList<float> values(columns);
    ZEnvelopeComputer(envelope).Render(values.data(), envelope.xmin, ranges.x.Width() / columns, columns);

    const ZGraphMapping mapping{ranges.y, rows, -rows};
    drawer.MoveToF({1, mapping.ToPixel(values[0])});
    for (int i = 0; i < columns; ++i) drawer.LineToF({i + 1.0, mapping.ToPixel(values[i])}, color, op);
}
