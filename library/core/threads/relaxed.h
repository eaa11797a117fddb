#pragma once

#include <atomic>

// A relaxed atomic, for a number or flag that one thread writes while others read it: nothing is implied
// about the order of several accesses. Behaves like the plain value; copying copies the value.
template <typename T>
class ZRelaxed {
public:
    constexpr ZRelaxed(T initial = T()) noexcept : value(initial) {}
    ZRelaxed(const ZRelaxed& other) noexcept : value(other.Get()) {}
    ZRelaxed& operator=(const ZRelaxed& other) noexcept { return *this = other.Get(); }
    ZRelaxed& operator=(T newValue) noexcept {
        value.store(newValue, std::memory_order_relaxed);
        return *this;
    }
    T Get() const noexcept { return value.load(std::memory_order_relaxed); }
    operator T() const noexcept { return Get(); }

    // Change some bits of flags and keep those that another thread changes at the same time. What a thread
    // has written before it sets bits is visible to the thread that clears them.
    void SetBits(T bits) noexcept { value.fetch_or(bits, std::memory_order_acq_rel); }
    void ClearBits(T bits) noexcept { value.fetch_and(~bits, std::memory_order_acq_rel); }

private:
    std::atomic<T> value;
};
