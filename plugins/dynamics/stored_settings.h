#pragma once

#include "dsp/curves/envelope.h"
#include "plugin/parameters/parameter_info.h"

// Settings that several effects store beside their parameters. To be called in SerializeSettings, which runs
// after the parameters were stored or loaded.

// Doubles the loaded gain of former versions, which stored half of it and no attribute "halfgain".
void ZStoreFullGain(const ZStoreContext& context, ZPluginParameterInfo& gain);

// A curve that the user drew, as the element "graph". A curve without at least two points becomes the default
// one.
void ZStoreDrawnCurve(const ZStoreContext& context, ZEnvelope& curve, const ZEnvelope& defaultCurve);
