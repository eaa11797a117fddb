#include "dsp/curves/envelope_computer.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <numbers>
#include <variant>

#include "dsp/vector.h"
#include "values/rounding.h"

namespace {

constexpr double OpenEnd = 1.7e308;
// Points that are this close make a vertical step.
constexpr double ShortestSegment = 1e-8;

// Raises numbers from 0 to 1 to a fixed power, exact to 9 digits. Without the branches of std::pow several
// of them can be computed at once.
class FastPower {
public:
    explicit FastPower(double fixedPower)
        : power(fixedPower), smallest(std::exp2(-1000 / std::max(power, 1.0))) {}

    double operator()(double x) const {
        constexpr uint64_t one = 0x3FF0000000000000;
        constexpr uint64_t rootOfHalf = 0x3FE6A09E667F3BCD;
        constexpr uint64_t mantissa = 0x000FFFFFFFFFFFFF;
        // Adding this number rounds to an integer, which the lowest bits then hold.
        constexpr double shifter = 0x1.8p52;

        // x = 2^exponent · m with m near 1
        const uint64_t bits = std::bit_cast<uint64_t>(x > smallest ? x : smallest) + (one - rootOfHalf);
        const double m = std::bit_cast<double>((bits & mantissa) + rootOfHalf);
        const double exponent =
            std::bit_cast<double>((bits >> 52) | std::bit_cast<uint64_t>(0x1p52)) - (0x1p52 + 1023);
        const double s = (m - 1) / (m + 1);
        const double s2 = s * s, s4 = s2 * s2;
        const double series =
            (1 + s2 * (1.0 / 3)) + s4 * ((1.0 / 5 + s2 * (1.0 / 7)) + s4 * (1.0 / 9 + s2 * (1.0 / 11)));
        const double logarithm = power * (exponent + 2 * std::numbers::log2e * s * series);

        // 2^logarithm
        const double shifted = logarithm + shifter;
        const double t = (logarithm - (shifted - shifter)) * std::numbers::ln2;
        const double t2 = t * t, t4 = t2 * t2;
        const double result =
            (1 + t) + t2 * (1.0 / 2 + t * (1.0 / 6)) +
            t4 * ((1.0 / 24 + t * (1.0 / 120)) + t2 * (1.0 / 720 + t * (1.0 / 5040)) + t4 * (1.0 / 40320));
        return std::bit_cast<double>(std::bit_cast<uint64_t>(result) +
                                     (std::bit_cast<uint64_t>(shifted) << 52));
    }

private:
    double power;
    double smallest;  // smaller numbers count as this one, whose power is practically 0
};

template <typename T, typename Curve>
inline void RenderEach(T* out, double u, double step, int count, Curve curve) {
    for (int i = 0; i < count; ++i) out[i] = static_cast<T>(curve.Value(u + i * step));
}

// The curves of a segment run over u, from 0 at its start to 1 at its end: a short segment far from 0 is then
// as exact as any other.

struct Polynomial {
    double Value(double u) const {
        double value = coefficients[4 - degree];
        for (int i = 5 - degree; i < 5; ++i) value = value * u + coefficients[i];
        return value;
    }
    double Slope(double u) const {
        double slope = 0;
        for (int power = degree; power > 0; --power) slope = slope * u + power * coefficients[4 - power];
        return slope;
    }
    template <typename T>
    void Render(T* out, double u, double step, int count) const {
        if (degree == 0)
            std::fill_n(out, count, static_cast<T>(coefficients[4]));
        else if (degree <= 2)
            ZPolyQuadratic(coefficients + 2, out, u, step, count);
        else if (degree == 3)
            ZPolyCubic(coefficients + 1, out, u, step, count);
        else
            ZPolyFourthOrder(coefficients, out, u, step, count);
    }
    void Map(float* values, int count, double start, double scale) const {
        const auto [c4, c3, c2, c1, c0] = coefficients;
        for (int i = 0; i < count; ++i) {
            const double u = (values[i] - start) * scale;
            values[i] = static_cast<float>((((c4 * u + c3) * u + c2) * u + c1) * u + c0);
        }
    }

    int degree;
    double coefficients[5];  // for u⁴, u³, u², u and 1
};

struct Exponential {
    double Value(double u) const {
        const double bent = std::pow(std::clamp(u, 0.0, 1.0), power);
        return start + rise * (1 - std::pow(1 - bent, 1 / power));
    }
    template <typename T>
    void Render(T* out, double u, double step, int count) const {
        const FastPower bend(power), back(1 / power);
        const double end = start + rise, height = rise;
        std::array<double, 64> rest;
        for (int done = 0; done < count; done += rest.size()) {
            const int length = std::min<int>(count - done, rest.size());
            for (int i = 0; i < length; ++i) rest[i] = 1 - bend(u + (done + i) * step);
            for (int i = 0; i < length; ++i) out[done + i] = static_cast<T>(end - height * back(rest[i]));
        }
    }

