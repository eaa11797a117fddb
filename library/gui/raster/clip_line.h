#pragma once

#include "core/content/rect.h"

// Cut a line to the part inside a rectangle and put its left end first. False when nothing is left; the
// points may have moved then.

// Whole pixels; the rectangle includes its edges. For points at any distance.
bool ZClipLineToRect(const ZRect& rect, ZVector2DT<int>& first, ZVector2DT<int>& second);

// Exact positions. A rectangle without an extent, which one pixel row or column is, holds nothing.
bool ZClipSegmentToRect(const ZRect& rect, ZVector2DT<double>& first, ZVector2DT<double>& second);
