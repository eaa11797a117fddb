#pragma once

#include "core/list.h"
#include "core/text/string.h"

// A list of texts, which are sorted and found without regard to case and accents.
class ZStringList : public ZList<ZString> {
public:
    using ZList<ZString>::ZList;

    ZString Join(const ZString& separator) const;
    void Sort();
    int FindSorted(const ZString& text) const;
    int FindNoCase(const ZString& text) const;
};
