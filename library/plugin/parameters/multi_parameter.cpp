#include "plugin/parameters/multi_parameter.h"

#include <cmath>

#include "core/globals.h"
#include "plugin/audio_plugin.h"
#include "plugin/parameters/parameter_adapters.h"
#include "values/format.h"
#include "values/store_context.h"

namespace {

const ZMultiParameter& GetOwner(const ZPluginParameterInfo& info) {
    return *static_cast<const ZMultiParameter*>(info.textContext);
}

}  // namespace

const ZParameterText ZMultiParameter::ValueText = {
    [](const ZPluginParameterInfo& info, double position) { return GetOwner(info).GetValueText(position); },
    [](const ZPluginParameterInfo& info, const ZString& text) { return GetOwner(info).ReadValueText(text); },
};

ZMultiParameter::ZMultiParameter(ZAudioPlugin& owner, ZSynchronizer& lock, int number,
                                 ZRelaxed<ZMultiParameterMode>& ownersMode)
    : ZParameterToEditContainer(owner),
      mode(ownersMode),
      processingLock(lock),
      title("MultiParameter " + ZString::FromInteger(number + 1)) {
    value.SetFloat(title, "Value", {}, 0, 1, 0.5, {}, &ValueText).Without(ZPluginParameterInfo::Randomizable);
    value.textContext = this;
    switchTime.SetFloat("Switch time", "SwitchTime", {}, 0, 60, 1, {}, &ZParameterTextTimeMS);
}

void ZMultiParameter::Register(ZParameterTable& table) {
    auto valueAdapter = std::make_unique<ZParameterBaseCustom>(value, ZString(), [this] { Apply(); });
    adapter = valueAdapter.get();
    table.Add(std::move(valueAdapter));
    ZParameterToEdit& first = GetTarget(0);
    for (ZPluginParameterInfo* info : {&first.value, &first.maxValue, &first.range, &switchTime}) {
        info->Without(ZPluginParameterInfo::Randomizable);
        auto setting = std::make_unique<ZParameterBaseCustom>(*info, title);
        settingAdapters.Add(setting.get());
        table.Add(std::move(setting));
    }
}

void ZMultiParameter::Apply() {
    ZLockGuard processingGuard(processingLock);
    ZLockGuard guard(ZMultiParameterLock);
    // A multiparameter can be a target of another one, or of itself.
    if (IsLearning() || applying) return;
    applying = true;
    ApplyToTargets(mode == ZMultiParameterMode::Normal ? value.value.Get() : switchPosition);
    applying = false;
}

void ZMultiParameter::MoveParameter(int parameter, double position) {
    plugin.LeadParameter(parameter, position);
}

bool ZMultiParameter::FollowValue() {
    if (mode == ZMultiParameterMode::Normal) return false;
    ZLockGuard guard(ZMultiParameterLock);
    if ((value.value < 0.5) == IsSwitchedOn()) StartSwitch();
    return switchRuns && !IsLearning();
}

void ZMultiParameter::RecordParameterChange(int parameter, double newValue) {
    if (parameter != adapter->firstIndex)
        ZParameterToEditContainer::RecordParameterChange(parameter, newValue);
}

// A trigger is never on: every value above the middle starts it.
bool ZMultiParameter::IsSwitchedOn() const {
    if (mode != ZMultiParameterMode::Switch) return false;
    ZLockGuard guard(ZMultiParameterLock);
    return switchRuns ? switchDirection > 0 : switchPosition >= 0.5;
}

void ZMultiParameter::OnValueEdited() {
    plugin.SetParameter(adapter->firstIndex, value.value);
    adapter->SendAllAutomation();
}

void ZMultiParameter::ToggleSwitch() {
    {
        ZLockGuard guard(ZMultiParameterLock);
        StartSwitch();
    }
    plugin.NeedUpdateEditor(*adapter);
    adapter->SendAllAutomation();
}

void ZMultiParameter::SendAutomation() const {
    adapter->SendAllAutomation();
    for (ZAutomationAdapter* const setting : settingAdapters) setting->SendAllAutomation();
}

void ZMultiParameter::StartSwitch() {
    if (!switchRuns) {
        switchRuns = true;
        switchDirection = switchPosition < 0.5 ? 1 : -1;
    } else if (mode == ZMultiParameterMode::Switch || switchDirection < 0) {
        switchDirection = -switchDirection;
    }
    value.Set(IsSwitchedOn());
}

void ZMultiParameter::AdvanceSwitch(int samples) {
    ZLockGuard guard(ZMultiParameterLock);
    const double duration = switchTime.value * sampleRate;
    switchPosition += switchDirection * (duration > 0 ? samples / duration : 2);
    if (switchPosition < 0) {
        switchPosition = 0;
        switchRuns = false;
    } else if (switchPosition > 1) {
        switchPosition = 1;
        if (mode == ZMultiParameterMode::Switch)
            switchRuns = false;
        else
            switchDirection = -1;
    }
    Apply();
}

ZString ZMultiParameter::GetValueText(double position) const {
    if (valueMode != ZMultiParameterValueMode::ByFirstParameter) return ZFormatPercents(position);
    return GetTarget(0).GetText(MapToFirstTarget(position));
}

double ZMultiParameter::MapToFirstTarget(double position) const {
    ZLockGuard guard(ZMultiParameterLock);
    return GetTarget(0).Map(position);
}

std::optional<double> ZMultiParameter::ReadValueText(const ZString& text) const {
    if (valueMode != ZMultiParameterValueMode::ByFirstParameter) return ZReadPercents(text);
    const std::optional<double> wanted = GetTarget(0).ReadText(text);
    if (!wanted) return std::nullopt;
    double low = 0, high = 1, position = 0;
    const bool rising = MapToFirstTarget(low) <= MapToFirstTarget(high);
    while (high - low > 1e-12) {
        position = (low + high) / 2;
        const bool isLower = MapToFirstTarget(position) < *wanted;
        (isLower == rising ? low : high) = position;
    }
    if (std::abs(MapToFirstTarget(position) - *wanted) >= 1e-8) return std::nullopt;
    return position;
}

void ZMultiParameter::SetTexts(const ZString& newName, const ZString& newGroup,
                               const ZString& newInformation) {
    ZLockGuard guard(ZMultiParameterLock);
    name = newName;
    group = newGroup;
    information = newInformation;
}

void ZMultiParameter::SetDefaultToCurrent() {
    ZLockGuard guard(ZMultiParameterLock);
    value.defaultValue = value.value;
}

void ZMultiParameter::Store(const ZStoreContext& context) {
    ZLockGuard processingGuard(processingLock);
    ZLockGuard guard(ZMultiParameterLock);
    context.Value("Name", name, {});
    context.Value("Group", group, {});
    context.Value("Info", information, {});
    context.Value("Enabled", enabled, false);
    context.AlwaysValue("Mode", mode, ZMultiParameterMode::Normal);
    context.AlwaysValue("ValueMode", valueMode, ZMultiParameterValueMode::Percents);
    context.Within(switchTime.minimum, switchTime.maximum).Value("SwitchTime", switchTime.value, 1);
    context.Within(0, 1).Value("Value", value.value);
    context.Within(0, 1).Value("DefaultValue", value.defaultValue, 0.5);
    StoreTargets(context);
    if (context.IsSaving()) return;

    switchRuns = false;
    switchPosition = value.value >= 0.5;
}
