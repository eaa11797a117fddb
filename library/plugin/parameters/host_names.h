#pragma once

#include "core/text/string_list.h"

// Hosts list parameters by their names, and some keep settings by them: no two may be alike.

// Cuts each name to `longest` letters. Where several would become the same text, the fewest letters of their
// ends that make them differ are kept: "MaxValue (MultiParamet1)".
ZStringList ZShortenNames(const ZStringList& names, int longest);
// The short names, but the full name wherever several short names would be the same.
ZStringList ZChooseNames(const ZStringList& shortNames, const ZStringList& fullNames);
