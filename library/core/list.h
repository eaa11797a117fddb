#pragma once

#include <algorithm>
#include <bit>
#include <functional>
#include <iterator>
#include <utility>
#include <vector>

#include "core/exception.h"

// Binary search between two inclusive indices of a sorted array; compare(element, key) is negative, 0 or
// positive. -1 when absent.
template <typename Elements, typename Key, typename Compare>
int ZFindSorted(const Elements& elements, int first, int last, const Key& key, Compare compare) {
    while (first <= last) {
        const int middle = first + (last - first) / 2;
        const int order = compare(elements[middle], key);
        if (order == 0) return middle;
        if (order < 0)
            first = middle + 1;
        else
            last = middle - 1;
    }
    return -1;
}

// The growable array of the library: a std::vector with the library's habits (clamped inserts, checked
// removal). Lists that own objects hold std::unique_ptr. Up to ExactUpTo elements the capacity is exact,
// beyond that it doubles.
template <typename T, int ExactUpTo = 2>
class ZList : public std::vector<T> {
    using Base = std::vector<T>;

public:
    using Base::Base;

    int Count() const { return static_cast<int>(Base::size()); }
    bool IsEmpty() const { return Base::empty(); }
    T& operator[](int index) { return Base::data()[index]; }
    const T& operator[](int index) const { return Base::data()[index]; }

    int Add(T item) {
        Grow(Count() + 1);
        Base::push_back(std::move(item));
        return Count();
    }
    // The index is clamped; answers the index used.
    int InsertAt(int index, T item) {
        index = std::clamp(index, 0, Count());
        Grow(Count() + 1);
        Base::insert(Base::begin() + index, std::move(item));
        return index;
    }
    // Before the first element that is not smaller; compare(element, item) is negative, 0 or positive.
    template <typename Compare>
    int InsertSorted(T item, Compare compare) {
        int index = 0;
        while (index < Count() && compare((*this)[index], item) < 0) ++index;
        return InsertAt(index, std::move(item));
    }
    void RemoveAt(int index) { TakeAt(index); }
    // Removes the element and hands it to the caller.
    T TakeAt(int index) {
        if (index < 0 || index >= Count()) throw ZException("Index out of range.");
        T item = std::move((*this)[index]);
        Base::erase(Base::begin() + index);
        return item;
    }
    // Only shrinks.
    void Truncate(int count) {
        count = std::max(count, 0);
        if (count < Count()) Base::erase(Base::begin() + count, Base::end());
    }
    void SetCount(int count) { Base::resize(static_cast<size_t>(std::max(count, 0))); }
    void Clear() { Base().swap(*this); }
    // Moves every element to the end of the target.
    void MoveAppend(ZList& target) {
        if (&target == this) return;
        if (target.IsEmpty()) Base::swap(target);
        target.insert(target.end(), std::make_move_iterator(Base::begin()),
                      std::make_move_iterator(Base::end()));
        Clear();
    }
    void Reverse() { std::reverse(Base::begin(), Base::end()); }

    // The first element of that name, without regard to case and accents; -1 when absent. The name is a field
    // or a method: FindByName("gain", &ZAttribute::name).
    template <typename Name>
    int FindByName(const ZString& text, Name name) const {
        for (int i = 0; i < Count(); ++i)
            if (std::invoke(name, (*this)[i]).EqualsNoCase(text)) return i;
        return -1;
    }
    template <typename Key, typename Compare>
    int FindSorted(int first, int last, const Key& key, Compare compare) const {
        return ZFindSorted(*this, first, last, key, compare);
    }
    template <typename Key, typename Compare>
    int FindSorted(const Key& key, Compare compare) const {
        return ZFindSorted(*this, 0, Count() - 1, key, compare);
    }
    // Between two inclusive indices, or all; compare(a, b) is negative, 0 or positive. Equal elements keep
    // their order.
    template <typename Compare>
    void Sort(int first, int last, Compare compare) {
        if (first >= last) return;
        std::stable_sort(Base::begin() + first, Base::begin() + last + 1,
                         [&](const T& a, const T& b) { return compare(a, b) < 0; });
    }
    template <typename Compare>
    void Sort(Compare compare) {
        Sort(0, Count() - 1, compare);
    }

private:
    void Grow(int count) {
        if (count <= static_cast<int>(Base::capacity())) return;
        Base::reserve(count <= ExactUpTo ? count : std::bit_ceil(static_cast<unsigned>(count)));
    }
};
