#include "plugins/generators/generator.h"

#include <cmath>

ZGeneratorEffectPlugin::ZGeneratorEffectPlugin() {
    using enum ZPluginParameterInfo::Flags;
    using enum ZPluginParameterInfo::Curve;
    Add(dry)
        .SetFloat("Dry", "Dry", "<name>Dry</name> defines input signal volume.", 0, 1, 0, "",
                  &ZParameterTextGainSquared)
        .SetCurve(Square)
        .With(Interpolated)
        .Without(NeedsUpdate | Randomizable)
        .SetSortKey(51);
    Add(wet)
        .SetFloat("Wet", "Wet",
                  "<name>Wet</name> defines output volume, thus volume of the generated signal.", 0, 1,
                  std::sqrt(0.5), "", &ZParameterTextGainSquared)
        .SetCurve(Square)
        .With(Interpolated)
        .Without(NeedsUpdate | Randomizable);
}

void ZGeneratorEffectPlugin::Process(const ZHostTimeInfo&, const float* const* inputs, float* const* outputs,
                                     int count) {
    Generate(outputs, count);
    ApplyGain(wet, outputs, count);
    MixGain(dry, inputs, outputs, count, 1, true);
}
