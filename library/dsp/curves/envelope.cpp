#include "dsp/curves/envelope.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "dsp/curves/envelope_computer.h"
#include "values/rounding.h"

namespace {

// Stored and dragged positions that are this close are the same one.
constexpr double SamePosition = 1e-50;
// Points that meet or cross are moved this far apart.
constexpr double MinimumDistance = 1e-10;

constexpr const char* SmoothHelp =
    "Fast, no curvature, provides smooth connection between neighboring segments.";

constexpr std::array<ZSegmentTypeInfo, ZEnum<ZControlPointType>::Count> SegmentTypes = {{
    {false, true, true, "Fastest, minimal curvature freedom."},
    {false, true, true, "Fast, average curvature freedom."},
    {false, true, true, "Very slow, very high curvature freedom."},
    {true, true, false, "Normal speed, curvature adjustable in both axes."},
    {false, false, true, SmoothHelp},
    {false, false, true, SmoothHelp},
    {false, true, false, "Stairs-like image, curvature controls number of stairs."},
    {false, true, false, "Pulses, curvature controls number of pulses."},
}};

// Points are sorted by x; of those at the same x, the fixed ones come last.
bool ComesBefore(const ZEnvelope::Point& a, const ZEnvelope::Point& b) {
    if (std::abs(a.x - b.x) > SamePosition) return a.x < b.x;
    const auto isFixed = [](const ZEnvelope::Point& point) {
        return point.Has(ZEnvelope::Point::FixedX) && point.Has(ZEnvelope::Point::FixedY);
    };
    return !isFixed(a) && isFixed(b);
}

// Moves points that meet or cross apart, or removes them if there is no room. Answers as Validate does.
int SeparatePoints(ZEnvelope& envelope, int followed) {
    ZList<ZEnvelope::Point>& points = envelope.points;
    for (int i = 0; i < points.Count();) {
        ZEnvelope::Point& point = points[i];
        if (!point.Has(ZEnvelope::Point::FixedX | ZEnvelope::Point::Locked)) {
            if (i > 0 && points[i - 1].x >= point.x) point.x = points[i - 1].x + MinimumDistance;
            if (point.x <= envelope.xmax && i + 1 < points.Count() && point.x >= points[i + 1].x)
                point.x = points[i + 1].x - MinimumDistance;
            if (point.x < envelope.xmin || point.x > envelope.xmax) {
                points.RemoveAt(i);
                if (i == followed)
                    followed = -1;
                else if (i < followed)
                    --followed;
                continue;
            }
        }
        ++i;
    }
    return followed;
}

// Where sorting will put a point.
int FindSortedIndex(const ZList<ZEnvelope::Point>& points, int index) {
    const ZEnvelope::Point& point = points[index];
    int before = 0;
    for (int i = 0; i < points.Count(); ++i)
        before += i < index ? !ComesBefore(point, points[i]) : ComesBefore(points[i], point);
    return before;
}

ZString FormatSteps(double c, const char* one, const char* many) {
    const int count = ZEnvelopeComputer::CountSteps(c);
    return count < 2 ? ZString(one) : ZString::FromInteger(count) + many;
}

ZString FormatCurvature(double c) {
    return ZString::FromInteger(static_cast<int64_t>(ZRoundHalfUp(c * 100))) + "%";
}

}  // namespace

const ZSegmentTypeInfo& ZGetSegmentTypeInfo(ZControlPointType type) {
    const auto index = static_cast<size_t>(type);
    if (index >= SegmentTypes.size()) throw ZException("Invalid control point type.");
    return SegmentTypes[index];
}

ZString ZEnvelope::Point::GetCurvatureText() const {
    switch (Type) {
        case ZControlPointType::Mode1:
        case ZControlPointType::Mode2:
        case ZControlPointType::Mode3:
            return FormatCurvature(c);
        case ZControlPointType::Free1:
            return FormatCurvature(cx) + " x " + FormatCurvature(c);
        case ZControlPointType::Stairs:
            return FormatSteps(c, "1 stair", " stairs");
        case ZControlPointType::Pulses:
            return FormatSteps(c, "1 pulse", " pulses");
        default:
            return {};
    }
}

void ZEnvelope::Point::Store(const ZStoreContext& context) {
    context.Value("x", x, 0);
    context.Value("y", y, 0);
    context.Within(-1, 1).Value("c", c, 0);
    context.Within(-1, 1).Value("cx", cx, 0);

    const bool hasType = context.Value("Type", Type);
    if (!hasType) Type = std::abs(c) < 1e-50 ? ZControlPointType::Mode2 : ZControlPointType::Mode3;
    if (!context.Value("Flags", flags)) {
        flags = 0;
        context.LoadValue("fixed", flags);
        flags |= LockSides | Proportional;
    }
    context.AlwaysValue("SmoothingType", SmoothingType, ZControlPointSmoothingType::Mode1);

    context.Within(0, 1).Value("SmoothX1", SmoothX1, 0);
    if (!Has(LockSides))
        context.Within(0, 1).Value("SmoothX2", SmoothX2, 0);
    else if (!context.IsSaving())
        SmoothX2 = SmoothX1;
}

