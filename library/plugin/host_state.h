#pragma once

#include "core/streams/memory_stream.h"

class ZAudioPlugin;

// The plug-in's state as hosts keep it in their projects: the compressed element "settings".

// Throws when the state is not complete.
ZMemoryStream ZSaveHostState(ZAudioPlugin& plugin);
// Answers whether the bytes were a state and all of it was loaded. Bytes that are no state change nothing.
bool ZLoadHostState(ZAudioPlugin& plugin, ZMemoryStream& state);
