#pragma once

#include "plugin/editor.h"

// The editor of every product: a ZEditorFrame in the host's window. The plug-in must be a
// ZTarvickAudioEffectPlugin.
std::unique_ptr<ZPluginEditor> ZCreateEditor(ZAudioPlugin& plugin);
