#pragma once

#include <concepts>
#include <utility>

#include "core/threads/relaxed.h"

// Where a setting lives: in the reference itself, or in a variable elsewhere, which is then edited in place
// and must outlive the reference. A null pointer means the reference itself.
template <typename T>
struct ZValueRef {
    ZValueRef() = default;
    template <std::convertible_to<T> Initial>
    ZValueRef(Initial initial) : own(static_cast<T>(std::move(initial))), assigned(true) {}
    ZValueRef(T* variable) : target(variable) {}
    // A variable that another thread, mostly the audio thread, reads at the same time.
    ZValueRef(ZRelaxed<T>* variable) : sharedTarget(variable) {}

    bool IsOutside() const { return target || sharedTarget; }
    T Get() const {
        if (sharedTarget) return sharedTarget->Get();
        return target ? *target : own;
    }
    // Counts as assigned also when the value stays the same; the variable is written only when it changes.
    void Set(T value) {
        assigned = true;
        if (value == Get()) return;
        if (sharedTarget)
            *sharedTarget = value;
        else
            (target ? *target : own) = value;
    }

    T own{};
    T* target = nullptr;
    ZRelaxed<T>* sharedTarget = nullptr;
    bool assigned = false;
};
