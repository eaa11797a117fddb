#include "core/text/scanner.h"

#include "core/text/char_filter.h"

using ZCharFilter::IsBlank;

namespace {

void SkipBlanks(const ZString& text, int& position) {
    while (position < text.Length() && IsBlank(text[position])) ++position;
}

// A value ends at the character that follows its placeholder in the pattern; at a blank when none follows.
int FindValueEnd(const ZString& pattern, int patternPosition, const ZString& text, int position) {
    const char16_t next = patternPosition < pattern.Length() ? pattern[patternPosition] : u' ';
    while (position < text.Length() && (IsBlank(next) ? !IsBlank(text[position]) : text[position] != next))
        ++position;
    return position;
}

}  // namespace

ZStringScanner::ZStringScanner(const ZString& pattern, const ZString& text) {
    int position = 0;
    for (int i = 0; i < pattern.Length() && position < text.Length();) {
        char16_t character = pattern[i++];
        if (IsBlank(character)) {
            if (!IsBlank(text[position])) return;
            SkipBlanks(pattern, i);
            SkipBlanks(text, position);
            continue;
        }
        if (character == '{' && (i == pattern.Length() || pattern[i] != '{')) {
            const ZPlaceholder placeholder = ZPlaceholder::Read(pattern, i);
            const int end = FindValueEnd(pattern, i, text, position);
            if (placeholder.IsValid()) {
                slots[placeholder.index] = {text.SubString(position, end - position),
                                            placeholder.hexadecimal};
                if (count < ZPlaceholder::MaxCount) ++count;
            }
            position = end;
            continue;
        }
        // A brace escapes the next character: "{{" stands for "{".
        if (character == '{' || character == '}') {
            if (i == pattern.Length()) return;
            character = pattern[i++];
        }
        if (text[position++] != character) return;
    }
}

int64_t ZStringScanner::TakeInteger(int& used) {
    const Slot& slot = slots[current++];
    return slot.text.ToInt64(slot.hexadecimal ? 16 : 10, &used);
}

ZStringScanner& ZStringScanner::ReadDouble(double& value) {
    if (current < count) value = slots[current++].text.ToDouble();
    return *this;
}
