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

    // Reads from behind the '{', and moves the position behind the '}'. Throws when the pattern ends before.
    static ZPlaceholder Read(const ZString& pattern, int& position);
    // Patterns from files may have any index: invalid placeholders are ignored.
    bool IsValid() const { return index >= 0 && index < MaxCount; }
};
