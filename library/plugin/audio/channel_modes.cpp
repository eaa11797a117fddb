#include "plugin/audio/channel_modes.h"

#include "dsp/channels.h"
#include "dsp/vector.h"

void ZChannelModes::Prepare(const ZChannelLayout& layout, int longestBlock) {
    active = layout.IsModeActive();
    mode = layout.mode;
    oneChannel = layout.GetProcessingChannelCount() == 1;
    buffers.Reserve(active ? 2 * layout.GetInputBusCount() : 0, longestBlock);
}

void ZChannelModes::SetLatency(int latency) {
    otherChannel.Reset(active && oneChannel ? latency : 0);
}

void ZChannelModes::Begin(ZPorts& ports, int count) {
    for (int bus = 0; bus < ports.busCount; ++bus) {
        const float** channels = ports.GetBus(bus);
        float* const first = buffers.Get(2 * bus);
        float* const second = buffers.Get(2 * bus + 1);
        if (UsesMidSide()) {
            ZLeftRightToMidSide(first, second, channels[0], channels[1], count);
            channels[0] = first;
            channels[1] = second;
        } else if (mode == ZChannelMode::LeftAndRightNegative) {
            ZVectorScaleCopy(second, channels[1], count, -1);
            channels[1] = second;
        }
        if (SwapsChannels()) std::swap(channels[0], channels[1]);
    }
    if (SwapsChannels()) std::swap(ports.outputs[0], ports.outputs[1]);
}

float* ZChannelModes::PassOtherChannel(const ZPorts& ports, int count) {
    if (!oneChannel) return nullptr;
    otherChannel.Process(ports.inputs[1], ports.outputs[1], count);
    return ports.outputs[1];
}

void ZChannelModes::End(ZPorts& ports, int count) {
    auto& outputs = ports.outputs;
    if (SwapsChannels()) std::swap(outputs[0], outputs[1]);
    if (UsesMidSide()) ZMidSideToLeftRight(outputs[0], outputs[1], outputs[0], outputs[1], count);
}
