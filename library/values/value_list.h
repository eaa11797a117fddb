#pragma once

#include <span>

#include "core/text/string_list.h"
#include "values/value_choice.h"
#include "values/value_ref.h"

// An index into a list of texts. Reading a text that the list does not hold leaves the choice as it is.
class ZValueList : public ZValueChoice {
public:
    ZValueList(const ZValueRef<int>& where, std::span<const char* const> names);
    // The list outlives the value.
    ZValueList(const ZValueRef<int>& where, const ZStringList& texts);

    // Unlike the constructors it leaves an index outside the list as it is, and shows nothing for it.
    void Bind(const ZValueRef<int>& where) { reference = where; }

    int GetIndex() const override { return reference.Get(); }
    int GetValueCount() override { return items.Count(); }

protected:
    void WriteIndex(int index) override { reference.Set(index); }
    ZString GetItemText(int index) const override;
    std::optional<int> FindItem(const ZString& text) const override;

private:
    ZStringList own;
    const ZStringList& items;
    ZValueRef<int> reference;
};
