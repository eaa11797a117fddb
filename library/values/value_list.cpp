#include "values/value_list.h"

ZValueList::ZValueList(const ZValueRef<int>& where, std::span<const char* const> names)
    : own(names.begin(), names.end()), items(own), reference(where) {
    TakeDefault();
}

ZValueList::ZValueList(const ZValueRef<int>& where, const ZStringList& texts)
    : items(texts), reference(where) {
    TakeDefault();
}

ZString ZValueList::GetItemText(int index) const {
    return index >= 0 && index < items.Count() ? items[index] : ZString();
}

std::optional<int> ZValueList::FindItem(const ZString& text) const {
    const int index = items.FindNoCase(text);
    return index >= 0 ? std::optional(index) : std::nullopt;
}
