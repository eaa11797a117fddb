#pragma once

#include "core/streams/memory_stream.h"

class ZAudioPlugin;

// The plug-in's state as hosts keep it in their projects: the compressed element "settings".

// Throws when it is not complete.
ZMemoryStream ZSaveHostState(ZAudioPlugin& plugin);
// Answers whether the bytes were a state and all of it was loaded. Of what is none, nothing is.
bool ZLoadHostState(ZAudioPlugin& plugin, ZMemoryStream& state);
