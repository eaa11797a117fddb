#pragma once

#include "plugin/vst3/interface.h"

struct ZProduct;

namespace Vst3 {

// The module's entry for VST 3 hosts: a factory that makes the product's plug-in. The caller holds a
// reference.
IPluginFactory* ZGetPluginFactory(const ZProduct& product);

}  // namespace Vst3
