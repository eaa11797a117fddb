#pragma once

#include <concepts>
#include <memory>

#include "values/value.h"

// How a control holds its value. A std::unique_ptr hands the value over; a plain pointer only lends one that
// outlives the control or is replaced before it ends.
class ZValueHandle {
public:
    ZValueHandle() = default;
    ZValueHandle(std::nullptr_t) {}
    ZValueHandle(ZValue* lent) : value(lent, [](ZValue*) {}) {}
    template <std::derived_from<ZValue> Value>
    ZValueHandle(std::unique_ptr<Value> owned) : value(std::move(owned)) {}
    ZValueHandle(ZValueHandle&&) = default;
    ZValueHandle& operator=(ZValueHandle&&) = default;

    ZValue* Get() const { return value.get(); }
    ZValue* operator->() const { return Get(); }
    explicit operator bool() const { return Get() != nullptr; }
    // For whoever waits: expires when the control ends or gets another value.
    std::weak_ptr<ZValue> Watch() const { return value; }

private:
    std::shared_ptr<ZValue> value;
};
