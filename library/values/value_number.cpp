#include "values/value_number.h"

#include <algorithm>

#include "core/text/char_filter.h"
#include "core/text/formatter.h"
#include "core/text/number.h"
#include "values/rounding.h"
#include "values/store_context.h"

namespace {

// Arithmetic runs in doubles and cannot overflow; integers come back through here.
template <typename T>
T FromDouble(double value) {
    if constexpr (std::is_integral_v<T>)
        return ZTruncate<T>(value);
    else
        return static_cast<T>(value);
}

template <typename T>
T Saturate(int64_t value) {
    using Limits = std::numeric_limits<T>;
    return static_cast<T>(std::clamp<int64_t>(value, Limits::min(), Limits::max()));
}

bool HasDigit(const ZString& text) {
    for (int i = 0; i < text.Length(); ++i)
        if (ZCharFilter::IsDigit(text[i])) return true;
    return false;
}

// Nothing for "nan", "inf" and whatever else ends up in a file.
template <typename T>
std::optional<T> ReadStored(const ZString& text) {
    if (!HasDigit(text)) return std::nullopt;
    if constexpr (std::is_floating_point_v<T>) {
        return static_cast<T>(text.ToDouble());
    } else {
        int used = 0;
        const int64_t number = text.ToInt64(10, &used);
        return used ? std::optional(Saturate<T>(number)) : std::nullopt;
    }
}

}  // namespace

template <typename T>
ZValueNumber<T>::ZValueNumber(const ZValueRef<T>& where, T minimum, T maximum)
    : min(minimum), max(maximum), reference(where) {
    defaultValue = Get();
    ZValueNumber::Clamp();
    // The default is the number that the caller passed or, for a variable elsewhere, its clamped value.
    if (where.IsOutside()) defaultValue = Get();
    inc = FromDouble<T>((static_cast<double>(max) - static_cast<double>(min)) * 0.001);
    if (!(inc > 0)) inc = 1;
    maxinc = static_cast<T>(10 * inc);
}

template <typename T>
ZString ZValueNumber<T>::ToString() {
    if constexpr (std::is_integral_v<T>)
        return ZString::FromInteger(Get());
    else
        return ZString::FromDouble(Get(), 6);
}

template <typename T>
void ZValueNumber<T>::FromString(const ZString& text) {
    const bool assigned = reference.assigned;
    if constexpr (std::is_integral_v<T>)
        Write(static_cast<T>(text.ToInt64()));
    else
        Write(static_cast<T>(text.ToDouble()));
    reference.assigned = assigned;
}

template <typename T>
bool ZValueNumber<T>::ResetToDefault() {
    const bool changed = defaultValue != Get();
    WriteClamped(defaultValue);
    return changed;
}

template <typename T>
void ZValueNumber<T>::Store(ZXMLItem& item) {
    T value = Get();
    ZStoreContext::Saving(item).Value(name, value);
}

template <typename T>
void ZValueNumber<T>::Load(const ZXMLItem& item) {
    const ZString* text = item.FindAttribute(name);
    if (!text) {
        ResetToDefault();
    } else if (const std::optional<T> value = ReadStored<T>(*text)) {
        Write(*value);
    }
}

template <typename T>
void ZValueNumber<T>::LoadDefinition(ZXMLItem& element) {
    ZValue::LoadDefinition(element);
    const ZStoreContext definition = ZStoreContext::Loading(element);
    definition.LoadValue("min", min);
    definition.LoadValue("max", max);
    const bool hasDefault = definition.LoadValue("default", defaultValue);
    if (hasDefault) Write(defaultValue);
    T value{};
    if (definition.LoadValue("value", value)) {
        Write(value);
        if (!hasDefault) defaultValue = value;
    }
    definition.LoadValue("inc", inc);
    if (!definition.LoadValue("maxinc", maxinc)) maxinc = std::max(maxinc, inc);
    definition.LoadValue("format", format);
}

template <typename T>
bool ZValueNumber<T>::ParseDisplayText(const ZString& text) {
    const std::optional<T> value = ReadNumber(text);
    return value && WriteClamped(*value);
}

template <typename T>
void ZValueNumber<T>::Clamp() {
    const T value = Get();
    if (const T limited = Limit(value); limited != value) Write(limited);
}

template <typename T>
bool ZValueNumber<T>::StepBy(int steps, int coarseness) {
    double factor = std::exp2(coarseness);
    if constexpr (std::is_integral_v<T>) factor = std::trunc(factor);
    const double size = std::min<double>(inc * factor, maxinc);
    return WriteClamped(FromDouble<T>(Get() + steps * size));
}

template <typename T>
bool ZValueNumber<T>::Step(int steps) {
    // A whole number moves by one step, however far the wheel was turned.
    if constexpr (std::is_integral_v<T>) steps = std::clamp(steps, -1, 1);
    return WriteClamped(FromDouble<T>(Get() + steps * static_cast<double>(inc)));
}

template <typename T>
double ZValueNumber<T>::GetNormalized() {
    if (min == max) return 0;
    const double start = static_cast<double>(min);
    return std::clamp((Get() - start) / (max - start), 0.0, 1.0);
}

template <typename T>
bool ZValueNumber<T>::SetNormalized(double position) {
    const T value = GetValueAt(position);
    const bool changed = std::isfinite(value) && value != Get();
    WriteClamped(value);
    return changed;
}

template <typename T>
int ZValueNumber<T>::GetValueCount() {
    return ZTruncate<int>(std::floor(static_cast<double>(max)) - std::ceil(static_cast<double>(min)) + 1);
}

template <typename T>
ZString ZValueNumber<T>::FormatNumber(T value) const {
    return ZFormat(format, value);
}

template <typename T>
std::optional<T> ZValueNumber<T>::ReadNumber(const ZString& text) const {
    if constexpr (std::is_integral_v<T>) {
        const std::optional<int64_t> number = ZReadTypedInteger(text);
        return number ? std::optional(Saturate<T>(*number)) : std::nullopt;
    } else {
        return ZReadTypedNumber(text);
    }
}

template <typename T>
T ZValueNumber<T>::GetValueAt(double position) const {
    const double start = static_cast<double>(min);
    double distance = (max - start) * position;
    if constexpr (std::is_integral_v<T>) distance = std::trunc(distance + 0.5);
    return FromDouble<T>(start + distance);
}

template <typename T>
T ZValueNumber<T>::Limit(T value) const {
    return std::max(std::min(value, max), min);
}

template <typename T>
void ZValueNumber<T>::Write(T value) {
    if (std::isfinite(value)) reference.Set(value);
}

template <typename T>
bool ZValueNumber<T>::WriteClamped(T value) {
    const T before = Get();
    // Clamped before it is assigned: another thread may read the variable at any moment.
    if (std::isfinite(value))
        Write(Limit(value));
    else
        Clamp();
    return Get() != before;
}

template class ZValueNumber<double>;
template class ZValueNumber<float>;
template class ZValueNumber<int16_t>;
template class ZValueNumber<int32_t>;
template class ZValueNumber<int64_t>;
