#pragma once

#include <concepts>
#include <memory>

#include "values/value.h"

// How a control holds its value. A std::unique_ptr makes the control the owner; a plain pointer refers to a
// value that must exist for as long as the control uses it.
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
    // For code that goes on after a wait: expires when the control is destroyed or gets another value.
    std::weak_ptr<ZValue> Watch() const { return value; }

private:
    std::shared_ptr<ZValue> value;
};
