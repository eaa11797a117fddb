#pragma once

#include <utility>

// Gives a variable another value until the end of the scope, however that is left.
template <typename T>
class ZScopedValue {
public:
    ZScopedValue(T& target, std::type_identity_t<T> value)
        : variable(target), saved(std::exchange(target, std::move(value))) {}
    ~ZScopedValue() { variable = std::move(saved); }
    ZScopedValue(const ZScopedValue&) = delete;
    ZScopedValue& operator=(const ZScopedValue&) = delete;

private:
    T& variable;
    T saved;
};
