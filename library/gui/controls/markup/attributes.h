#pragma once

#include <optional>
#include <type_traits>

#include "core/xml/xml_item.h"
#include "values/enum.h"

// None for a text without a number, such as "nan", and for one that is too large.
std::optional<double> ZReadFiniteNumber(const ZString& text);

// An attribute of markup or of a saved state as a text, a member of an enumeration, a number or a switch. A
// switch is a whole number: the word "true" is 0. A real number that is not finite counts as absent.
template <typename T>
std::optional<T> ZFindAttribute(const ZXMLItem& element, const ZString& name) {
    const ZString* const found = element.FindAttribute(name);
    if (!found) return std::nullopt;
    const ZString& text = *found;
    if constexpr (std::is_same_v<T, ZString>)
        return text;
    else if constexpr (std::is_enum_v<T>)
        return ZEnum<T>::Parse(text);
    else if constexpr (std::is_floating_point_v<T>)
        return ZReadFiniteNumber(text);
    else
        return static_cast<T>(text.ToInt64());
}

// Leaves the variable alone, and answers false, when the attribute is absent.
template <typename T>
bool ZReadAttribute(const ZXMLItem& element, const ZString& name, T& variable) {
    const std::optional<T> value = ZFindAttribute<T>(element, name);
    if (value) variable = *value;
    return value.has_value();
}
