#include "plugin/audio/channel_layout.h"

#include <algorithm>

namespace {

struct ModeChannels {
    int processed;
    int ofHost;
    bool needsPair;
};
constexpr std::array<ModeChannels, ZEnum<ZChannelMode>::Count> Modes = {{
    {2, 2, false},  // Left + Right
    {1, 2, false},  // Left
    {1, 2, false},  // Right
    {1, 2, true},   // Mono
    {1, 2, true},   // Stereo
    {2, 2, true},   // Mono + Stereo
    {2, 2, true},   // Left + Right (neg)
    {8, 8, false},  // Surround
}};

const ModeChannels& GetChannels(ZChannelMode mode) {
    return Modes[static_cast<int>(mode)];
}

}  // namespace

void ZChannelLayout::Build(int inputBuses, bool surround) {
    channelsPerBus = surround ? MaxChannels : 2;
    inputNames.Clear();
    outputNames.Clear();
    const auto add = [&](ZStringList& names, const ZString& bus, const ZString& number) {
        for (int channel = 0; channel < channelsPerBus; ++channel) {
            if (surround)
                names.Add(bus + number + " " + ZString::FromInteger(channel));
            else
                names.Add(bus + (channel == 0 ? " L" : " R") + number);
        }
    };
    if (inputBuses > 0) add(inputNames, "In", {});
    add(outputNames, "Out", {});
    inputBuses = std::min(inputBuses, MaxBuses);
    for (int bus = 1; bus < inputBuses; ++bus)
        add(inputNames, "Sidechain", inputBuses > 2 ? " " + ZString::FromInteger(bus) : ZString());
}

bool ZChannelLayout::SetConnected(int inputs, int outputs) {
    const bool same = connectedInputs == inputs && connectedOutputs == outputs;
    connectedInputs = inputs;
    connectedOutputs = outputs;
    return !same;
}

int ZChannelLayout::GetChannelCount() const {
    const int connected = std::max<int>(connectedInputs, connectedOutputs);
    return connected > 0 ? std::min(connected, channelsPerBus) : channelsPerBus;
}

int ZChannelLayout::GetHostChannelCount() const {
    return std::min(GetChannelCount(), GetChannels(mode).ofHost);
}

int ZChannelLayout::GetProcessingChannelCount() const {
    const ModeChannels& channels = GetChannels(mode);
    if (channels.needsPair && GetHostChannelCount() != 2) return GetChannelCount();
    return std::min(GetChannelCount(), channels.processed);
}

bool ZChannelLayout::IsModeActive() const {
    if (inputNames.IsEmpty()) return false;
    return mode != ZChannelMode::LeftAndRight && mode != ZChannelMode::Surround && GetHostChannelCount() == 2;
}
