#include "gui/graphs/envelopes/envelope_edits.h"

#include <cmath>

#include "gui/graphs/envelopes/envelope_graph.h"

namespace {

using Flag = ZEnvelope::Point::Flag;

constexpr double FineStep = 0.0001;      // fraction of the range per pixel
constexpr double CurvatureStep = 0.005;  // per pixel
constexpr int PenReach = 3;              // pixels ahead

double SnapX(const ZEnvelope& envelope, const ZGraphEditor& editor, double x) {
    const ZGraphRange range = ZEnvelopeGraph::GetRangesOf(envelope).x;
    return envelope.SnapToGridX ? range.At(editor.SnapToGridX(range.Normalize(x))) : x;
}

double SnapY(const ZEnvelope& envelope, const ZGraphEditor& editor, double y) {
    const ZGraphRange range = ZEnvelopeGraph::GetRangesOf(envelope).y;
    return envelope.SnapToGridY ? range.At(editor.SnapToGridY(range.Normalize(y))) : y;
}

// The position of a value between two ends, from 0 to 1; empty when the ends coincide.
std::optional<double> GetFraction(double value, double from, double to) {
    if (std::abs(to - from) < 1e-50) return {};
    return std::clamp((value - from) / (to - from), 0.0, 1.0);
}

struct Columns {
    bool Contains(int column) const { return first <= column && column <= last; }
    int first;
    int last;
};

// The columns passed since the last event, and some ahead of the pointer. Those behind are edited already.
Columns GetSweptColumns(const ZEnvelopePointer& pointer, int restingReach) {
    const int x = pointer.pixel.x, lastX = x - pointer.moved.x;
    if (lastX < x) return {lastX + 1, x + PenReach};
    if (lastX > x) return {x - PenReach, lastX - 1};
    return {x - restingReach, x + PenReach};
}

// Removes the point behind the pen if the line without it deviates by less than half a pixel.
void ThinBehind(ZEnvelope& envelope, int pen, const ZEnvelopePointer& pointer) {
    const int back = pointer.moved.x > 0 ? -1 : 1;
    const int middle = pen + back, far = pen + 2 * back;
    if (pointer.moved.x == 0 || far < 0 || far >= envelope.points.Count()) return;
    if (!ZIsFreePoint(envelope.points[middle])) return;

    const ZGraphTransform& transform = pointer.transform;
    const ZEnvelope::Point& start = envelope.points[far];
    const ZEnvelope::Point& between = envelope.points[middle];
    const auto way =
        GetFraction(transform.x.ToPixel(between.x), transform.x.ToPixel(start.x), pointer.pixel.x);
    if (!way) return;
    const double onLine = std::lerp(transform.y.ToPixel(start.y), pointer.pixel.y, *way);
    if (std::abs(transform.y.ToPixel(between.y) - onLine) < 0.5) envelope.points.RemoveAt(middle);
}

}  // namespace

ZEnvelopePointer::ZEnvelopePointer(const ZEnvelope& envelope, const ZGraphEditor& editor, Point mouse,
                                   Point lastMouse)
    : transform(editor.GetTransform(ZEnvelopeGraph::GetRangesOf(envelope))),
      pixel(mouse),
      moved{mouse.x - lastMouse.x, lastMouse.y - mouse.y},
      exact(transform.ToValue(mouse)),
      snapped{SnapX(envelope, editor, exact.x), SnapY(envelope, editor, exact.y)},
      fine{moved.x * FineStep * (envelope.xmax - envelope.xmin),
           moved.y * FineStep * (envelope.ymax - envelope.ymin)} {}

bool ZIsFreePoint(const ZEnvelope::Point& point) {
    return !point.Has(Flag::FixedX | Flag::FixedY | Flag::Locked);
}

int ZInsertEnvelopePoint(ZEnvelope& envelope, ZVector2DT<double> place) {
    ZList<ZEnvelope::Point>& points = envelope.points;
    const int index = std::min(envelope.FindSegment(place.x) + 1, points.Count());
    ZEnvelope::Point point{.x = place.x, .y = place.y};
    if (!points.IsEmpty()) {
        const ZEnvelope::Point& model = points[std::max(index - 1, 0)];
        point.Type = model.Type;
        point.SmoothingType = model.SmoothingType;
        point.flags = model.flags & (Flag::LockSides | Flag::Proportional);
    }
    return envelope.Validate(points.InsertAt(index, point));
}

int ZMoveEnvelopePoint(ZEnvelope& envelope, int index, ZVector2DT<double> target, bool withSelection) {
    const ZGraphRanges ranges = ZEnvelopeGraph::GetRangesOf(envelope);
    const ZEnvelope::Point held = envelope.points[index];
    // A single point stays between its neighbours and does not push them along.
    ZGraphRange room = ranges.x;
    if (!withSelection && index > 0) room.minimum = envelope.points[index - 1].x;
    if (!withSelection && index + 1 < envelope.points.Count()) room.maximum = envelope.points[index + 1].x;
    const double right = held.Has(Flag::FixedX) ? 0 : room.Clamp(target.x) - held.x;
    const double up = held.Has(Flag::FixedY) ? 0 : ranges.y.Clamp(target.y) - held.y;
    for (int i = 0; i < envelope.points.Count(); ++i) {
        ZEnvelope::Point& point = envelope.points[i];
        if (i != index && !(withSelection && point.Has(Flag::Selected))) continue;
        if (!point.Has(Flag::FixedX | Flag::Locked)) point.x += right;
        if (!point.Has(Flag::FixedY | Flag::Locked)) point.y += up;
    }
    return envelope.Validate(index);
}

