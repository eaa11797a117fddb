#include "plugins/modulation/lfo_effect.h"

#include "plugins/modulation/stored_shape.h"

void ZLFOEffectPlugin::AddPhaseDifference(ZPluginParameterInfo& row, double defaultPeriods) {
    Add(row)
        .SetFloat("Phase difference", "phasediff",
                  "<name>Phase difference</name> defines phase difference between particular channels. This "
                  "is very simple and often practical way to accomplish some kind of stereo expansion.",
                  -1, 1, defaultPeriods, "", &ZDisplayDegrees)
        .With(ZPluginParameterInfo::Interpolated);
}

void ZLFOEffectPlugin::AddShapeAndSync() {
    for (ZPluginParameterInfo* row : sync.GetRows()) Add(*row);
    info.specialParameters.Add({.object = &shape, .name = "Shape"});
    info.flags.SetBits(ZPluginInfo::NoScrolling | ZPluginInfo::NeedsHostTime);
}

void ZLFOEffectPlugin::Update() {
    ZLockGuard guard(lock);
    if (sampleRate <= 0) return;
    UpdateRate();
}

void ZLFOEffectPlugin::UpdateRate() {
    increment = std::pow(10, rate.Get()) / sampleRate;
    sync.UpdateRateFactor();
    SetParameterEnabled(rate, !sync.enabled);
}

void ZLFOEffectPlugin::SerializeSettings(ZStoreContext& context) {
    ZStoreShape(context, shape, "shape");
    sync.LoadLegacyLength(context);
}
