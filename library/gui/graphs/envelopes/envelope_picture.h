#pragma once

#include <optional>

#include "dsp/curves/envelope_computer.h"
#include "gui/graphs/graph_editor.h"

// A copy of an envelope as it lies in a graph editor: it draws itself, and knows what is under the mouse.
class ZEnvelopePicture {
public:
    using Point = ZVector2DT<int>;
    using PointF = ZVector2DT<double>;

    ZEnvelopePicture(ZEnvelope copy, const ZGraphEditor& graphEditor);

    // Each answers the index of a point, or −1. A segment has the index of its first point.
    int HitTestPoint(Point mouse) const;
    int HitTestHandle(Point mouse);
    int HitTestSmoothing(Point mouse) const;
    int HitTestSegment(Point mouse);

    // With `exactEnds` each segment begins and ends exactly at its points, even where the curve jumps.
    void DrawCurve(ZDrawer& drawer, ZColor color, std::optional<double> fillBase, bool exactEnds);
    // Points in `highlighted` look selected.
    void DrawPoints(ZDrawer& drawer, ZColor color, const std::optional<ZGraphRanges>& highlighted) const;
    void DrawHandles(ZDrawer& drawer, ZColor color);

    const ZEnvelope envelope;
    const ZGraphTransform transform;

private:
    double GetValue(double x);
    // The handle that bends a segment; none for types that have no curvature.
    std::optional<Point> GetHandlePixel(int segment);
    void FillArea(ZDrawer& drawer, ZColor color, double base, const ZList<float>& values) const;

    const ZGraphEditor& editor;
    ZEnvelopeComputer computer;
};

// Draws only the curve, over the whole area of the drawer.
void ZDrawEnvelopeCurve(const ZEnvelope& envelope, ZDrawer& drawer, ZColor color, ZColorOp op);