    double start, rise, power;
};

struct Bezier {
    double Value(double u) const {
        double value;
        Render(&value, u, 0, 1);
        return value;
    }
    template <typename T>
    void Render(T* out, double u, double step, int count) const {
        ZPolyBezier(coefficients, controlU, out, u, step, count);
    }

    double controlU;
    double coefficients[3];
};

struct Stairs {
    double Value(double u) const { return start + rise * static_cast<int>(u * count); }
    template <typename T>
    void Render(T* out, double u, double step, int count) const {
        RenderEach(out, u, step, count, *this);
    }

    double start, rise, count;
};

struct Pulses {
    double Value(double u) const {
        // The level is selected, not computed: rounding could make it differ from that of the point.
        return static_cast<int>(u * count) & 1 ? odd : even;
    }
    template <typename T>
    void Render(T* out, double u, double step, int count) const {
        RenderEach(out, u, step, count, *this);
    }

    double even, odd, count;
};

// The slope at a point: the mean of both sides, but 0 in valleys, at vertical steps, and at the first and the
// last point.
double AverageSlope(const ZEnvelope::Point& left, const ZEnvelope::Point& middle,
                    const ZEnvelope::Point& right) {
    const double toLeft = middle.x - left.x;
    const double toRight = right.x - middle.x;
    if (toLeft <= ShortestSegment || toRight <= ShortestSegment) return 0;
    if (middle.y - 1e-20 <= std::min(left.y, right.y)) return 0;
    return ((middle.y - left.y) / toLeft + (right.y - middle.y) / toRight) / 2;
}

struct Position {
    double x, y;
};

bool IsSmooth(ZControlPointType type) {
    return type == ZControlPointType::Smooth1 || type == ZControlPointType::Smooth2;
}

}  // namespace

struct ZEnvelopeComputer::Segment {
    static Segment Constant(double end, double value);
    static Segment Cubic(Position start, double startSlope, Position end, double endSlope);
    static Segment BezierThrough(Position start, Position control, Position end);
    static Segment Between(const ZEnvelope::Point& start, const ZEnvelope::Point& end);

    double GetValue(double x) const {
        return std::visit([u = (x - start) * scale](const auto& shape) { return shape.Value(u); }, curve);
    }
    // Direction −1 looks to the left of x, 1 to the right.
    double GetSlope(double x, int direction) const;

    double end;  // where the next segment takes over
    double start;
    double scale;  // 1 / length
    std::variant<Polynomial, Exponential, Bezier, Stairs, Pulses> curve;
};

double ZEnvelopeComputer::Segment::GetSlope(double x, int direction) const {
    const double u = (x - start) * scale;
    if (const auto* polynomial = std::get_if<Polynomial>(&curve)) return polynomial->Slope(u) * scale;
    if (std::holds_alternative<Stairs>(curve) || std::holds_alternative<Pulses>(curve)) return 0;
    // Exponential and Bézier curves may be vertical at their ends. The slope is clamped, because a curve
    // that continued it would overshoot any range.
    const auto slopeOf = [=](const auto& shape) {
        const double distance = direction * 1e-10;
        const double slope = (shape.Value(u + distance) - shape.Value(u)) / distance;
        const double steepest = 10 * std::abs(shape.Value(1) - shape.Value(0));
        return std::clamp(slope, -steepest, steepest);
    };
    return std::visit(slopeOf, curve) * scale;
}

ZEnvelopeComputer::Segment ZEnvelopeComputer::Segment::Constant(double end, double value) {
    return {end, 0, 0, Polynomial{0, {0, 0, 0, 0, value}}};
}

ZEnvelopeComputer::Segment ZEnvelopeComputer::Segment::Cubic(Position start, double startSlope, Position end,
                                                             double endSlope) {
    const double length = end.x - start.x;
    const double rise = end.y - start.y;
    startSlope *= length;
    endSlope *= length;
    const double quadratic = 3 * rise - 2 * startSlope - endSlope;
    const double cubic = rise - quadratic - startSlope;
    return {end.x, start.x, 1 / length, Polynomial{3, {0, cubic, quadratic, startSlope, start.y}}};
}

ZEnvelopeComputer::Segment ZEnvelopeComputer::Segment::BezierThrough(Position start, Position control,
                                                                     Position end) {
    const double length = end.x - start.x;
    return {end.x, start.x, 1 / length,
            Bezier{(control.x - start.x) / length,
                   {start.y - 2 * control.y + end.y, 2 * (control.y - start.y), start.y}}};
}

