#pragma once

#include <array>
#include <span>
#include <type_traits>
#include <unordered_map>

#include "core/exception.h"
#include "core/text/formatter.h"

// Enumerations are known outside by the names of their members: markup, presets, settings and editors hold
// "Full range", never 1. An enumeration gets its names where it is declared:
//
//     enum class ZCheckBoxState { Off, On, Grayed };
//     template <> inline constexpr auto ZEnumNames<ZCheckBoxState> = std::array{"off", "on", "grayed"};
//
// and is then written with ZEnum<T>::GetName and read with ZEnum<T>::Parse.
template <typename T>
inline constexpr auto ZEnumNames = std::array<const char*, 0>{};

// The member that an empty or unknown name stands for.
template <typename T>
inline constexpr T ZEnumFallback = T{};

// The enumeration's name in the exception for an unknown member; null where unknown names are allowed.
template <typename T>
inline constexpr const char* ZEnumStrictName = nullptr;

// Finds the position of a name without regard to case.
class ZEnumNameIndex {
public:
    explicit ZEnumNameIndex(std::span<const char* const> names);
    // -1 when absent.
    int Find(const ZString& text) const;

private:
    struct Hash {
        size_t operator()(const ZString& text) const { return text.HashNoCase(); }
    };
    struct Equal {
        bool operator()(const ZString& a, const ZString& b) const { return a.EqualsNoCase(b); }
    };
    std::unordered_map<ZString, int, Hash, Equal> positions;
};

template <typename T>
struct ZEnum {
    static constexpr int Count = static_cast<int>(ZEnumNames<T>.size());
    static_assert(Count > 0, "the enumeration has no names");

    // Empty for a value that is no member.
    static ZString GetName(T value) {
        const auto index = static_cast<size_t>(value);
        return index < ZEnumNames<T>.size() ? ZString(ZEnumNames<T>[index]) : ZString();
    }
    // Leaves the value alone when the text names no member.
    static bool Find(const ZString& text, T& value) {
        // Never destroyed: threads may still read names while the process ends.
        static const auto& index = *new const ZEnumNameIndex(ZEnumNames<T>);
        const int position = index.Find(text);
        if (position < 0) return false;
        value = static_cast<T>(position);
        return true;
    }
    static T Parse(const ZString& text) {
        T value = ZEnumFallback<T>;
        const bool found = text.IsEmpty() || Find(text, value);
        if (!found && ZEnumStrictName<T>)
            throw ZException(
                ZFormat("Invalid {0} identifier to parse ({1}).", ZString(ZEnumStrictName<T>), text));
        return value;
    }
};
