#pragma once

#include "core/content/content.h"
#include "values/enums.h"

// A picture of how a segment of this type runs, above its name.
ZContent ZGetSegmentTypeContent(ZControlPointType type, ZColor color);