ZEnvelopeComputer::Segment ZEnvelopeComputer::Segment::Between(const ZEnvelope::Point& start,
                                                               const ZEnvelope::Point& end) {
    const double length = end.x - start.x;
    const double rise = end.y - start.y;
    const double c = std::clamp(start.c, -1.0, 1.0);
    const Segment constant = Constant(end.x, start.y);
    const auto segment = [&](const auto& curve) { return Segment{end.x, start.x, 1 / length, curve}; };

    // Called first, since it throws for unknown types.
    const bool isLinear = ZEnvelope::IsLinearSegment(start);
    if (length <= ShortestSegment || IsSmooth(start.Type)) return constant;
    if (start.Type == ZControlPointType::Stairs) {
        const int count = CountSteps(c);
        return count > 1 ? segment(Stairs{start.y, rise / count, static_cast<double>(count)}) : constant;
    }
    if (start.Type == ZControlPointType::Pulses) {
        const bool startsHigh = c > 1e-20;
        return segment(
            Pulses{startsHigh ? end.y : start.y, startsHigh ? start.y : end.y, 2.0 * CountSteps(c)});
    }
    if (std::abs(rise) < 1e-20) return constant;
    if (isLinear) return segment(Polynomial{1, {0, 0, 0, rise, start.y}});

    switch (start.Type) {
        case ZControlPointType::Mode1:
            return segment(Polynomial{2, {0, 0, rise * c, rise * (1 - c), start.y}});
        case ZControlPointType::Mode2:
            if (c > 0) return segment(Polynomial{4, {rise * c, 0, 0, rise * (1 - c), start.y}});
            return segment(
                Polynomial{4, {rise * c, -4 * rise * c, 6 * rise * c, rise * (1 - 3 * c), start.y}});
        case ZControlPointType::Mode3:
            return segment(Exponential{start.y, rise, std::exp(3 * c)});
        default:
            const double cx = std::clamp(start.cx, -1.0, 1.0);
            return BezierThrough({start.x, start.y},
                                 {start.x + length * (cx + 1) / 2, start.y + rise * (c + 1) / 2},
                                 {end.x, end.y});
    }
}

ZEnvelopeComputer::ZEnvelopeComputer() {
    // Automation rebuilds the stages of a ZADSR on the audio thread: these have up to 7 points.
    Reserve(7);
    segments.Add(Segment::Constant(OpenEnd, 0));
}

ZEnvelopeComputer::ZEnvelopeComputer(const ZEnvelope& envelope) {
    Build(envelope);
}

ZEnvelopeComputer::ZEnvelopeComputer(const ZEnvelopeComputer& other) = default;
ZEnvelopeComputer& ZEnvelopeComputer::operator=(const ZEnvelopeComputer& other) = default;
ZEnvelopeComputer::~ZEnvelopeComputer() = default;

void ZEnvelopeComputer::Reserve(int pointCount) {
    // One segment before each point, one for its rounded corner, and one after the last point.
    segments.reserve(2 * pointCount + 1);
}

void ZEnvelopeComputer::MakeRoomFor(const ZEnvelope& envelope) {
    Reserve(envelope.points.Count());
}

void ZEnvelopeComputer::Build(const ZEnvelope& envelope) {
    const ZList<ZEnvelope::Point>& points = envelope.points;
    cursor = 0;
    minimum = envelope.ymin;
    maximum = envelope.ymax;
    segments.clear();
    if (points.IsEmpty()) {
        segments.Add(Segment::Constant(OpenEnd, (envelope.ymin + envelope.ymax) / 2));
        return;
    }
    // Segment i ends at point i.
    segments.Add(Segment::Constant(points[0].x, points[0].y));
    for (int i = 1; i < points.Count(); ++i) segments.Add(Segment::Between(points[i - 1], points[i]));
    segments.Add(Segment::Constant(OpenEnd, points.back().y));
    ConnectSmoothly(envelope);
    RoundCorners(envelope);
}

// Smooth segments depend on the slopes of their neighbours, so the other types are built first. A smooth
// neighbour that is not yet built counts as horizontal.
void ZEnvelopeComputer::ConnectSmoothly(const ZEnvelope& envelope) {
    const ZList<ZEnvelope::Point>& points = envelope.points;
    for (int i = 1; i < points.Count(); ++i) {
        const ZEnvelope::Point& start = points[i - 1];
        const ZEnvelope::Point& end = points[i];
        if (!IsSmooth(start.Type) || end.x - start.x <= ShortestSegment) continue;
        double startSlope, endSlope;
        if (start.Type == ZControlPointType::Smooth1) {
            startSlope = segments[i - 1].GetSlope(start.x, -1);
            endSlope = segments[i + 1].GetSlope(end.x, 1);
        } else {
            startSlope = AverageSlope(points[std::max(i - 2, 0)], start, end);
            endSlope = AverageSlope(start, end, points[std::min(i + 1, points.Count() - 1)]);
        }
        segments[i] = Segment::Cubic({start.x, start.y}, startSlope, {end.x, end.y}, endSlope);
    }
}

