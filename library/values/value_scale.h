#pragma once

#include <memory>

#include "values/value.h"

// Makes another value's knob non-linear, so that small settings get more room: half-way on the knob is a
// quarter of the value's range with power 2, a sixteenth with power 4. Everything else is the inner value's.
class ZValueScale : public ZValue {
public:
    // The inner value outlives the scale.
    ZValueScale(ZValue& innerValue, int knobPower) : inner(innerValue), power(knobPower) {}
    ZValueScale(std::unique_ptr<ZValue> innerValue, int knobPower)
        : owned(std::move(innerValue)), inner(*owned), power(knobPower) {}

    ZString ToString() override { return inner.ToString(); }
    void FromString(const ZString& text) override { inner.FromString(text); }
    bool ResetToDefault() override { return inner.ResetToDefault(); }
    void Store(ZXMLItem& item) override { inner.Store(item); }
    void Load(const ZXMLItem& item) override { inner.Load(item); }
    void LoadDefinition(ZXMLItem& element) override { inner.LoadDefinition(element); }
    ZString GetDisplayText() override { return inner.GetDisplayText(); }
    ZString FormatValue() override { return inner.GetDisplayText(); }
    ZContent GetDisplayTextFrom01(double position) override;
    bool SetFromDisplayText(const ZString& text) override { return inner.SetFromDisplayText(text); }
    bool ParseDisplayText(const ZString& text) override { return inner.SetFromDisplayText(text); }
    void Clamp() override { inner.Clamp(); }
    bool StepBy(int steps, int coarseness) override { return inner.StepBy(steps, coarseness); }
    // One step is a thousandth of the knob's range.
    bool Step(int steps) override;
    double GetNormalized() override;
    bool SetNormalized(double position) override;
    int GetValueCount() override { return inner.GetValueCount(); }
    ZContent GetIndexText(int index) override { return inner.GetIndexText(index); }
    bool SetIndex(int index) override { return inner.SetIndex(index); }

private:
    std::unique_ptr<ZValue> owned;
    ZValue& inner;
    int power;
};

template <int Power>
class ZValueScalePower : public ZValueScale {
public:
    explicit ZValueScalePower(ZValue& innerValue) : ZValueScale(innerValue, Power) {}
    explicit ZValueScalePower(std::unique_ptr<ZValue> innerValue)
        : ZValueScale(std::move(innerValue), Power) {}
};
using ZValueScaleSqr = ZValueScalePower<2>;
