#include "values/value_scale.h"

#include <algorithm>
#include <cmath>

ZContent ZValueScale::GetDisplayTextFrom01(double position) {
    return inner.GetDisplayTextFrom01(std::pow(position, power));
}

bool ZValueScale::Step(int steps) {
    return SetNormalized(std::clamp(GetNormalized() + steps * 0.001, 0.0, 1.0));
}

double ZValueScale::GetNormalized() {
    return std::pow(inner.GetNormalized(), 1.0 / power);
}

bool ZValueScale::SetNormalized(double position) {
    return inner.SetNormalized(std::pow(position, power));
}
