#include "core/text/formatter.h"

ZFormatter::ZFormatter(const ZString& pattern) {
    result.Reserve(pattern.Length() + 1);
    for (int i = 0; i < pattern.Length();) {
        char16_t character = pattern[i++];
        if (character == '{' && (i == pattern.Length() || pattern[i] != '{')) {
            AddSlot(ZPlaceholder::Read(pattern, i));
            continue;
        }
        // A brace escapes the next character: "{{" gives "{".
        if (character == '{' || character == '}') {
            if (i == pattern.Length()) return;
            character = pattern[i++];
        }
        result.AppendChar(character);
    }
}

void ZFormatter::AddSlot(const ZPlaceholder& placeholder) {
    if (!placeholder.IsValid()) return;
    Slot added{placeholder, result.Length(), 0};
    for (const Slot& other : slots)
        if (other.position == added.position && other.placeholder.index != placeholder.index) ++added.order;
    slots[placeholder.index] = added;
}

const ZPlaceholder* ZFormatter::GetPlaceholder() const {
    const bool isWanted = current < ZPlaceholder::MaxCount && slots[current].position >= 0;
    return isWanted ? &slots[current].placeholder : nullptr;
}

ZFormatter& ZFormatter::AddString(const ZString& text) {
    if (GetPlaceholder()) {
        const Slot& slot = slots[current];
        result.Insert(slot.position, text);
        for (int i = current + 1; i < ZPlaceholder::MaxCount; ++i) {
            const bool isBehind = slots[i].position > slot.position ||
                                  (slots[i].position == slot.position && slots[i].order > slot.order);
            if (isBehind) slots[i].position += text.Length();
        }
    }
    ++current;
    return *this;
}

ZFormatter& ZFormatter::AddText(const char* text) {
    return AddString(text);
}

ZFormatter& ZFormatter::AddNumber(bool isPositive, const ZString& digits) {
    return AddString(isPositive && slots[current].placeholder.plus ? "+" + digits : digits);
}

ZFormatter& ZFormatter::AddInteger(int64_t value) {
    const ZPlaceholder* format = GetPlaceholder();
    if (!format) return AddString({});
    const int radix = format->hexadecimal ? 16 : 10;
    return AddNumber(value > 0, ZString::FromInteger(value, radix, format->minimumWidth, format->pad));
}

ZFormatter& ZFormatter::AddUnsigned(uint64_t value) {
    const ZPlaceholder* format = GetPlaceholder();
    if (!format) return AddString({});
    const int radix = format->hexadecimal ? 16 : 10;
    return AddNumber(value > 0, ZString::FromUnsigned(value, radix, format->minimumWidth, format->pad));
}

ZFormatter& ZFormatter::AddDouble(double value) {
    const ZPlaceholder* format = GetPlaceholder();
    if (!format) return AddString({});
    return AddNumber(value > 1e-20, ZString::FromDouble(value, format->decimals));
}
