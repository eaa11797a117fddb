#pragma once

#include <concepts>

#include "core/string.h"

// Fills a template with numbered placeholders, one argument after the other: "{0}", "{1:02}" (width 2, padded with '0'),
// "{0.2}" (two decimals; doubles have four without it), "{+0.2} dB" (a '+' before positive numbers), "{0x}" (hexadecimal).
// "{{" and "}}" are literal braces; ';' and ':' mean nothing. Most code calls ZFormat below.
class ZFormatter {
public:
    explicit ZFormatter(const ZString& pattern);

    ZFormatter& AddText(const char* text);
    ZFormatter& AddString(const ZString& text);
    ZFormatter& AddInteger(int64_t value);
    ZFormatter& AddUnsigned(uint64_t value);
    ZFormatter& AddDouble(double value);

    const ZString& GetResult() const { return result; }

private:
    struct Slot {
        int position = -1;
        bool hexadecimal = false;
        bool plus = false;
        uint8_t minimumWidth = 0;
        uint8_t pad = ' ';
        uint8_t decimals = 4;
        uint8_t order = 0;
    };
    static constexpr int MaxSlots = 32;

    Slot slots[MaxSlots];
    ZString result;
    int slotCount = 0;
    int current = 0;
};

// ZFormat("{0} of {1}", done, total)
template <typename... Arguments>
ZString ZFormat(const ZString& pattern, const Arguments&... arguments) {
    ZFormatter formatter(pattern);
    const auto add = [&formatter](const auto& argument) {
        using T = std::decay_t<decltype(argument)>;
        if constexpr (std::floating_point<T>)
            formatter.AddDouble(argument);
        else if constexpr (std::unsigned_integral<T>)
            formatter.AddUnsigned(argument);
        else if constexpr (std::integral<T>)
            formatter.AddInteger(argument);
        else
            formatter.AddString(argument);
    };
    (add(arguments), ...);
    return formatter.GetResult();
}
