#include "values/enum.h"

ZEnumNameIndex::ZEnumNameIndex(std::span<const char* const> names) {
    positions.reserve(names.size());
    for (const char* name : names) positions.emplace(name, static_cast<int>(positions.size()));
}

int ZEnumNameIndex::Find(const ZString& text) const {
    const auto found = positions.find(text);
    return found == positions.end() ? -1 : found->second;
}
