#pragma once

#include "core/text/string_list.h"

// By the numbers that a controller slot holds.

// "0 - Bank select" … "3" … "127 - Poly on", "Aftertouch", "Pitch-bend".
ZStringList ZGetControllerNames();
// "All", "1" … "16".
ZStringList ZGetMIDIChannelNames();
