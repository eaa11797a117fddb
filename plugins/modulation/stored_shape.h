#pragma once

#include "dsp/curves/signal_generator.h"

class ZStoreContext;

// A drawn shape in an effect's settings, as an element of this name. States of former versions hold only the
// position among the built-in shapes, as an attribute of the same name.
void ZStoreShape(const ZStoreContext& context, ZSignalGenerator& shape, const ZString& name);
