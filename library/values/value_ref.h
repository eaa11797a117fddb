#pragma once

#include <concepts>
#include <utility>

#include "core/threads/relaxed.h"
#include "values/rounding.h"

// Where a setting lives: in the reference itself, or in a variable elsewhere, which is then edited in place
// and must outlive the reference. A null pointer means the reference itself.
template <typename T>
struct ZValueRef {
    ZValueRef() = default;
    template <std::convertible_to<T> Initial>
    requires(!std::is_pointer_v<Initial>) ZValueRef(Initial initial)
        : own(static_cast<T>(std::move(initial))), assigned(true) {}
    ZValueRef(T* variable) : target(variable) {}
    // A variable that another thread, mostly the audio thread, reads at the same time.
    ZValueRef(ZRelaxed<T>* variable) : sharedTarget(variable) {}
    // A switch or a whole number that is stored as a double, as an effect's parameters are.
    ZValueRef(ZRelaxed<double>* variable) requires std::integral<T> : realTarget(variable) {}

    bool IsOutside() const { return target || sharedTarget || realTarget; }
    T Get() const {
        if constexpr (std::same_as<T, bool>) {
            if (realTarget) return realTarget->Get() != 0;
        } else if constexpr (std::integral<T>) {
            if (realTarget) return ZTruncate<T>(realTarget->Get());
        }
        if (sharedTarget) return sharedTarget->Get();
        return target ? *target : own;
    }
    // Counts as assigned also when the value stays the same; the variable is written only when it changes.
    void Set(T value) {
        assigned = true;
        if (value == Get()) return;
        if constexpr (std::integral<T>) {
            if (realTarget) {
                *realTarget = static_cast<double>(value);
                return;
            }
        }
        if (sharedTarget)
            *sharedTarget = value;
        else
            (target ? *target : own) = value;
    }
    // Binds to the variable of `other` or, without one, calls Set with the value that was assigned to
    // `other`. Without either, this reference returns to its own value. Answers whether anything has changed.
    bool Adopt(const ZValueRef& other) {
        if (!other.IsOutside() && other.assigned) {
            const bool changed = !(other.own == Get());
            Set(other.own);
            return changed;
        }
        const bool changed =
            target != other.target || sharedTarget != other.sharedTarget || realTarget != other.realTarget;
        target = other.target;
        sharedTarget = other.sharedTarget;
        realTarget = other.realTarget;
        return changed;
    }

    T own{};
    T* target = nullptr;
    ZRelaxed<T>* sharedTarget = nullptr;
    ZRelaxed<double>* realTarget = nullptr;
    bool assigned = false;
};
