#include "plugin/parameters/parameter_info.h"

#include <algorithm>
#include <cmath>

#include "core/globals.h"
#include "core/text/formatter.h"
#include "core/xml/xml_item.h"
#include "dsp/smoothed_value.h"
#include "values/format.h"
#include "values/rounding.h"

namespace {

// Makes a display from two functions, most of which are in values/format.h.
template <ZString (*Format)(double), std::optional<double> (*Read)(const ZString&)>
constexpr ZParameterText Display{
    [](const ZPluginParameterInfo&, double value) { return Format(value); },
    [](const ZPluginParameterInfo&, const ZString& text) { return Read(text); },
};

}  // namespace

const ZParameterText ZParameterTextPercents = Display<ZFormatPercents, ZReadPercents>;
const ZParameterText ZParameterTextTimeMS = Display<ZFormatTimeMS, ZReadTimeMS>;
const ZParameterText ZParameterTextGain = Display<ZFormatVolume, ZReadVolume>;
const ZParameterText ZParameterTextGainSquared = {
    [](const ZPluginParameterInfo&, double root) { return ZFormatVolume(root * root); },
    [](const ZPluginParameterInfo&, const ZString& text) -> std::optional<double> {
        const std::optional<double> gain = ZReadVolume(text);
        if (!gain) return std::nullopt;
        return std::sqrt(*gain);
    },
    [](double root) { return root * root; },
};
const ZParameterText ZDisplayFrequency = Display<ZFormatFrequency, ZReadFrequency>;
const ZParameterText ZDisplayDegrees = Display<ZFormatDegrees, ZReadDegrees>;
const ZParameterText ZDisplayPanorama = Display<ZFormatPan, ZReadPan>;
const ZParameterText ZDisplayLogRate = Display<ZFormatFrequencyLog, ZReadFrequencyLog>;

ZPluginParameterInfo& ZPluginParameterInfo::Describe(Type newType, const ZString& newName,
                                                     const ZString& newKey, const ZString& newHelp) {
    type = newType;
    name = newName;
    key = newKey;
    help = newHelp;
    return *this;
}

ZPluginParameterInfo& ZPluginParameterInfo::SetRange(double newMinimum, double newMaximum,
                                                     double newDefault) {
    minimum = newMinimum;
    maximum = newMaximum;
    defaultValue = newDefault;
    value = interpolatedValue = processingValue = newDefault;
    return *this;
}

ZPluginParameterInfo& ZPluginParameterInfo::SetFloat(const ZString& newName, const ZString& newKey,
                                                     const ZString& newHelp, double newMinimum,
                                                     double newMaximum, double newDefault,
                                                     const ZString& newFormat,
                                                     const ZParameterText* newText) {
    format = newFormat;
    text = newText;
    return Describe(Type::Double, newName, newKey, newHelp).SetRange(newMinimum, newMaximum, newDefault);
}

ZPluginParameterInfo& ZPluginParameterInfo::SetInt(const ZString& newName, const ZString& newKey,
                                                   const ZString& newHelp, int newMinimum, int newMaximum,
                                                   int newDefault, const ZString& newFormat,
                                                   const ZParameterText* newText) {
    format = newFormat;
    text = newText;
    return Describe(Type::Integer, newName, newKey, newHelp).SetRange(newMinimum, newMaximum, newDefault);
}

ZPluginParameterInfo& ZPluginParameterInfo::SetEnum(const ZString& newName, const ZString& newKey,
                                                    const ZString& newHelp,
                                                    std::span<const char* const> newNames, int newDefault) {
    names = newNames;
    return Describe(Type::Enumeration, newName, newKey, newHelp)
        .SetRange(0, std::max(static_cast<double>(newNames.size()) - 1, 0.0), newDefault);
}

ZPluginParameterInfo& ZPluginParameterInfo::SetSwitch(const ZString& newName, const ZString& newKey,
                                                      const ZString& newHelp, bool newDefault) {
    return Describe(Type::Switch, newName, newKey, newHelp).SetRange(0, 1, newDefault);
}

ZPluginParameterInfo& ZPluginParameterInfo::SetByteFlag(const ZString& newName, const ZString& newHelp,
                                                        bool joinsGroup, const ZString& newKey,
                                                        ZRelaxed<bool>* newSwitch) {
    groupSwitch = newSwitch;
    if (joinsGroup) With(JoinsGroup);
    return Describe(Type::Group, newName, newKey, newHelp).SetRange(0, 1, 0);
}