void ZMoveEnvelopeSegment(ZEnvelope& envelope, int segment, double rise) {
    for (const int end : {segment, segment + 1})
        if (!envelope.points[end].Has(Flag::FixedY | Flag::Locked)) envelope.points[end].y += rise;
    envelope.Validate();
}

void ZDragEnvelopeCurvature(ZEnvelope& envelope, int segment, const ZEnvelopePointer& pointer) {
    ZEnvelope::Point& start = envelope.points[segment];
    const ZEnvelope::Point& end = envelope.points[segment + 1];
    const ZSegmentTypeInfo& type = ZGetSegmentTypeInfo(start.Type);
    if (type.handleOnCurve) {
        const int towardsStart = end.y > start.y ? -pointer.moved.y : pointer.moved.y;
        start.c = std::clamp(start.c + towardsStart * CurvatureStep, -1.0, 1.0);
        return;
    }
    if (const auto way = GetFraction(pointer.exact.x, start.x, end.x); way && type.usesCx)
        start.cx = 2 * *way - 1;
    if (const auto way = GetFraction(pointer.exact.y, start.y, end.y)) start.c = 2 * *way - 1;
}

void ZDragEnvelopeSmoothing(ZEnvelope& envelope, int index, bool leftSide, double x) {
    ZEnvelope::Point& point = envelope.points[index];
    const ZEnvelope::Span range = envelope.GetSmoothingRange(index);
    const std::optional<double> way = GetFraction(x, point.x, leftSide ? range.left : range.right);
    if (!way) return;
    if (leftSide || point.Has(Flag::LockSides)) point.SmoothX1 = *way;
    if (!leftSide || point.Has(Flag::LockSides)) point.SmoothX2 = *way;
}

void ZAddEnvelopeSmoothing(ZEnvelope& envelope, int index, double amount) {
    const bool withSelection = envelope.points[index].Has(Flag::Selected);
    for (int i = 0; i < envelope.points.Count(); ++i) {
        ZEnvelope::Point& point = envelope.points[i];
        if (i != index && !(withSelection && point.Has(Flag::Selected))) continue;
        point.SmoothX1 = std::clamp(point.SmoothX1 + amount, 0.0, 1.0);
        point.SmoothX2 =
            point.Has(Flag::LockSides) ? point.SmoothX1 : std::clamp(point.SmoothX2 + amount, 0.0, 1.0);
    }
}

void ZDrawOnEnvelope(ZEnvelope& envelope, const ZGraphEditor& editor, const ZEnvelopePointer& pointer,
                     int maximumPointCount) {
    const ZGraphMapping& mapping = pointer.transform.x;
    const auto place = [&](int column, int margin) {
        if (envelope.SnapToGridX)
            column = mapping.ToTruncated(SnapX(envelope, editor, mapping.ToValue(column))) + margin;
        return std::clamp(column, mapping.ToRounded(envelope.xmin), mapping.ToRounded(envelope.xmax));
    };
    const Columns reached = GetSweptColumns(pointer, PenReach);
    const Columns swept = {place(reached.first, -1), place(reached.last, 1)};

    // Points that are not removed here are moved to the pen's height; without any, a new one is inserted.
    const auto isSwept = [&](const ZEnvelope::Point& point) {
        return swept.Contains(mapping.ToRounded(point.x));
    };
    if (!envelope.SnapToGridX)
        std::erase_if(envelope.points,
                      [&](const ZEnvelope::Point& point) { return isSwept(point) && ZIsFreePoint(point); });
    const bool found = std::ranges::any_of(envelope.points, isSwept);
    for (ZEnvelope::Point& point : envelope.points)
        if (isSwept(point) && !point.Has(Flag::FixedY)) point.y = pointer.snapped.y;
    envelope.Validate();
    envelope.RemoveDuplicates();

    if (found || envelope.points.Count() >= maximumPointCount) return;
    const int pen = ZInsertEnvelopePoint(envelope, pointer.snapped);
    if (pen >= 0) ThinBehind(envelope, pen, pointer);
}

void ZEraseOnEnvelope(ZEnvelope& envelope, const ZEnvelopePointer& pointer) {
    const Columns swept = GetSweptColumns(pointer, 0);
    std::erase_if(envelope.points, [&](const ZEnvelope::Point& point) {
        return ZIsFreePoint(point) && swept.Contains(pointer.transform.x.ToRounded(point.x));
    });
    envelope.Validate();
}
