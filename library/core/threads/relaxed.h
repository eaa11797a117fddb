#pragma once

#include <atomic>

// A number or flag that one thread writes while others read it: every access is whole, and no order between
// several of them is implied. Behaves like the plain value; copying copies the value.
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

    // Change some bits of flags and keep those that another thread changes at the same time. What was written
    // before bits are set is seen by whoever clears them.
    void SetBits(T bits) noexcept { value.fetch_or(bits, std::memory_order_acq_rel); }
    void ClearBits(T bits) noexcept { value.fetch_and(~bits, std::memory_order_acq_rel); }

private:
    std::atomic<T> value;
};
