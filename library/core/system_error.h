#pragma once

#include "core/text/string.h"

// Describes errno, for the end of a message. Call it directly after the system call that has failed.
ZString ZGetLastErrorText();
