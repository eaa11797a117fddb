#include "core/xml/escape.h"

#include <algorithm>

namespace {

const char* FindEscape(char16_t character) {
    // No character above '>' is escaped.
    if (character > '>') return nullptr;
    switch (character) {
        case '&':
            return "&amp;";
        case '<':
            return "&lt;";
        case '>':
            return "&gt;";
        case '\'':
            return "&apos;";
        case '"':
            return "&quot;";
        case '\n':
            return "&#10;";
        default:
            return nullptr;
    }
}

}  // namespace

void ZAppendEscaped(ZString& target, const ZString& text) {
    text.Visit([&](const auto* rest) {
        const auto* end = rest + text.Length();
        while (rest != end) {
            const auto* special =
                std::find_if(rest, end, [](auto unit) { return FindEscape(ZString::Widen(unit)); });
            char16_t* copy = target.Extend(static_cast<int>(special - rest));
            std::transform(rest, special, copy, [](auto unit) { return ZString::Widen(unit); });
            if (special == end) return;
            target.AppendText(FindEscape(ZString::Widen(*special)));
            rest = special + 1;
        }
    });
}

ZString ZEscapeMarkup(const ZString& text) {
    ZString escaped;
    ZAppendEscaped(escaped, text);
    return escaped;
}