void ZEnvelope::AddEndPoints(double left, double right) {
    constexpr uint8_t flags = Point::FixedX | Point::LockSides | Point::Proportional;
    points.Add({.x = xmin, .y = left, .flags = flags});
    points.Add({.x = xmax, .y = right, .flags = flags});
}

void ZEnvelope::AppendCopies(const ZEnvelope& other) {
    points.insert(points.end(), other.points.begin(), other.points.end());
}

int ZEnvelope::Validate(int followed) {
    bool sorted = true;
    for (int i = 0; i < points.Count(); ++i) {
        points[i].x = std::clamp(points[i].x, xmin, xmax);
        points[i].y = std::clamp(points[i].y, ymin, ymax);
        if (i > 0 && points[i].x < points[i - 1].x) sorted = false;
    }

    followed = SeparatePoints(*this, followed);
    if (sorted) return followed;
    if (followed >= 0 && followed < points.Count()) followed = FindSortedIndex(points, followed);
    SortPoints();
    return followed;
}

void ZEnvelope::SortPoints() {
    std::stable_sort(points.begin(), points.end(), ComesBefore);
}

void ZEnvelope::RemoveDuplicates() {
    const auto isSame = [](const Point& a, const Point& b) {
        return std::abs(a.x - b.x) < SamePosition && std::abs(a.y - b.y) < SamePosition;
    };
    points.erase(std::unique(points.begin(), points.end(), isSame), points.end());
}

void ZEnvelope::RescaleY() {
    if (points.Count() < 2) return;
    const auto [lowest, highest] = std::minmax_element(
        points.begin(), points.end(), [](const Point& a, const Point& b) { return a.y < b.y; });
    const double minimum = lowest->y;
    const double span = highest->y - minimum;
    if (span <= 1e-20) return;
    for (int i = 1; i < points.Count(); ++i)
        points[i].y = (points[i].y - minimum + ymin) * (ymax - ymin) / span;
}

double ZEnvelope::GetValue(double x) const {
    return ZEnvelopeComputer(*this).GetValue(x);
}

int ZEnvelope::FindSegment(double x) const {
    for (int i = 0; i < points.Count(); ++i) {
        if (x < points[i].x) return i - 1;
    }
    return points.Count();
}

bool ZEnvelope::IsLinearSegment(const Point& point) {
    const ZSegmentTypeInfo& type = ZGetSegmentTypeInfo(point.Type);
    return !(type.usesCx && std::abs(point.cx) >= 1e-20) && !(type.usesC && std::abs(point.c) >= 1e-20);
}

ZEnvelope::Span ZEnvelope::GetSmoothingRange(int index) const {
    const double x = points[index].x;
    const bool hasLeft = index > 0;
    const bool hasRight = index + 1 < points.Count();
    double toLeft = hasLeft ? (x - points[index - 1].x) / 2 : 0;
    double toRight = hasRight ? (points[index + 1].x - x) / 2 : 0;
    if (!hasLeft) toLeft = toRight;
    if (!hasRight) toRight = toLeft;
    if (points[index].Has(Point::Proportional)) toLeft = toRight = std::min(toLeft, toRight);
    return {x - toLeft, x + toRight};
}

ZEnvelope::Span ZEnvelope::GetSmoothingEnds(int index) const {
    const Point& point = points[index];
    const Span range = GetSmoothingRange(index);
    const double left = std::clamp(point.SmoothX1, 0.0, 1.0);
    const double right = point.Has(Point::LockSides) ? left : std::clamp(point.SmoothX2, 0.0, 1.0);
    return {point.x + left * (range.left - point.x), point.x + right * (range.right - point.x)};
}

int ZEnvelope::CountSelected() const {
    return static_cast<int>(std::count_if(points.begin(), points.end(),
                                          [](const Point& point) { return point.Has(Point::Selected); }));
}

void ZEnvelope::SelectAll() {
    for (Point& point : points) point.flags |= Point::Selected;
}

void ZEnvelope::DeselectAll() {
    for (Point& point : points) point.flags &= ~Point::Selected;
}

void ZEnvelope::DeleteSelected() {
    std::erase_if(points, [](const Point& point) {
        return point.Has(Point::Selected) && !point.Has(Point::FixedX | Point::FixedY);
    });
}

void ZEnvelope::Store(const ZStoreContext& context) {
    context.Value("DrawingMode", DrawingMode, false);
    context.Value("SnapToGridX", SnapToGridX, false);
    context.Value("SnapToGridY", SnapToGridY, false);
    context.Children("Point", points,
                     [](const ZStoreContext& element, Point& point) { point.Store(element); });
    if (context.IsSaving()) return;
    ++loadCount;
    // Validate separates neighbours, so it would remove points of an unsorted list.
    SortPoints();
    Validate();
}
