#pragma once

#include "host/plugin.h"

struct ZPlaySettings {
    int sampleRate = 48000;
    int blockSize = 512;
    double tempo = 120;
};

struct ZPlayed {
    // As long as the input; the plug-in's latency is taken out, as workstations do.
    ZAudio audio;
    // That the plug-in took for each second of audio.
    double secondsPerSecond = 0;
};

// Plays a whole sound through a plug-in. Where it has more channels than the sound, it gets the last one
// again.
ZPlayed ZPlay(ZHostedPlugin& plugin, const ZAudio& input, const ZPlaySettings& settings);
