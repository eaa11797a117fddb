#include "core/text/string_list.h"

namespace {
int CompareNames(const ZString& left, const ZString& right) {
    return left.CompareNoCase(right);
}
}  // namespace

ZString ZStringList::Join(const ZString& separator) const {
    ZString result;
    for (int i = 0; i < Count(); ++i) {
        if (i > 0) result.Append(separator);
        result.Append((*this)[i]);
    }
    return result;
}

void ZStringList::Sort() {
    ZList::Sort(CompareNames);
}

int ZStringList::FindSorted(const ZString& text) const {
    return ZList::FindSorted(text, CompareNames);
}

int ZStringList::FindNoCase(const ZString& text) const {
    return FindByName(text, std::identity());
}
