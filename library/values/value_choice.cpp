#include "values/value_choice.h"

#include <algorithm>

#include "values/rounding.h"

bool ZValueChoice::ResetToDefault() {
    const bool changed = SetIndex(defaultIndex);
    Clamp();
    return changed;
}

void ZValueChoice::Load(const ZXMLItem& item) {
    ZValue::Load(item);
    Clamp();
}

bool ZValueChoice::ParseDisplayText(const ZString& text) {
    const std::optional<int> index = FindItem(text);
    return index && SetIndex(*index);
}

void ZValueChoice::Clamp() {
    const int index = Limit(GetIndex());
    if (index != GetIndex()) WriteIndex(index);
}

bool ZValueChoice::StepBy(int steps, int /*coarseness*/) {
    return SetIndex(Limit(int64_t{GetIndex()} + steps));
}

double ZValueChoice::GetNormalized() {
    const int last = GetValueCount() - 1;
    return last > 0 ? static_cast<double>(GetIndex()) / last : 0;
}

bool ZValueChoice::SetNormalized(double position) {
    const int index = GetIndexAt(position);
    const bool changed = index != GetIndex();
    // Clamped before it is written: another thread may use the variable as an index at any moment.
    WriteIndex(Limit(index));
    return changed;
}

bool ZValueChoice::SetIndex(int index) {
    const bool changed = index != GetIndex();
    WriteIndex(index);
    return changed;
}

void ZValueChoice::TakeDefault() {
    defaultIndex = Limit(GetIndex());
    WriteIndex(defaultIndex);
}

int ZValueChoice::GetIndexAt(double position) {
    return ZTruncate<int>((GetValueCount() - 1) * position + 0.5);
}

int ZValueChoice::Limit(int64_t index) {
    return static_cast<int>(std::clamp<int64_t>(index, 0, std::max(GetValueCount() - 1, 0)));
}
