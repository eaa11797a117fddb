#pragma once

#include "core/list.h"
#include "core/string.h"

class ZStringList : public ZList<ZString> {
public:
    using ZList<ZString>::ZList;

    ZString Join(const ZString& separator) const;
    // Without regard to case and accents.
    void Sort();
    int FindSorted(const ZString& text) const;
    int FindNoCase(const ZString& text) const;
};
