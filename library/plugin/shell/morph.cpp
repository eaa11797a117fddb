#include "plugin/shell/morph.h"

#include <algorithm>
#include <cmath>

#include "plugin/shell/product_shell.h"
#include "values/store_context.h"

namespace {

bool Differ(double first, double second) {
    return std::abs(first - second) > 0.00001;
}

}  // namespace

double ZMorph::Parameter::GetBlend(double x, double y) const {
    const auto [a, b, c, d] = corners;
    return std::lerp(std::lerp(a, c, y), std::lerp(b, d, y), x);
}

ZMorph::ZMorph(ZTarvickAudioEffectPlugin& morphed) : shell(morphed) {
    for (int index = 0; index < shell.GetTotalParameterCount(); ++index) {
        Parameter& parameter = parameters.emplace_back(Parameter{shell.GetParameterID(index)});
        parameter.corners.fill(shell.GetParameter(index));
    }
    {
        const ZTarvickAudioEffectPlugin::Suspension suspension(shell);
        ReadCorners();
        shell.InitProcessing();
    }
    shell.NotifySettingsReplaced();
}

// Only the effect knows what its stored settings mean, so each slot is loaded in turn.
void ZMorph::ReadCorners() {
    ZLockGuard guard(shell.stateLock);
    shell.ExchangeSettings(ZStoreContext::Saving(settingsBefore));
    shell.slots[shell.currentSlot].Assign(settingsBefore);
    for (int corner = 0; corner < CornerCount; ++corner) {
        ZBoundary("ZMorph::ReadCorners",
                  [&] { shell.ExchangeSettings(ZStoreContext::Loading(shell.slots[corner])); });
        // An effect may have other parameters in each slot.
        for (Parameter& parameter : parameters)
            if (const int index = shell.FindParameterByID(parameter.id);
                shell.GetParameterID(index) == parameter.id)
                parameter.corners[corner] = shell.GetParameter(index);
    }
    shell.ExchangeSettings(ZStoreContext::Loading(settingsBefore));
}

void ZMorph::Blend(double x, double y) {
    const std::vector<double> before = GetPositions();
    {
        ZLockGuard guard(shell.processingLock);
        SetPositions(x, y);
        // Twice, since moving a multiparameter also moves its targets, which have a blend of their own.
        SetPositions(x, y);
    }
    for (int index = 0; index < std::ssize(parameters); ++index) {
        const double position = shell.GetParameter(index);
        if (position == before[index]) continue;
        shell.SendAutomation(index, position);
        hasMoved = true;
    }
    shell.NotifySettingsReplaced();
}

std::vector<double> ZMorph::GetPositions() const {
    std::vector<double> positions;
    for (int index = 0; index < std::ssize(parameters); ++index)
        positions.push_back(shell.GetParameter(index));
    return positions;
}

void ZMorph::SetPositions(double x, double y) {
    for (int index = 0; index < std::ssize(parameters); ++index) {
        const double position = parameters[index].GetBlend(x, y);
        if (Differ(position, shell.GetParameter(index))) shell.SetParameter(index, position);
    }
}

void ZMorph::Restore() {
    if (hasMoved) shell.StoreSettings(ZStoreContext::Loading(settingsBefore));
}

void ZMorph::MoveToSpareSlot() {
    {
        ZLockGuard guard(shell.stateLock);
        shell.previousSlot = shell.currentSlot;
        shell.currentSlot = CornerCount;
    }
    shell.SendStateChange();
    shell.NotifySettingsReplaced();
}