ZPluginParameterInfo& ZPluginParameterInfo::SetText(const ZString& newName, const ZString& newKey,
                                                    const ZString& newHelp) {
    return Describe(Type::Text, newName, newKey, newHelp);
}

ZPluginParameterInfo& ZPluginParameterInfo::SetButton(const ZString& newName, const ZString& newHelp,
                                                      std::function<void(int index)> newAction) {
    action = std::move(newAction);
    return Describe(Type::Button, newName, {}, newHelp).Without(HostParameter | Randomizable);
}

void ZPluginParameterInfo::Set(double newValue) {
    if (groupSwitch) {
        *groupSwitch = newValue != 0;
        return;
    }
    value = newValue;
    interpolatedValue = newValue;
}

ZPluginParameterInfo::Ramp ZPluginParameterInfo::PrepareRamp(int count) {
    ZSmoothedValue smoothed{.target = Get(), .last = processingValue};
    Ramp ramp;
    ramp.moving = smoothed.PrepareRamp(count, &ramp.start, &ramp.step);
    processingValue = smoothed.last;
    return ramp;
}

void ZPluginParameterInfo::Store(ZXMLItem& item) const {
    const ZString attribute = "parameter" + key;
    switch (type) {
        case Type::Double:
            return item.SetDoubleAttribute(attribute, value);
        case Type::Integer:
            return item.SetIntAttribute(attribute, ZTruncate<int>(value));
        case Type::Enumeration:
            return item.SetAttribute(attribute + "Enum", GetEntry(ZTruncate<int>(value)));
        case Type::Switch:
        case Type::Group:
            if (IsNumber()) item.SetIntAttribute(attribute, IsOn());
            return;
        case Type::Text:
            return item.SetAttribute(attribute, textValue);
        default:
            return;
    }
}

void ZPluginParameterInfo::Load(ZXMLItem& item) {
    const ZString attribute = "parameter" + key;
    if (type == Type::Text) {
        textValue = item.GetAttribute(attribute);
    } else if (type == Type::Enumeration && item.HasAttribute(attribute + "Enum")) {
        const int entry = FindEntry(item.GetCachedAttribute());
        Set(entry < 0 ? defaultValue : entry);
    } else if (!item.HasAttribute(attribute)) {
        Set(defaultValue);
    } else if (type == Type::Double) {
        Set(std::clamp(item.GetCachedAttribute().ToDouble(), minimum, maximum));
    } else {
        const auto number = static_cast<double>(item.GetCachedAttribute().ToInt64());
        const bool isSwitch = type == Type::Switch || type == Type::Group;
        Set(isSwitch ? number != 0 : std::clamp(number, minimum, maximum));
    }
}

void ZPluginParameterInfo::Randomize(double amount) {
    ZRandom& random = ZRandom::Global();
    switch (type) {
        case Type::Double:
            return Set(std::clamp(value + (2 * random.NextUnit() - 1) * amount * (maximum - minimum), minimum,
                                  maximum));
        case Type::Integer:
        case Type::Enumeration: {
            const double width = type == Type::Integer ? maximum - minimum : maximum - minimum + 1;
            const double way = ZRoundHalfUp((2 * random.NextUnit() - 1) * amount * width);
            return Set(std::clamp(value + way, minimum, maximum));
        }
        case Type::Switch:
        case Type::Group:
            if (amount >= 0.5) Set(random.Next() & 1);
            return;
        default:
            return;
    }
}

ZString ZPluginParameterInfo::GetText(double shownValue) const {
    if (text) return text->show(*this, shownValue);
    switch (type) {
        case Type::Switch:
        case Type::Group:
            return shownValue != 0 ? "On" : "Off";
        case Type::Enumeration:
            return GetEntry(ZTruncate<int>(shownValue));
        case Type::Integer:
            return ZFormat(format.IsEmpty() ? "{0}" : format, ZTruncate<int64_t>(shownValue));
        default:
            return format.IsEmpty() ? ZString::FromDouble(shownValue, 6) : ZFormat(format, shownValue);
    }
}

ZString ZPluginParameterInfo::GetEntry(int index) const {
    return index >= 0 && index < static_cast<int>(names.size()) ? ZString(names[index]) : ZString();
}

int ZPluginParameterInfo::FindEntry(const ZString& entry) const {
    const auto found =
        std::find_if(names.begin(), names.end(), [&](const char* name) { return entry.EqualsNoCase(name); });
    return found == names.end() ? -1 : static_cast<int>(found - names.begin());
}
