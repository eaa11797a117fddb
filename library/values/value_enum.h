#pragma once

#include "values/enum.h"
#include "values/value_choice.h"
#include "values/value_ref.h"

// A member of an enumeration. An unknown name in a stored text stands for the enumeration's fallback; a typed
// one changes nothing.
template <typename T>
class ZValueEnum : public ZValueChoice {
public:
    explicit ZValueEnum(const ZValueRef<T>& where) : reference(where) { TakeDefault(); }

    T Get() const { return reference.Get(); }
    int GetIndex() const override { return static_cast<int>(Get()); }
    int GetValueCount() override { return ZEnum<T>::Count; }

    // A text handler also formats the stored text.
    ZString ToString() override { return GetDisplayText(); }
    void FromString(const ZString& text) override {
        if (textHandler)
            SetFromDisplayText(text);
        else
            reference.Set(ZEnum<T>::Parse(text));
    }
    void LoadDefinition(ZXMLItem& element) override {
        ZValue::LoadDefinition(element);
        const bool hasDefault = element.HasAttribute("default");
        if (hasDefault) {
            reference.Set(ZEnum<T>::Parse(element.GetCachedAttribute()));
            defaultIndex = GetIndex();
        }
        if (element.HasAttribute("value")) {
            reference.Set(ZEnum<T>::Parse(element.GetCachedAttribute()));
            if (!hasDefault) defaultIndex = GetIndex();
        }
    }

protected:
    void WriteIndex(int index) override { reference.Set(static_cast<T>(index)); }
    ZString GetItemText(int index) const override { return ZEnum<T>::GetName(static_cast<T>(index)); }
    std::optional<int> FindItem(const ZString& text) const override {
        T member{};
        return ZEnum<T>::Find(text, member) ? std::optional(static_cast<int>(member)) : std::nullopt;
    }

private:
    ZValueRef<T> reference;
};
