#pragma once

#include "core/text/string.h"

// The hook that every text for the user passes through where it is shown. Records of data keep the original,
// since names identify parameters, choices and the like in files. No translation table is installed: the text
// comes back unchanged.
ZString ZTranslate(const ZString& text, const ZString& context = {});
