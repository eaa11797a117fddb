#include "plugins/dynamics/stored_settings.h"

void ZStoreFullGain(const ZStoreContext& context, ZPluginParameterInfo& gain) {
    bool isHalf = false;
    context.AlwaysValue("halfgain", isHalf, true);
    if (!context.IsSaving() && isHalf) gain.Set(std::clamp(2 * gain.value, gain.minimum, gain.maximum));
}

void ZStoreDrawnCurve(const ZStoreContext& context, ZEnvelope& curve, const ZEnvelope& defaultCurve) {
    curve.Store(context.Child("graph"));
    if (curve.points.Count() < 2) curve.points = defaultCurve.points;
}
