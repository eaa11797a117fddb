#pragma once

#include "dsp/signal_generator.h"

// Loads a shape that settings hold as an element of this name. States of former versions hold only the
// position among the built-in shapes, as an attribute of the same name.
void ZLoadShape(ZSignalGenerator& shape, ZXMLItem& settings, const ZString& name);
