#pragma once

#include "core/text/string.h"

// One "{…}" of the templates that ZFormatter fills and ZStringScanner reads: its argument and how that is
// written.
struct ZPlaceholder {
    static constexpr int MaxCount = 32;

    int index = 0;
    bool hexadecimal = false;
    bool plus = false;
    int minimumWidth = 0;
    char16_t pad = ' ';
    int decimals = 4;

    // From behind the '{' to behind the '}'. A pattern that ends before throws.
    static ZPlaceholder Read(const ZString& pattern, int& position);
    // Patterns come from files too: others are ignored.
    bool IsValid() const { return index >= 0 && index < MaxCount; }
};
