#pragma once

#include "core/text/string_list.h"

// Hosts list parameters by their names, and some keep settings by them: no two may be alike.

// Each name within so many letters. Where several would be cut to the same text, each gives up as many of
// those letters for its last ones as makes them differ: "MaxValue (MultiParamet1)".
ZStringList ZShortenNames(const ZStringList& names, int longest);
// Each short name, or the full one where the short one would stand several times.
ZStringList ZChooseNames(const ZStringList& shortNames, const ZStringList& fullNames);
