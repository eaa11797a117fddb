#pragma once

#include "plugin/audio/latency_delay.h"
#include "plugin/audio/ports.h"

// Lets an effect hear only one side of a stereo signal, or its middle and difference in place of left and
// right. The channel that the effect does not process comes out as late as the processed one.
class ZChannelModes {
public:
    void Prepare(const ZChannelLayout& layout, int longestBlock);
    void SetLatency(int latency);

    bool IsActive() const { return active; }
    // Before the effect; the ports then lead to what it shall hear, and back.
    void Begin(ZPorts& ports, int count);
    // After the effect, in this order. The first answers the channel that has gone past it, if one has.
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
