#include "plugin/parameters/host_names.h"

#include <algorithm>
#include <ranges>

namespace {

// Cuts a name to `longest` letters, the last `fromEnd` of which come from the end of the name.
ZString Shorten(const ZString& name, int longest, int fromEnd) {
    if (name.Length() <= longest) return name;
    return name.SubString(0, longest - fromEnd) + name.SubString(name.Length() - fromEnd);
}

bool IsAlone(const ZString& name, const ZStringList& names) {
    return std::ranges::count(names, name) == 1;
}

}  // namespace

ZStringList ZShortenNames(const ZStringList& names, int longest) {
    ZStringList cut;
    for (const ZString& name : names) cut.Add(Shorten(name, longest, 0));

    ZStringList result = cut;
    for (const ZString& shared : cut) {
        const auto isStillShared = [&](int index) {
            return cut[index] == shared && !IsAlone(result[index], result);
        };
        const auto indices = std::views::iota(0, names.Count());
        for (int fromEnd = 2; fromEnd <= longest && std::ranges::any_of(indices, isStillShared); ++fromEnd)
            for (const int index : indices)
                if (cut[index] == shared) result[index] = Shorten(names[index], longest, fromEnd);
    }
    return result;
}

ZStringList ZChooseNames(const ZStringList& shortNames, const ZStringList& fullNames) {
    ZStringList result = shortNames;
    for (int index = 0; index < result.Count(); ++index)
        if (!IsAlone(shortNames[index], shortNames)) result[index] = fullNames[index];
    return result;
}
