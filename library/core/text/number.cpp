#include "core/text/number.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <string>

#include "core/exception.h"
#include "core/text/char_filter.h"
#include "core/text/string.h"

using ZCharFilter::IsBlank;
using ZCharFilter::IsDigit;

namespace {

constexpr int MaxWidth = 62;
constexpr char16_t TypographicMinus = u'\u2212';

// 16 when it is no digit at all.
constexpr int GetDigitValue(char16_t character) {
    if (IsDigit(character)) return character - '0';
    if (character >= 'A' && character <= 'F') return character - 'A' + 10;
    if (character >= 'a' && character <= 'f') return character - 'a' + 10;
    return 16;
}

ZString FormatNumber(uint64_t value, bool isNegative, int radix, int minimumWidth, char16_t pad) {
    char16_t text[64 + 1];
    char16_t* const end = std::end(text);
    char16_t* begin = end;
    const auto base = static_cast<uint64_t>(std::clamp(radix, 2, 16));
    do {
        *--begin = static_cast<char16_t>("0123456789ABCDEF"[value % base]);
        value /= base;
    } while (value);
    while (end - begin < std::min(minimumWidth, MaxWidth)) *--begin = pad;
    if (isNegative) *--begin = '-';
    return ZString(std::u16string_view(begin, end));
}

// Whether a decimal number that no double can hold is too large rather than too small.
bool IsLarge(const std::string& number) {
    const size_t exponentPosition = std::min(number.find('e'), number.size());
    const size_t point = std::min(number.find('.'), exponentPosition);
    const size_t firstDigit = number.find_first_of("123456789");
    int64_t exponent = 0;
    if (exponentPosition < number.size()) {
        const char* const digits = number.data() + exponentPosition + 1;
        const auto result = std::from_chars(digits, number.data() + number.size(), exponent);
        if (result.ec != std::errc()) return *digits != '-';
    }
    return static_cast<int64_t>(point) - static_cast<int64_t>(firstDigit) + exponent > 0;
}

// What people put between groups of three digits: blanks of any width and apostrophes.
bool IsGroupSign(char16_t character) {
    return std::u16string_view(u" \u00A0\u2009\u202F'\u2019").find(character) != std::u16string_view::npos;
}

enum class Spelling { Written, Typed };

// Reads digits with an optional decimal sign and exponent from the index on; empty when there are none. The
// decimal sign becomes a point. A typed number may also have a comma there, and groups as in "10 000".
std::string ReadDecimal(const ZString& text, int index, Spelling spelling = Spelling::Written) {
    std::string number;
    const auto at = [&](int position) { return position < text.Length() ? text[position] : char16_t{0}; };
    const auto takeDigits = [&] {
        for (; IsDigit(at(index)); ++index) number += static_cast<char>(at(index));
    };

    const auto isGroup = [&] {
        return IsGroupSign(at(index)) && IsDigit(at(index + 1)) && IsDigit(at(index + 2)) &&
               IsDigit(at(index + 3)) && !IsDigit(at(index + 4));
    };

    takeDigits();
    while (spelling == Spelling::Typed && !number.empty() && isGroup()) {
        ++index;
        takeDigits();
    }
    const bool isPoint = at(index) == '.' && (!number.empty() || IsDigit(at(index + 1)));
    const bool isComma = at(index) == ',' && !number.empty() && IsDigit(at(index + 1));
    if (isPoint || (isComma && spelling == Spelling::Typed)) {
        ++index;
        number += '.';
        takeDigits();
    }
    if (number.empty() || (at(index) != 'e' && at(index) != 'E')) return number;
    const char16_t sign = at(index + 1);
    const int exponentStart = index + 1 + (sign == '-' || sign == '+');
    if (!IsDigit(at(exponentStart))) return number;
    index = exponentStart;
    number += sign == '-' ? "e-" : "e";
    takeDigits();
    return number;
}

// The number at the start of a typed text, written as ToDouble and ToInt64 read it; empty when there is none.
ZString FindTypedNumber(const ZString& text) {
    int index = 0;
    while (index < text.Length() && IsBlank(text[index])) ++index;
    const char16_t sign = index < text.Length() ? text[index] : char16_t{0};
    const bool isNegative = sign == '-' || sign == TypographicMinus;
    if (isNegative || sign == '+') ++index;
    const std::string number = ReadDecimal(text, index, Spelling::Typed);
    return number.empty() ? ZString() : ZString::Copy8Bit((isNegative ? "-" : "") + number);
}

}  // namespace

int ZHexDigitValue(char16_t character) {
    const int value = GetDigitValue(character);
    if (value > 15) throw ZException(ZTranslate("Invalid character to be converted to a number."));
    return value;
}

ZString ZString::FromInteger(int64_t value, int radix, int minimumWidth, char16_t pad) {
    const auto bits = static_cast<uint64_t>(value);
    return FormatNumber(value < 0 ? 0 - bits : bits, value < 0, radix, minimumWidth, pad);
}

ZString ZString::FromUnsigned(uint64_t value, int radix, int minimumWidth, char16_t pad) {
    return FormatNumber(value, false, radix, minimumWidth, pad);
}

ZString ZString::FromDouble(double value, int decimals) {
    char text[512];  // the largest double has 309 digits before the point
    const auto result =
        std::to_chars(text, std::end(text), value, std::chars_format::fixed, std::clamp(decimals, 0, 99));
    return Copy8Bit({text, result.ptr});
}

int64_t ZString::ToInt64(int radix, int* used) const {
    const bool isNegative = length > 0 && (*this)[0] == '-';
    uint64_t value = 0;
    int index = isNegative;
    for (; index < length; ++index) {
        const int digit = GetDigitValue((*this)[index]);
        if (digit >= std::min(radix, 16)) break;
        value = value * static_cast<uint64_t>(radix) + static_cast<uint64_t>(digit);
    }
    if (used) *used = index;
    return static_cast<int64_t>(isNegative ? 0 - value : value);
}

double ZString::ToDouble() const {
    int index = 0;
    while (index < length && ((*this)[index] == ' ' || ((*this)[index] >= '\t' && (*this)[index] <= '\r')))
        ++index;
    const bool isNegative = index < length && (*this)[index] == '-';
    if (isNegative || (index < length && (*this)[index] == '+')) ++index;

    const std::string number = ReadDecimal(*this, index);
    if (number.empty()) return 0;
    double value = 0;
    const auto result = std::from_chars(number.data(), number.data() + number.size(), value);
    if (result.ec == std::errc::result_out_of_range)
        value = IsLarge(number) ? std::numeric_limits<double>::infinity() : 0.0;
    return isNegative ? -value : value;
}

std::optional<double> ZReadTypedNumber(const ZString& text) {
    const ZString number = FindTypedNumber(text);
    const double value = number.ToDouble();
    return number.IsEmpty() || !std::isfinite(value) ? std::nullopt : std::optional(value);
}

std::optional<int64_t> ZReadTypedInteger(const ZString& text) {
    const std::optional<double> number = ZReadTypedNumber(text);
    if (!number) return std::nullopt;
    if (std::abs(*number) < 0x1p63) return FindTypedNumber(text).ToInt64();
    return *number < 0 ? std::numeric_limits<int64_t>::min() : std::numeric_limits<int64_t>::max();
}
