#pragma once

#include "core/text/string_list.h"

// Lists of names, indexed by the numbers that a controller slot stores.

// "0 - Bank select" … "3" … "127 - Poly on", "Aftertouch", "Pitch-bend".
ZStringList ZGetControllerNames();
// "All", "1" … "16".
ZStringList ZGetMIDIChannelNames();
