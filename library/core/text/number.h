#pragma once

#include <cstdint>
#include <optional>

class ZString;

// 0 to 15; anything but a hexadecimal digit throws. The other conversions of numbers are members of ZString.
int ZHexDigitValue(char16_t character);

// The number at the start of what a person has typed, or nothing when the text begins otherwise: "-6 dB" has
// one, while "", "abc" and "-inf dB" have none. People also write a minus as typography has it, and a comma
// between two digits as the decimal sign. Stored texts are read with ToDouble and ToInt64.
std::optional<double> ZReadTypedNumber(const ZString& text);
// Leaves out the digits behind the decimal sign.
std::optional<int64_t> ZReadTypedInteger(const ZString& text);
