#pragma once

#include "core/text/string.h"

// Why the last system call failed, for the end of a message; it reads errno, so ask before anything else is
// called.
ZString ZGetLastErrorText();
