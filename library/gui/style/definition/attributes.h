#pragma once

#include <algorithm>
#include <climits>

#include "core/content/color.h"
#include "gui/controls/markup/attributes.h"

// The attributes of one element of a style's definition. Reading into a variable leaves it alone when the
// attribute is absent, which is how defaults and inherited values come about. Except for whole numbers, an
// empty text counts as absent.
class ZStyleAttributes {
public:
    explicit ZStyleAttributes(const ZXMLItem& definitionElement) : element(definitionElement) {}

    // Keeps the low bits of a number that is too large for the variable.
    template <std::integral T>
    void Read(const ZString& name, T& value) const {
        if (const auto number = ZFindAttribute<int64_t>(element, name))
            value = static_cast<T>(std::clamp(*number, -Largest, Largest));
    }
    template <std::floating_point T>
    void Read(const ZString& name, T& value) const {
        if (const ZString text = element.GetAttribute(name); !text.IsEmpty())
            value = static_cast<T>(std::clamp<double>(text.ToDouble(), -Largest, Largest));
    }
    template <typename T>
    requires std::is_enum_v<T>
    void Read(const ZString& name, T& value) const {
        if (const ZString text = element.GetAttribute(name); !text.IsEmpty()) value = ZEnum<T>::Parse(text);
    }
    void Read(const ZString& name, ZColor& value) const {
        if (const ZString text = element.GetAttribute(name); !text.IsEmpty()) value = ZColor::ParseHex(text);
    }

    template <typename T>
    T Get(const ZString& name, T value) const {
        Read(name, value);
        return value;
    }
    int GetRequiredInteger(const ZString& name) const {
        element.GetRequiredAttribute(name);
        return Get(name, 0);
    }

private:
    // Larger than any real size or factor, but small enough for products of two to fit an int.
    static constexpr int64_t Largest = 30000;

    const ZXMLItem& element;
};

// Rounds towards zero.
inline int ZScaleSize(int size, double factor) {
    return static_cast<int>(std::clamp<double>(size * factor, INT_MIN, INT_MAX));
}
