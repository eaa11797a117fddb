#include "plugin/parameters/automation_adapter.h"

#include <algorithm>

#include "core/globals.h"
#include "core/text/number.h"

ZString ZJoinNames(const ZString& group, const ZString& name) {
    if (group.IsEmpty() || name.IsEmpty()) return group + name;
    return group + " - " + name;
}

ZString ZAutomationAdapter::GetParameterID(int index) const {
    const ZString section = GetParameterSection(index);
    const ZString name = GetParameterName(index);
    return section.IsEmpty() ? name : section + " " + name;
}

std::optional<double> ZAutomationAdapter::ParseParameterValueName(int, const ZString& text) const {
    return ZReadTypedNumber(text);
}

void ZAutomationAdapter::Randomize(double amount) {
    if (!IsRandomizable()) return;
    for (int index = 0; index < count; ++index) {
        const double random = ZRandom::Global().NextUnit();
        const double value =
            amount < 1 ? std::clamp(GetParameter(index) + (random - 0.5) * 2 * amount, 0.0, 1.0) : random;
        SetParameter(index, value, ValueOnly);
    }
}

void ZAutomationAdapter::SendAllAutomation() {
    for (int index = 0; index < count; ++index)
        plugin->SendAutomation(firstIndex + index, GetParameter(index));
}
