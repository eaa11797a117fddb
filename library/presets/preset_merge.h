#pragma once

#include "core/xml/xml_item.h"

// Two instances have read the same presets, and each has changed them in its own way. This brings what the
// other one has done since, the way from "before" to "now", into "ours": added presets come after ours,
// deleted ones go.
//
// A folder is known by its name and place, a preset by all that it holds. So what was replaced or renamed on
// both sides is there twice afterwards, and nothing is lost.
void ZMergePresetFolder(ZXMLItem& ours, const ZXMLItem& before, const ZXMLItem& now);
