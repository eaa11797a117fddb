#pragma once

#include <algorithm>
#include <cmath>
#include <limits>
#include <memory>

#include "core/content/color.h"
#include "core/threads/relaxed.h"
#include "core/xml/xml_item.h"
#include "values/enum.h"
#include "values/postponed_writing.h"

// Carries an object's settings into an XML element or out of it. One Store operation serves both directions:
//
//     void ZTremolo::Store(const ZStoreContext& context) {
//         context.Within(0, 1).Value("Depth", depth, 0.5);
//         context.Value("Mode", mode, ZTremoloMode::Normal);
//         shape.Store(context.Child("Shape"));
//     }
//
// Fields are numbers, switches, texts, colours and enumerations, which are stored by name; they may be
// ZRelaxed. Numbers that are not finite are neither written nor taken over.
class ZStoreContext {
    template <typename T>
    struct PlainOf {
        using Type = T;
    };
    template <typename T>
    struct PlainOf<ZRelaxed<T>> {
        using Type = T;
    };
    template <typename T>
    using Plain = typename PlainOf<T>::Type;

public:
    // Loads from a root of its own, which the caller fills first.
    ZStoreContext() : ZStoreContext(false, std::make_shared<ZXMLItem>()) {}
    // Saves into a new root of its own.
    explicit ZStoreContext(const ZString& rootName)
        : ZStoreContext(true, std::make_shared<ZXMLItem>(rootName)) {}
    // On an element that outlives the context.
    static ZStoreContext Saving(ZXMLItem& item) { return {true, item}; }
    static ZStoreContext Loading(ZXMLItem& item) { return {false, item}; }

    bool IsSaving() const { return saving; }
    ZXMLItem& GetItem() const { return *item; }

    // The same element, with a range for the numbers that are read from it. They are clamped before they are
    // assigned: no other thread reads one outside the range, and a load that stops halfway leaves none.
    ZStoreContext Within(double minimum, double maximum) const {
        ZStoreContext limited = *this;
        limited.lowest = minimum;
        limited.highest = maximum;
        return limited;
    }

    // Saving leaves out a field that has its default; loading sets a missing one to its default.
    template <typename T>
    void Value(const ZString& name, T& field, const Plain<T>& defaultValue) const {
        if (saving && IsSame<Plain<T>>(field, defaultValue))
            item->RemoveAttribute(name);
        else
            AlwaysValue(name, field, defaultValue);
    }
    // Saving always writes the field; loading sets a missing one to the fallback.
    template <typename T>
    void AlwaysValue(const ZString& name, T& field, const Plain<T>& fallback) const {
        if (saving) return Write<Plain<T>>(name, field);
        Plain<T> value = fallback;
        if (item->HasAttribute(name)) Read(item->GetCachedAttribute(), value);
        field = value;
    }
    // Saving always writes the field; loading leaves a missing one as it is and answers false.
    template <typename T>
    bool Value(const ZString& name, T& field) const {
        if (!saving) return LoadValue(name, field);
        Write<Plain<T>>(name, field);
        return true;
    }
    // Only loads, for example a setting of former versions. Answers whether it was there.
    template <typename T>
    bool LoadValue(const ZString& name, T& field) const {
        if (saving || !item->HasAttribute(name)) return false;
        Plain<T> value = field;
        if constexpr (std::is_enum_v<Plain<T>>) value = ZEnumFallback<Plain<T>>;
        Read(item->GetCachedAttribute(), value);
        field = value;
        return true;
    }
    // Numbers or switches under one name with a number behind it: "Item0", "Item1" … Always written; missing
    // ones become 0.
    template <typename Range>
    void Values(const ZString& prefix, Range&& fields) const {
        int number = 0;
        for (auto& field : fields) {
            using Number = Plain<std::remove_reference_t<decltype(field)>>;
            const ZString name = prefix + ZString::FromInteger(number++);
            if (saving) {
                Write<Number>(name, field);
                continue;
            }
            // Some presets hold an element of that name in place of the attribute.
            const ZXMLItem* element = item->FindSubItem(name);
            Number value{};
            Read(element ? element->GetAttribute("value") : item->GetAttribute(name), value);
            field = value;
        }
    }

    // Stores or loads one element deeper; a missing element is added.
    ZStoreContext Child(const ZString& name) const { return {saving, *item->GetOrAddSubItem(name)}; }
    // Whether there is an element to read; always true while saving.
    bool HasChild(const ZString& name) const { return saving || item->FindSubItem(name); }
    // A list with one element of that name for each entry, filled or read by store(context, entry). Loading
    // replaces the list. Saving may write a copy of it later, so `store` refers to nothing of the caller's.
    template <typename List, typename Store>
    void Children(const ZString& name, List& list, Store store) const {
        if (saving) {
            while (ZXMLItem* old = item->FindSubItem(name)) old->Remove();
            return ZPostponedWriting::Run([parent = item, name, entries = list, store]() mutable {
                for (auto& entry : entries) store(Saving(*parent->AddSubItem(name)), entry);
            });
        }
        list.Clear();
        ZXmlChildIterator elements(*item, name);
        while (ZXMLItem* element = elements.Next()) {
            typename List::value_type entry{};
            store(Loading(*element), entry);
            list.Add(std::move(entry));
        }
    }

private:
    ZStoreContext(bool isSaving, ZXMLItem& target) : saving(isSaving), item(&target) {}
    ZStoreContext(bool isSaving, std::shared_ptr<ZXMLItem> ownRoot)
        : saving(isSaving), root(std::move(ownRoot)), item(root.get()) {}

    template <typename T>
    static bool IsSame(const T& a, const T& b) {
        if constexpr (std::is_floating_point_v<T>)
            return std::abs(a - b) < 1e-50;
        else
            return a == b;
    }

    template <typename T>
    void Write(const ZString& name, const T& value) const {
        if constexpr (std::is_enum_v<T>)
            item->SetAttribute(name, ZEnum<T>::GetName(value));
        else if constexpr (std::is_integral_v<T>)
            item->SetInt64Attribute(name, value);
        else
            WriteValue(name, value);
    }
    void WriteValue(const ZString& name, double value) const;
    void WriteValue(const ZString& name, float value) const;
    void WriteValue(const ZString& name, const ZString& value) const { item->SetAttribute(name, value); }
    void WriteValue(const ZString& name, ZColor value) const { item->SetAttribute(name, value.ToHexText()); }

    // Leaves the value alone when the text gives none.
    template <typename T>
    void Read(const ZString& text, T& value) const {
        if constexpr (std::is_same_v<T, bool>)
            value = text.ToInt64() != 0;
        else if constexpr (std::is_enum_v<T>)
            ZEnum<T>::Find(text, value);
        else if constexpr (std::is_integral_v<T>)
            value = static_cast<T>(std::clamp<int64_t>(text.ToInt64(), std::numeric_limits<T>::min(),
                                                       std::numeric_limits<T>::max()));
        else
            ReadValue(text, value);
        if constexpr (std::is_arithmetic_v<T>) {
            if (value < lowest) value = static_cast<T>(lowest);
            if (value > highest) value = static_cast<T>(highest);
        }
    }
    static void ReadValue(const ZString& text, double& value);
    static void ReadValue(const ZString& text, float& value);
    static void ReadValue(const ZString& text, ZString& value) { value = text; }
    static void ReadValue(const ZString& text, ZColor& value) { value = ZColor::ParseHex(text); }

    bool saving;
    std::shared_ptr<ZXMLItem> root;
    ZXMLItem* item;
    double lowest = -HUGE_VAL;
    double highest = HUGE_VAL;
};
