#pragma once

#include <concepts>

#include "core/text/placeholder.h"
#include "core/text/string.h"

// Fills a template with numbered placeholders, one argument after the other:
//
//     "{0}"        the first argument; doubles have four decimals
//     "{1:02}"     the second, at least 2 digits wide, padded with '0'
//     "{+0.2} dB"  two decimals, and a '+' before positive numbers
//     "{0x}"       hexadecimal
//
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
        ZPlaceholder placeholder;
        int position = -1;
        int order = 0;  // from left to right, among placeholders with the same position
    };
    void AddSlot(const ZPlaceholder& placeholder);
    // The placeholder of the next argument; null when the pattern has none for it.
    const ZPlaceholder* GetPlaceholder() const;
    ZFormatter& AddNumber(bool isPositive, const ZString& digits);

    Slot slots[ZPlaceholder::MaxCount];
    ZString result;
    int current = 0;
};

// ZFormat("{0} of {1}", done, total)
template <typename... Arguments>
ZString ZFormat(const ZString& pattern, const Arguments&... arguments) {
    ZFormatter formatter(pattern);
    [[maybe_unused]] const auto add = [&formatter](const auto& argument) {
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
