#include "plugin/parameters/parameter_adapters.h"

#include <algorithm>
#include <cmath>

#include "core/text/formatter.h"
#include "core/text/number.h"
#include "plugin/effect.h"
#include "values/format.h"
#include "values/rounding.h"

namespace {

// Maps a knob's position to the position in the range, and back.
double Bend(ZPluginParameterInfo::Curve curve, double way) {
    if (curve == ZPluginParameterInfo::Curve::Linear) return way;
    return curve == ZPluginParameterInfo::Curve::Square ? way * way : way * way * way * way;
}
double Unbend(ZPluginParameterInfo::Curve curve, double way) {
    if (curve == ZPluginParameterInfo::Curve::Linear) return way;
    const double root = std::sqrt(std::max(way, 0.0));
    return curve == ZPluginParameterInfo::Curve::Square ? root : std::sqrt(root);
}

// Truncates towards 0, but rounds almost whole values, since hosts store positions in single precision.
double TruncatePosition(double value, double range) {
    const double nearest = std::round(value);
    return std::abs(value - nearest) <= range * 1e-6 ? nearest : std::trunc(value);
}

}  // namespace

ZParameterMainBase::ZParameterMainBase(ZPluginParameterInfo& parameter, const ZString& section)
    : info(parameter) {
    sectionText = section;
    sortKey = parameter.sortKey;
}

double ZParameterMainBase::GetPosition(double value) const {
    const double range = info.maximum - info.minimum;
    if (!(range > 0)) return 0;
    return Unbend(info.curve, (value - info.minimum) / range);
}

double ZParameterMainBase::GetValueAt(double position) const {
    const double range = info.maximum - info.minimum;
    switch (info.type) {
        case Type::Integer:
            return TruncatePosition(info.minimum + range * position, range);
        case Type::Enumeration:
            return std::clamp(ZRoundHalfUp((range + 1) * position - 0.5), 0.0, std::max(range, 0.0));
        case Type::Switch:
        case Type::Group:
            return position >= 0.5;
        default:
            return info.minimum + range * Bend(info.curve, position);
    }
}

void ZParameterMainBase::SetParameter(int, double position, int flags) {
    const double value = GetValueAt(position);
    if (flags & ValueOnly && info.Has(ZPluginParameterInfo::Interpolating))
        info.interpolatedValue = value;
    else
        info.Set(value);
    OnChanged(flags);
}

double ZParameterMainBase::GetParameter(int) const {
    return info.groupSwitch ? info.IsOn() : GetPosition(info.value);
}

ZPluginParameterInfo::Type ZParameterMainBase::GetParameterType(int) const {
    return IsSwitch() ? Type::Switch : info.type;
}

ZString ZParameterMainBase::GetParameterName(int) const {
    return sectionText.IsEmpty() ? info.name : ZFormat("{0} ({1})", info.name, sectionText);
}

ZString ZParameterMainBase::GetParameterNameWithoutSection(int) const {
    return info.name;
}

ZString ZParameterMainBase::GetParameterSection(int) const {
    return ZJoinNames(info.group, sectionText);
}

ZString ZParameterMainBase::GetParameterID(int index) const {
    const ZString name = GetParameterName(index);
    return info.group.IsEmpty() ? name : info.group + " " + name;
}

ZString ZParameterMainBase::GetParameterValueName(int) const {
    return info.GetText(IsSwitch() ? info.IsOn() : info.value.Get());
}

ZString ZParameterMainBase::GetParameterValueNameFrom01(int, double position) const {
    return info.GetText(GetValueAt(position));
}

std::optional<double> ZParameterMainBase::ParseParameterValueName(int, const ZString& text) const {
    const std::optional<double> value = ReadValue(text);
    return value ? std::optional(GetPosition(*value)) : std::nullopt;
}

std::optional<double> ZParameterMainBase::ReadValue(const ZString& text) const {
    if (info.text) return info.text->read(info, text);
    if (IsSwitch()) return ZReadSwitch(text);
    if (info.type != Type::Enumeration) return ZReadTypedNumber(text);
    const int entry = info.FindEntry(text.Trim());
    return entry >= 0 ? std::optional(entry) : std::nullopt;
}

bool ZParameterMainBase::IsParameterInterpolated(int) const {
    return info.Has(ZPluginParameterInfo::Interpolated) &&
           (info.type == Type::Double || info.type == Type::Integer);
}

void ZParameterMainBase::SetParameterInterpolating(int, bool on) {
    if (on) {
        info.interpolatedValue = info.value.Get();
        info.With(ZPluginParameterInfo::Interpolating);
    } else {
        info.Without(ZPluginParameterInfo::Interpolating);
    }
}

bool ZParameterMainBase::IsRandomizable() const {
    return info.Has(ZPluginParameterInfo::Randomizable);
}

ZParameterBase::ZParameterBase(ZPlugin& owner, int index, const ZString& section)
    : ZParameterMainBase(*owner.info.parameters[index], section), effect(owner), recordIndex(index) {}

void ZParameterBase::OnChanged(int flags) {
    if (flags & ValueOnly) return;
    effect.OnParameterChange(recordIndex);
    if (info.Has(ZPluginParameterInfo::NeedsUpdate)) effect.info.flags.SetBits(ZPluginInfo::UpdatePending);
    plugin->NeedUpdateEditor(*this);
}

ZParameterBaseCustom::ZParameterBaseCustom(ZPluginParameterInfo& parameter, const ZString& section,
                                           std::function<void()> changeCallback)
    : ZParameterMainBase(parameter, section), changed(std::move(changeCallback)) {}

void ZParameterBaseCustom::OnChanged(int flags) {
    if (!(flags & ValueOnly)) plugin->NeedUpdateEditor(*this);
    if (changed) changed();
}
