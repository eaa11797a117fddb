#pragma once

#include "dsp/curves/envelope.h"
#include "plugin/parameters/parameter_info.h"

// What several effects keep in their settings beside their parameters. To be called in SerializeSettings,
// when the parameters are there.

// Former versions stored half of the gain, and did not say so.
void ZStoreFullGain(const ZStoreContext& context, ZPluginParameterInfo& gain);

// A curve that the user drew, as the element "graph". A curve without at least two points becomes the default
// one.
void ZStoreDrawnCurve(const ZStoreContext& context, ZEnvelope& curve, const ZEnvelope& defaultCurve);
