#pragma once

#include "core/xml/xml_item.h"

// A three-way merge, for two instances that have read the same presets and both changed them. Applies the
// other instance's changes, from "before" to "now", to "ours": added presets come last, deleted ones go.
//
// Folders are matched by name and place, presets by their whole contents. So what both instances have
// replaced or renamed is there twice afterwards, and nothing is lost.
void ZMergePresetFolder(ZXMLItem& ours, const ZXMLItem& before, const ZXMLItem& now);
