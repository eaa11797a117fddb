#include "values/unit_values.h"

#include <algorithm>

#include "core/text/formatter.h"
#include "values/rounding.h"
#include "values/store_context.h"

ZValueStepDouble::ZValueStepDouble(const ZValueRef<double>& where, double multiplesOf, double minimum,
                                   double maximum)
    : ZValueNumber(where, minimum, maximum), step(multiplesOf) {
    inc = step;
    maxinc = std::max(10 * step, step);
}

void ZValueStepDouble::LoadDefinition(ZXMLItem& element) {
    ZValueNumber::LoadDefinition(element);
    ZStoreContext::Loading(element).LoadValue("step", step);
}

double ZValueStepDouble::Limit(double value) const {
    return ZValueNumber::Limit(step > 0 ? ZRoundHalfUp(value * (1 / step)) * step : value);
}

ZValueFrequency::ZValueFrequency(const ZValueRef<double>& where, double minimum, double maximum)
    : ZValueUnit(where, minimum, maximum) {
    inc = 1;
    maxinc = 100;
}

double ZValueFrequency::GetNormalized() {
    if (min == max) return 1;
    if (Get() <= 0) return 0;
    return std::log10(Get() / min) / std::log10(max / min);
}

double ZValueFrequency::GetValueAt(double position) const {
    return min * std::pow(max / min, position);
}

ZContent ZValueFrequencyLinear::GetDisplayTextFrom01(double position) {
    return ZFormat(format, GetValueAt(position));
}

ZValueGain::ZValueGain(const ZValueRef<double>& where, double minimum, double maximum)
    : ZValueNumber(where, minimum, maximum) {
    format = "{+0.2} dB";
}

ZValuePitch::ZValuePitch(const ZValueRef<double>& where, double minimum, double maximum)
    : ZValueNumber(where, minimum, maximum) {
    format = "{0;+.02}";
    inc = 0.1;
    maxinc = 1;
}
