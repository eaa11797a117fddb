#pragma once

#include <string>

#include "host/plugin.h"

// A stereo sound to try plug-ins with: "loop" (drums, a bass and a chord at 120 beats a minute), "sine",
// "noise", "impulse" or "silence". Throws std::runtime_error for any other name.
ZAudio ZMakeTestSignal(const std::string& name, int sampleRate, double seconds);
