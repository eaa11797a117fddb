#pragma once

#include "plugin/audio/latency_delay.h"
#include "plugin/audio/ports.h"

// Lets an effect process only one channel of a stereo signal, or mid and side in place of left and right. A
// channel that the effect does not process is delayed like the processed one.
class ZChannelModes {
public:
    void Prepare(const ZChannelLayout& layout, int longestBlock);
    void SetLatency(int latency);

    bool IsActive() const { return active; }
    // Call it before the effect: the ports then lead to the channels that the effect shall process.
    void Begin(ZPorts& ports, int count);
    // Call both after the effect, in this order. The first answers the unprocessed channel, or null.
    float* PassOtherChannel(const ZPorts& ports, int count);
    void End(ZPorts& ports, int count);

private:
    bool SwapsChannels() const { return mode == ZChannelMode::Right || mode == ZChannelMode::Stereo; }
    bool UsesMidSide() const {
        return mode == ZChannelMode::Mono || mode == ZChannelMode::Stereo ||
               mode == ZChannelMode::MonoAndStereo;
    }

    bool active = false;
    bool oneChannel = false;
    ZChannelMode mode = ZChannelMode::LeftAndRight;
    ZChannelBuffers buffers;
    ZLatencyDelay otherChannel;
};
