#pragma once

#include "core/list.h"
#include "values/enums.h"
#include "values/store_context.h"

// A curve that the user draws: control points in a fixed range, in ascending order of x. The type and the
// curvature of a point say how the curve runs from there to the next one. Its smoothing says how the corner
// at the point is rounded. ZEnvelopeComputer evaluates the curve.
//
//     ZEnvelope envelope{.ymin = -1};
//     envelope.AddEndPoints(-1, 1);
struct ZEnvelope {
    struct Point {
        enum Flag : uint8_t {
            FixedX = 1,        // keeps its x and cannot be deleted
            FixedY = 2,        // keeps its y and cannot be deleted
            LockSides = 4,     // SmoothX2 follows SmoothX1
            Proportional = 8,  // the smoothing reaches as far to one side as to the other
            Selected = 16,     // in the graph
            Locked = 64,       // cannot be dragged
        };
        bool Has(int flag) const { return flags & flag; }

        // What a graph shows while the curvature is dragged: "35%", "12 stairs".
        ZString GetCurvatureText() const;
        void Store(const ZStoreContext& context);

        double x = 0;
        double y = 0;
        uint8_t flags = LockSides | Proportional;
        double cx = 0;        // curvature along x, −1 … 1
        double c = 0;         // curvature, −1 … 1; for stairs and pulses it sets their number
        double SmoothX1 = 0;  // how much of the way to the left neighbour is rounded, 0 … 1
        double SmoothX2 = 0;  // the same to the right
        ZControlPointType Type = ZControlPointType::Mode2;
        ZControlPointSmoothingType SmoothingType = ZControlPointSmoothingType::Mode1;
    };

    struct Span {
        double left;
        double right;
    };

    // A point at each end of the range, with these values.
    void AddEndPoints(double left, double right);
    void AppendCopies(const ZEnvelope& other);

    // Clamps the points to the range and sorts them; to be called whenever points were moved. Points that
    // meet or cross are set side by side, or removed if the range has no room. Answers the new index of the
    // point `followed`, −1 if it was removed.
    int Validate(int followed = -1);
    void SortPoints();
    void RemoveDuplicates();
    // Stretches the values of all points but the first to the range of the envelope.
    void RescaleY();

    // For single values; to read many, build a ZEnvelopeComputer.
    double GetValue(double x) const;
    // The point that the segment at x starts from: −1 before the first point, the point count from the last
    // on.
    int FindSegment(double x) const;
    // Whether the curvatures leave the segment after this point straight; its type may still bend it.
    static bool IsLinearSegment(const Point& point);
    // The span in which the corner at a point can be rounded, and the one in which it is.
    Span GetSmoothingRange(int index) const;
    Span GetSmoothingEnds(int index) const;

    int CountSelected() const;
    void SelectAll();
    void DeselectAll();
    // Points that are fixed stay.
    void DeleteSelected();

    // Stores the points and the three switches, but not the ranges, which the owner sets.
    void Store(const ZStoreContext& context);

    double xmin = 0;
    double xmax = 1;
    double ymin = 0;
    double ymax = 1;
    bool DrawingMode = false;
    bool SnapToGridX = false;
    bool SnapToGridY = false;
    ZList<Point> points;
    int loadCount = 0;  // tells an editor that the points it knew were replaced
};

// What a user can do with each type of segment.
struct ZSegmentTypeInfo {
    bool usesCx;
    bool usesC;
    bool handleOnCurve;  // its handle sits in the middle of the curve
    const char* help;
};
const ZSegmentTypeInfo& ZGetSegmentTypeInfo(ZControlPointType type);
