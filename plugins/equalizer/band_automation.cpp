#include "plugins/equalizer/band_automation.h"

#include <algorithm>
#include <cmath>

#include "core/text/formatter.h"
#include "core/text/number.h"
#include "values/format.h"
#include "values/rounding.h"

namespace {

using Band = ZEqualizerBase::BandPoint;

template <ZRelaxed<double> Band::*Field>
double Get(const Band& band) {
    return band.*Field;
}
template <ZRelaxed<double> Band::*Field>
void Set(Band& band, double value) {
    band.*Field = value;
}

ZString ShowGain(double value) {
    return ZFormat("{+0.2} dB", value);
}
ZString ShowSemitones(double value) {
    return ZFormat("{0.02}", value);
}

ZString ShowQ(double value) {
    return ZString::FromDouble(ZEqualizerBase::GetQ(value), 6);
}

double GetType(const Band& band) {
    return static_cast<int>(band.type.Get());
}
void SetType(Band& band, double value) {
    band.type = static_cast<ZFilterType>(ZRoundHalfUp(value));
}
ZString ShowType(double value) {
    return ZEqualizerBase::GetTypeText(static_cast<ZFilterType>(ZRoundHalfUp(value)), 0);
}
std::optional<double> ReadType(const ZString& text) {
    for (int order = 0; order <= Band::MaxOrder; ++order)
        for (int type = 0; type < ZEnum<ZFilterType>::Count; ++type)
            if (text.EqualsNoCase(ZEqualizerBase::GetTypeText(static_cast<ZFilterType>(type), order)))
                return type;
    return std::nullopt;
}

struct Setting {
    const char* name;
    double minimum, maximum;
    ZRelaxed<double> Band::*interpolated;  // null for a setting that jumps
    double (*get)(const Band&);
    void (*set)(Band&, double);
    ZString (*show)(double);
    std::optional<double> (*read)(const ZString&);

    double GetValue(double position) const { return minimum + position * (maximum - minimum); }
    double GetPosition(double value) const {
        return std::clamp((value - minimum) / (maximum - minimum), 0.0, 1.0);
    }
};

constexpr Setting Settings[] = {
    {"Enable ", 0, 1, nullptr, [](const Band& band) -> double { return band.enabled; },
     [](Band& band, double value) { band.enabled = value >= 0.5; }, ZFormatSwitch, ZReadSwitch},
    {"Frequency ", ZEqualizerBase::MinFrequency, ZEqualizerBase::MaxFrequency, &Band::frequency,
     Get<&Band::frequency>, Set<&Band::frequency>, ZFormatFrequencyLog, ZReadFrequencyLog},
    {"Gain ", -ZEqualizerBase::MaxGain, ZEqualizerBase::MaxGain, &Band::gain, Get<&Band::gain>,
     Set<&Band::gain>, ShowGain, ZReadTypedNumber},
    {"Q ", 0, 1, &Band::bandwidth, Get<&Band::bandwidth>, Set<&Band::bandwidth>, ShowQ,
     ZEqualizerBase::ReadQ},
    {"Type ", 0, ZEnum<ZFilterType>::Count - 1, nullptr, GetType, SetType, ShowType, ReadType},
    {"Harmonics ", -1, 1, &Band::harmonicsDepth, Get<&Band::harmonicsDepth>, Set<&Band::harmonicsDepth>,
     ZFormatPercents, ZReadPercents},
    {"Harmonics semitones ", 1, 48, &Band::harmonicsSemitones, Get<&Band::harmonicsSemitones>,
     Set<&Band::harmonicsSemitones>, ShowSemitones, ZReadTypedNumber},
};
static_assert(std::size(Settings) == ZEqualizerBandAutomation::SettingCount);

const Setting& GetSetting(int index) {
    return Settings[index % ZEqualizerBandAutomation::SettingCount];
}
int GetBandIndex(int index) {
    return index / ZEqualizerBandAutomation::SettingCount;
}
ZString GetBandNumber(int index) {
    return ZString::FromInteger(GetBandIndex(index) + 1);
}

}  // namespace

ZEqualizerBandAutomation::ZEqualizerBandAutomation(ZPlugin& owner, ZEqualizerBase& equalizer)
    : effect(owner), settings(equalizer) {
    count = static_cast<int>(sent.size());
    Synchronize();
}

void ZEqualizerBandAutomation::SetParameter(int index, double position, int flags) {
    if (!std::isfinite(position)) return;
    const Setting& setting = GetSetting(index);
    setting.set(settings.bands[GetBandIndex(index)], setting.GetValue(std::clamp(position, 0.0, 1.0)));
    if (flags & ValueOnly) return;
    sent[index] = GetParameter(index);
    effect.info.flags.SetBits(ZPluginInfo::UpdatePending);
    if (plugin) plugin->NeedUpdateEditor(*this);
}

double ZEqualizerBandAutomation::GetParameter(int index) const {
    const Setting& setting = GetSetting(index);
    return setting.GetPosition(setting.get(settings.bands[GetBandIndex(index)]));
}

ZString ZEqualizerBandAutomation::GetParameterName(int index) const {
    return GetSetting(index).name + GetBandNumber(index);
}

ZString ZEqualizerBandAutomation::GetParameterSection(int index) const {
    return ZJoinNames(sectionText, "Equalizer band " + GetBandNumber(index));
}

ZString ZEqualizerBandAutomation::GetParameterID(int index) const {
    const ZString name = GetParameterName(index);
    return sectionText.IsEmpty() ? name : sectionText + " " + name;
}

ZString ZEqualizerBandAutomation::GetParameterValueName(int index) const {
    const Band& band = settings.bands[GetBandIndex(index)];
    const Setting& setting = GetSetting(index);
    if (setting.show == ShowType) return ZEqualizerBase::GetTypeText(band.type, band.order);
    return setting.show(setting.get(band));
}

ZString ZEqualizerBandAutomation::GetParameterValueNameFrom01(int index, double position) const {
    const Setting& setting = GetSetting(index);
    return setting.show(setting.GetValue(position));
}

std::optional<double> ZEqualizerBandAutomation::ParseParameterValueName(int index,
                                                                        const ZString& text) const {
    const Setting& setting = GetSetting(index);
    const std::optional<double> value = setting.read(text);
    return value ? std::optional(setting.GetPosition(*value)) : std::nullopt;
}

ZPluginParameterInfo::Type ZEqualizerBandAutomation::GetParameterType(int index) const {
    using enum ZPluginParameterInfo::Type;
    return GetSetting(index).show == ZFormatSwitch ? Switch : Double;
}

bool ZEqualizerBandAutomation::IsParameterInterpolated(int index) const {
    return GetSetting(index).interpolated != nullptr;
}

const ZRelaxed<double>* ZEqualizerBandAutomation::GetInterpolatedPlace(int index) const {
    return &(settings.bands[GetBandIndex(index)].*GetSetting(index).interpolated);
}

bool ZEqualizerBandAutomation::SendChangedBandAutomation(int band) {
    if (!plugin) return false;
    bool isAnySent = false;
    for (int setting = 0; setting < SettingCount; ++setting) {
        const int index = band * SettingCount + setting;
        const double position = GetParameter(index);
        if (std::abs(position - sent[index]) < 1e-50) continue;
        sent[index] = position;
        plugin->SendAutomation(firstIndex + index, position);
        isAnySent = true;
    }
    return isAnySent;
}

void ZEqualizerBandAutomation::Synchronize() {
    for (int index = 0; index < count; ++index) sent[index] = GetParameter(index);
}
