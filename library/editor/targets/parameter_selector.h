#pragma once

#include <optional>

class ZAudioPlugin;
class ZControl;

// Lets the user pick one of the plug-in's host parameters from a tree of their sections. Nothing when that
// was cancelled or the owner is gone; the settings may have been replaced in either case.
std::optional<int> SelectParameter(const ZAudioPlugin& plugin, ZControl& owner, int current);
