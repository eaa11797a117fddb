#pragma once

#include <optional>

#include "values/value.h"
#include "values/value_ref.h"

// A number in a range. It is shown through a template that begins with it, such as "{+0.2} dB", and typed as
// a number; values in audio units (unit_values.h) replace the two functions for that. The owner may change
// the fields of the range at any time.
template <typename T>
class ZValueNumber : public ZValue {
public:
    // The value is brought into the range and becomes the default.
    ZValueNumber(const ZValueRef<T>& where, T minimum, T maximum);

    T Get() const { return reference.Get(); }

    ZString ToString() override;
    void FromString(const ZString& text) override;
    bool ResetToDefault() override;
    void Store(ZXMLItem& item) override;
    void Load(const ZXMLItem& item) override;
    void LoadDefinition(ZXMLItem& element) override;
    ZString FormatValue() override { return FormatNumber(Get()); }
    ZContent GetDisplayTextFrom01(double position) override { return FormatNumber(GetValueAt(position)); }
    bool ParseDisplayText(const ZString& text) override;
    void Clamp() override;
    bool StepBy(int steps, int coarseness) override;
    bool Step(int steps) override;
    double GetNormalized() override;
    bool SetNormalized(double position) override;
    int GetValueCount() override;

    T min;
    T max;
    T inc;     // one step
    T maxinc;  // the largest step of StepBy
    T defaultValue;
    ZString format = "{0}";
    ZValueRef<T> reference;

protected:
    virtual ZString FormatNumber(T value) const;
    // Nothing when the text names no value.
    virtual std::optional<T> ReadNumber(const ZString& text) const;
    virtual T GetValueAt(double position) const;
    // The nearest number that the value may have.
    virtual T Limit(T value) const;

private:
    // Writing ignores a number that is not finite.
    void Write(T value);
    bool WriteClamped(T value);
};

extern template class ZValueNumber<double>;
extern template class ZValueNumber<float>;
extern template class ZValueNumber<int16_t>;
extern template class ZValueNumber<int32_t>;
extern template class ZValueNumber<int64_t>;
