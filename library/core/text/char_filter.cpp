#include "core/text/char_filter.h"

#include "core/text/folding.h"

namespace ZCharFilter {

constinit const Interface LettersFilter{1, IsLetter};
constinit const Interface IntegerFilter{2, [](char16_t c) { return IsDigit(c) || c == '-'; }};
constinit const Interface AlphaStrictFilter{3, IsLetterOrDigit};
constinit const Interface FloatFilter{6, [](char16_t c) { return IsDigit(c) || c == '-' || c == '.'; }};
constinit const Interface AlphaFilter{
    7, [](char16_t c) { return IsLetterOrDigit(c) || c == ' ' || c == '-' || c == '.'; }};
constinit const Interface IntegerHexaFilter{
    10, [](char16_t c) { return IsDigit(c) || (ZFoldCase(c) >= 'a' && ZFoldCase(c) <= 'f'); }};
constinit const Interface AllFilter{23, [](char16_t) { return true; }};

}  // namespace ZCharFilter
