#pragma once

#include "dsp/curves/envelope.h"
#include "gui/graphs/graph_editor.h"

// Functions to edit an envelope with the mouse. Call them under the owner's lock. The envelope stays valid.

// The mouse over an envelope, in pixels and in the envelope's units.
struct ZEnvelopePointer {
    using Point = ZVector2DT<int>;
    using PointF = ZVector2DT<double>;

    ZEnvelopePointer(const ZEnvelope& envelope, const ZGraphEditor& editor, Point mouse, Point lastMouse);

    ZGraphTransform transform;
    Point pixel;
    Point moved;  // since the last event; positive to the right and up
    PointF exact;
    PointF snapped;  // to the grid, where SnapToGridX or SnapToGridY is set
    PointF fine;     // the movement scaled down, for precise edits
};

// A returned index is where the point is now, or −1 if there was no room for the point.
int ZInsertEnvelopePoint(ZEnvelope& envelope, ZVector2DT<double> place);
// With `withSelection`, all selected points move by the same distance.
int ZMoveEnvelopePoint(ZEnvelope& envelope, int index, ZVector2DT<double> target, bool withSelection);
void ZMoveEnvelopeSegment(ZEnvelope& envelope, int segment, double rise);
void ZDragEnvelopeCurvature(ZEnvelope& envelope, int segment, const ZEnvelopePointer& pointer);
void ZDragEnvelopeSmoothing(ZEnvelope& envelope, int index, bool leftSide, double x);
// Adds to the smoothing of the point, or of the selection that it belongs to.
void ZAddEnvelopeSmoothing(ZEnvelope& envelope, int index, double amount);

// Draw and erase on the columns that the pointer has swept.
void ZDrawOnEnvelope(ZEnvelope& envelope, const ZGraphEditor& editor, const ZEnvelopePointer& pointer,
                     int maximumPointCount);
void ZEraseOnEnvelope(ZEnvelope& envelope, const ZEnvelopePointer& pointer);

// A free point is neither fixed nor locked.
bool ZIsFreePoint(const ZEnvelope::Point& point);
