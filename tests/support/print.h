#pragma once

#include <ostream>

#include "core/text/string.h"

// Failed tests show texts as people read them.
inline void PrintTo(const ZString& text, std::ostream* stream) {
    *stream << '"' << text.ToStdString() << '"';
}
