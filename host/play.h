#pragma once

#include <span>
#include <thread>

#include "host/plugin.h"

struct ZPlaySettings {
    int sampleRate = 48000;
    int blockSize = 512;
    double tempo = 120;
};

struct ZPlayed {
    // As long as the input; the plug-in's latency is taken out, as workstations do.
    ZAudio audio;
    // The processor time that the plug-in took for each second of audio.
    double secondsPerSecond = 0;
};

// Plays a whole sound through a plug-in. If the sound has fewer channels, its last one is repeated.
ZPlayed ZPlay(ZHostedPlugin& plugin, const ZAudio& input, const ZPlaySettings& settings);

// Plays a sound through a plug-in again and again, on a thread of its own and at the pace of a sound card,
// for as long as it lives. The result is not audible, but the plug-in's editor shows it.
class ZEndlessPlay {
public:
    // Is called on that thread with each output channel of each block.
    using Listener = std::function<void(std::span<const float> samples)>;

    ZEndlessPlay(ZHostedPlugin& hostedPlugin, const ZAudio& sound, const ZPlaySettings& settings,
                 const Listener& listener = {});
    ~ZEndlessPlay();

private:
    ZHostedPlugin& plugin;
    std::jthread thread;
};
