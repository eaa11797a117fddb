#pragma once

#include "values/format.h"
#include "values/shapes.h"
#include "values/value_number.h"

// Numbers in audio units. Most kinds are a number with another way to be shown and read: one line each.
template <ZString (*Format)(double), std::optional<double> (*Read)(const ZString&),
          typename Base = ZValueNumber<double>>
class ZValueUnit : public Base {
public:
    using Base::Base;

protected:
    ZString FormatNumber(double value) const override { return Format(value); }
    std::optional<double> ReadNumber(const ZString& text) const override { return Read(text); }
};

// A number that is rounded to multiples of a step.
class ZValueStepDouble : public ZValueNumber<double> {
public:
    ZValueStepDouble(const ZValueRef<double>& where, double multiplesOf, double minimum, double maximum);
    void LoadDefinition(ZXMLItem& element) override;

    double step;

protected:
    double Limit(double value) const override;
};

using ZValuePercents = ZValueUnit<ZFormatPercents, ZReadPercents>;                        // 1 = 100%
using ZValueStepPercents = ZValueUnit<ZFormatPercents, ZReadPercents, ZValueStepDouble>;  // 1 = 100%
using ZValueVolume = ZValueUnit<ZFormatVolume, ZReadVolume>;                              // linear gain
using ZValueTimeMS = ZValueUnit<ZFormatTimeMS, ZReadTimeMS>;                              // seconds
using ZValueDegreesFrom01 = ZValueUnit<ZFormatDegrees, ZReadDegrees>;                     // 1 = a full turn
using ZValueFrequencyLog = ZValueUnit<ZFormatFrequencyLog, ZReadFrequencyLog>;            // log10 of hertz

// Hertz on a logarithmic knob.
class ZValueFrequency : public ZValueUnit<ZFormatFrequency, ZReadFrequency> {
public:
    ZValueFrequency(const ZValueRef<double>& where, double minimum, double maximum);
    // The place in the range is not limited to 0..1. It is 1 when the range is empty.
    double GetNormalized() override;

protected:
    double GetValueAt(double position) const override;
};

// Hertz on a linear knob. GetDisplayTextFrom01 answers the plain number.
class ZValueFrequencyLinear : public ZValueUnit<ZFormatFrequency, ZReadFrequency> {
public:
    using ZValueUnit::ZValueUnit;
    ZContent GetDisplayTextFrom01(double position) override;
};

// -1 (left) to 1 (right). GetDisplayTextFrom01 rounds to single precision.
class ZValuePan : public ZValueUnit<ZFormatPan, ZReadPan> {
public:
    using ZValueUnit::ZValueUnit;
    ZContent GetDisplayTextFrom01(double position) override {
        return ZFormatPan(static_cast<float>(GetValueAt(position)));
    }
};

// A position among the signal generator's shapes. GetDisplayTextFrom01 covers all, whatever the range.
class ZValueSignalGeneratorShape : public ZValueUnit<ZFormatShape, ZReadShape> {
public:
    using ZValueUnit::ZValueUnit;
    ZContent GetDisplayTextFrom01(double position) override { return ZFormatShape(ZLastShape * position); }
};

// Decibels.
class ZValueGain : public ZValueNumber<double> {
public:
    ZValueGain(const ZValueRef<double>& where, double minimum, double maximum);
};

// A ratio of frequencies.
class ZValuePitch : public ZValueNumber<double> {
public:
    ZValuePitch(const ZValueRef<double>& where, double minimum, double maximum);
};
