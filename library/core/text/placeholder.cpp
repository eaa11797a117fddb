#include "core/text/placeholder.h"

#include <algorithm>

#include "core/exception.h"

namespace {
int ReadNumber(const ZString& pattern, int& position, int maxLength) {
    int used = 0;
    const int64_t value = pattern.SubString(position, maxLength).ToInt64(10, &used);
    position += used;
    return static_cast<int>(value);
}
}  // namespace

ZPlaceholder ZPlaceholder::Read(const ZString& pattern, int& position) {
    ZPlaceholder placeholder;
    placeholder.index = ReadNumber(pattern, position, 3);
    while (position < pattern.Length()) {
        switch (const char16_t character = pattern[position++]) {
            case '}':
                return placeholder;
            case '+':
                placeholder.plus = true;
                break;
            case 'x':
                placeholder.hexadecimal = true;
                break;
            case ' ':
            case '0':
                placeholder.pad = character;
                placeholder.minimumWidth = std::clamp(ReadNumber(pattern, position, 2), 0, 62);
                break;
            case '.':
                placeholder.decimals = std::clamp(ReadNumber(pattern, position, 2), 0, 99);
                break;
            default:
                break;
        }
    }
    throw ZException("Formatting string ends in an argument specification.");
}
