#include "core/char_filter.h"

#include "core/folding.h"

namespace {
constexpr bool IsDigit(char16_t c) {
    return c >= '0' && c <= '9';
}
constexpr bool IsLetter(char16_t c) {
    return ZFoldCase(c) >= 'a' && ZFoldCase(c) <= 'z';
}
}  // namespace

namespace ZCharFilter {

constinit const Interface LettersFilter{1, IsLetter};
constinit const Interface IntegerFilter{2, [](char16_t c) { return IsDigit(c) || c == '-'; }};
constinit const Interface AlphaStrictFilter{3, [](char16_t c) { return IsDigit(c) || IsLetter(c); }};
constinit const Interface FloatFilter{6, [](char16_t c) { return IsDigit(c) || c == '-' || c == '.'; }};
constinit const Interface AlphaFilter{
    7, [](char16_t c) { return IsDigit(c) || IsLetter(c) || c == ' ' || c == '-' || c == '.'; }};
constinit const Interface IntegerHexaFilter{
    10, [](char16_t c) { return IsDigit(c) || (ZFoldCase(c) >= 'a' && ZFoldCase(c) <= 'f'); }};
constinit const Interface AllFilter{23, [](char16_t) { return true; }};

}  // namespace ZCharFilter