// Goes from the last point to the first, so that the segments before an inserted one keep their indices.
void ZEnvelopeComputer::RoundCorners(const ZEnvelope& envelope) {
    const ZList<ZEnvelope::Point>& points = envelope.points;
    const auto isStep = [&](int i) {
        return i > 0 && i < points.Count() && points[i].x - points[i - 1].x <= ShortestSegment;
    };
    for (int i = points.Count() - 1; i >= 0; --i) {
        if (isStep(i) || isStep(i + 1)) continue;
        const ZEnvelope::Span ends = envelope.GetSmoothingEnds(i);
        if (ends.right - ends.left <= ShortestSegment) continue;

        const Position start{ends.left, segments[i].GetValue(ends.left)};
        const Position end{ends.right, segments[i + 1].GetValue(ends.right)};
        const double y = points[i].y;
        if (std::abs(start.y - y) < 1e-50 && std::abs(end.y - y) < 1e-50) continue;

        const double startSlope = segments[i].GetSlope(start.x, -1);
        const double endSlope = segments[i + 1].GetSlope(end.x, 1);
        // Where the tangents of both ends meet, as a distance from the start.
        const double meeting = (start.y - end.y - endSlope * (start.x - end.x)) / (endSlope - startSlope);
        const bool tangentsMeet = meeting >= 1e-10 && meeting <= end.x - start.x - 1e-10;
        const bool useBezier = points[i].SmoothingType == ZControlPointSmoothingType::Mode1 && tangentsMeet;
        const Position control{start.x + meeting, start.y + startSlope * meeting};

        segments[i].end = start.x;
        segments.InsertAt(i + 1, useBezier ? Segment::BezierThrough(start, control, end)
                                           : Segment::Cubic(start, startSlope, end, endSlope));
    }
}

double ZEnvelopeComputer::GetValue(double x) {
    while (cursor + 1 < segments.Count() && segments[cursor].end <= x) ++cursor;
    return segments[cursor].GetValue(x);
}

double ZEnvelopeComputer::GetZeroFrom() const {
    const auto isZero = [](const Segment& segment) {
        const auto* polynomial = std::get_if<Polynomial>(&segment.curve);
        return polynomial && std::ranges::all_of(polynomial->coefficients,
                                                 [](double value) { return std::abs(value) < 1e-50; });
    };
    int last = segments.Count() - 1;
    while (last > 0 && isZero(segments[last])) --last;
    return segments[last].end;
}

void ZEnvelopeComputer::Rewind(double x) {
    while (cursor > 0 && segments[cursor - 1].end > x) --cursor;
}

void ZEnvelopeComputer::Map(float* values, int count) {
    float lowest = 0, highest = 0;
    ZVectorMinMax(values, count, &lowest, &highest);
    Rewind(lowest);
    GetValue(lowest);
    const Segment& segment = segments[cursor];
    const auto* polynomial = std::get_if<Polynomial>(&segment.curve);
    // Of the polynomials, only cubic ones can overshoot the range.
    if (polynomial && polynomial->degree != 3 && highest < segment.end)
        return polynomial->Map(values, count, segment.start, segment.scale);
    for (int i = 0; i < count; ++i) {
        Rewind(values[i]);
        values[i] = static_cast<float>(std::clamp(GetValue(values[i]), minimum, maximum));
    }
}

template <typename T>
void ZEnvelopeComputer::RenderTo(T* out, double x, double step, int count) {
    const double first = x;
    for (int done = 0; done < count;) {
        while (cursor + 1 < segments.Count() && segments[cursor].end <= x) ++cursor;
        const Segment& segment = segments[cursor];
        const double untilEnd = std::ceil((segment.end - x) / step);
        const int length = static_cast<int>(std::max(1.0, std::min<double>(count - done, untilEnd)));
        std::visit(
            [&](const auto& curve) {
                curve.Render(out + done, (x - segment.start) * segment.scale, step * segment.scale, length);
            },
            segment.curve);
        done += length;
        // Rounding must not leave the next value in a segment that is finished.
        x = done < count ? std::max(first + done * step, segment.end) : x;
    }
}

void ZEnvelopeComputer::Render(float* out, double x, double step, int count) {
    RenderTo(out, x, step, count);
}

void ZEnvelopeComputer::RenderDouble(double* out, double x, double step, int count) {
    RenderTo(out, x, step, count);
}

int ZEnvelopeComputer::CountSteps(double c) {
    return std::max(static_cast<int>(ZRoundHalfUp(64 * c * c)), 1);
}
