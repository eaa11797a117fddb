#pragma once

#include "values/enum.h"
#include "values/value_choice.h"
#include "values/value_ref.h"

// A member of an enumeration. An unknown name means the enumeration's fallback, here as everywhere.
template <typename T>
class ZValueEnum : public ZValueChoice {
public:
    explicit ZValueEnum(const ZValueRef<T>& where) : reference(where) { TakeDefault(); }

    T Get() const { return reference.Get(); }
    int GetIndex() const override { return static_cast<int>(Get()); }
    int GetValueCount() override { return ZEnum<T>::Count; }

    // With a text handler the stored form is the handler's as well.
    ZString ToString() override { return GetDisplayText(); }
    void FromString(const ZString& text) override { SetFromDisplayText(text); }
    void LoadDefinition(ZXMLItem& element) override {
        ZValue::LoadDefinition(element);
        const bool hasDefault = element.HasAttribute("default");
        if (hasDefault) {
            ParseDisplayText(element.GetCachedAttribute());
            defaultIndex = GetIndex();
        }
        if (element.HasAttribute("value")) {
            ParseDisplayText(element.GetCachedAttribute());
            if (!hasDefault) defaultIndex = GetIndex();
        }
    }

protected:
    void WriteIndex(int index) override { reference.Set(static_cast<T>(index)); }
    ZString GetItemText(int index) const override { return ZEnum<T>::GetName(static_cast<T>(index)); }
    bool FindItem(const ZString& text, int& index) const override {
        index = static_cast<int>(ZEnum<T>::Parse(text));
        return true;
    }

private:
    ZValueRef<T> reference;
};
