#pragma once

#include <ostream>

#include "core/content/rect.h"
#include "core/text/string.h"

// Failed tests show texts as people read them.
inline void PrintTo(const ZString& text, std::ostream* stream) {
    *stream << '"' << text.ToStdString() << '"';
}

inline void PrintTo(const ZRect& rect, std::ostream* stream) {
    *stream << '{' << rect.left << ", " << rect.top << ", " << rect.right << ", " << rect.bottom << '}';
}
