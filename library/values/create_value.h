#pragma once

#include <memory>

#include "values/value.h"

// Makes the value that a markup element declares: its attribute "type" names the kind, the others define it.
// Null for an unknown type.
std::unique_ptr<ZValue> ZCreateValue(ZXMLItem& element);
