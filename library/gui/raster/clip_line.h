#pragma once

#include "core/content/rect.h"

// Cut a line to the part inside a rectangle and put its left end first. False when nothing is left; the
// points may have moved then.

// Whole pixels; the rectangle includes its edges. For points at any distance.
bool ZClipLineToRect(const ZRect& rect, ZVector2DT<int>& first, ZVector2DT<int>& second);

// Positions in fractions of a pixel. A rectangle of one row or column has no extent here: no line is left.
bool ZClipSegmentToRect(const ZRect& rect, ZVector2DT<double>& first, ZVector2DT<double>& second);
