#include "plugin/parameters/special_parameters.h"

#include <algorithm>
#include <cmath>

#include "core/globals.h"
#include "core/text/number.h"
#include "dsp/curves/adsr.h"
#include "dsp/curves/signal_generator.h"
#include "plugin/effect.h"
#include "values/format.h"

namespace {

struct GeneratorSetting {
    const char* suffix;
    ZRelaxed<double> ZSignalGenerator::*value;
    double maximum;
    ZString (*format)(double);
    std::optional<double> (*read)(const ZString&);
};
constexpr GeneratorSetting GeneratorSettings[] = {
    {"", &ZSignalGenerator::shape, ZLastShape, ZFormatShape, ZReadShape},
    {" custom morph", &ZSignalGenerator::envelopeDepth, 1, ZFormatPercents, ZReadPercents},
    {" step sequencer", &ZSignalGenerator::stepDepth, 1, ZFormatPercents, ZReadPercents},
    {" smoothness", &ZSignalGenerator::smoothness, 1, ZFormatPercents, ZReadPercents},
};

constexpr const char* StageSuffixes[] = {" delay",       " attack",        " hold",      " decay",
                                         " release",     " sustain",       " smoothing", " attack shape",
                                         " decay shape", " release shape", " reserved"};
constexpr int StageCount = std::size(StageSuffixes);
constexpr int Reserved = StageCount - 1;
constexpr int FirstLevel = 5;  // the stages before it are times

// Short times take up most of the knob's range.
double GetStageValue(int index, double position) {
    const auto& setting = ZADSR::settings[index];
    const double way = index < FirstLevel ? std::pow(position, 4) : position;
    return setting.minimum + way * (setting.maximum - setting.minimum);
}

double GetStagePosition(int index, double value) {
    const auto& setting = ZADSR::settings[index];
    const double way = std::max((value - setting.minimum) / (setting.maximum - setting.minimum), 0.0);
    return index < FirstLevel ? std::pow(way, 0.25) : way;
}

double NextSquare() {
    const double random = ZRandom::Global().NextUnit();
    return random * random;
}

}  // namespace

void ZParameterSpecialBase::OnChanged() {
    effect.OnParameterChange(-1);
    plugin->NeedUpdateEditor(*this);
}

ZParameterSignalGenerator::ZParameterSignalGenerator(ZPlugin& owner, const ZString& objectName,
                                                     ZSignalGenerator& edited)
    : ZParameterSpecialBase(owner, objectName, std::size(GeneratorSettings)), generator(edited) {
    // Blocks read the table under the effect's lock, so an editor must replace it under the same one.
    generator.lock.Use(*effect.lock);
}

void ZParameterSignalGenerator::SetParameter(int index, double position, int) {
    ZLockGuard guard(effect.lock);
    const GeneratorSetting& setting = GeneratorSettings[index];
    generator.*setting.value = position * setting.maximum;
    generator.PostponeUpdate();
    effect.info.flags.SetBits(ZPluginInfo::ShapesMoved);
    OnChanged();
}

double ZParameterSignalGenerator::GetParameter(int index) const {
    const GeneratorSetting& setting = GeneratorSettings[index];
    return generator.*setting.value / setting.maximum;
}

const ZRelaxed<double>* ZParameterSignalGenerator::GetInterpolatedPlace(int index) const {
    return &(generator.*GeneratorSettings[index].value);
}

ZString ZParameterSignalGenerator::GetParameterName(int index) const {
    return name + GeneratorSettings[index].suffix;
}

ZString ZParameterSignalGenerator::GetParameterValueName(int index) const {
    const GeneratorSetting& setting = GeneratorSettings[index];
    return setting.format(generator.*setting.value);
}

ZString ZParameterSignalGenerator::GetParameterValueNameFrom01(int index, double position) const {
    const GeneratorSetting& setting = GeneratorSettings[index];
    return setting.format(position * setting.maximum);
}

std::optional<double> ZParameterSignalGenerator::ParseParameterValueName(int index,
                                                                         const ZString& text) const {
    const GeneratorSetting& setting = GeneratorSettings[index];
    const std::optional<double> value = setting.read(text);
    return value ? std::optional(*value / setting.maximum) : std::nullopt;
}

void ZParameterSignalGenerator::Randomize(double amount) {
    ZLockGuard guard(effect.lock);
    ZRandom& random = ZRandom::Global();
    const auto move = [&](double value, double distance) {
        return std::clamp(value + (random.NextUnit() - 0.5) * 2 * distance, 0.0, 1.0);
    };
    generator.shape = ZLastShape * move(generator.shape / ZLastShape, amount);
    generator.envelopeDepth = random.NextUnit();
    // The step sequencer changes the sound drastically, so it mostly stays near 0.
    generator.stepDepth =
        amount < 1 ? move(generator.stepDepth, amount * 0.25) : std::pow(random.NextUnit(), 20);
    generator.UpdateTable();
    OnChanged();
}

ZParameterADSR::ZParameterADSR(ZPlugin& owner, const ZString& objectName, ZADSR& edited)
    : ZParameterSpecialBase(owner, objectName, StageCount), envelope(edited) {}

void ZParameterADSR::SetParameter(int index, double position, int) {
    if (index == Reserved) {
        reserved = position;
        return;
    }
    ZLockGuard guard(effect.lock);
    envelope.*ZADSR::settings[index].value = GetStageValue(index, position);
    envelope.UpdateEnvelope();
    OnChanged();
}

double ZParameterADSR::GetParameter(int index) const {
    return index == Reserved ? reserved.Get()
                             : GetStagePosition(index, envelope.*ZADSR::settings[index].value);
}

ZString ZParameterADSR::GetParameterName(int index) const {
    return name + StageSuffixes[index];
}

ZString ZParameterADSR::GetParameterValueName(int index) const {
    return GetParameterValueNameFrom01(index, GetParameter(index));
}

ZString ZParameterADSR::GetParameterValueNameFrom01(int index, double position) const {
    if (index == Reserved) return ZString::FromDouble(position, 6);
    const double value = GetStageValue(index, position);
    return index < FirstLevel ? ZFormatTimeMS(value) : ZFormatPercents(value);
}

std::optional<double> ZParameterADSR::ParseParameterValueName(int index, const ZString& text) const {
    if (index == Reserved) return ZReadTypedNumber(text);
    const std::optional<double> value = index < FirstLevel ? ZReadTimeMS(text) : ZReadPercents(text);
    return value ? std::optional(GetStagePosition(index, *value)) : std::nullopt;
}

void ZParameterADSR::Randomize(double) {
    ZLockGuard guard(effect.lock);
    envelope.attack = 0.1 * NextSquare();
    envelope.hold = 0.01 * NextSquare();
    envelope.decay = 0.1 * NextSquare();
    envelope.release = 10 * NextSquare();
    envelope.sustain = ZRandom::Global().NextUnit();
    envelope.smoothing = NextSquare();
    for (ZRelaxed<double>* shape : {&envelope.attackShape, &envelope.decayShape, &envelope.releaseShape}) {
        const double size = NextSquare();
        *shape = ZRandom::Global().Next() & 1 ? -size : size;
    }
    envelope.UpdateEnvelope();
    OnChanged();
}
