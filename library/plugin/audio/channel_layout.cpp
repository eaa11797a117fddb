#include "plugin/audio/channel_layout.h"

#include <algorithm>

namespace {

struct ModeChannels {
    int processed;
    int ofHost;
};
constexpr std::array<ModeChannels, ZEnum<ZChannelMode>::Count> Modes = {{
    {2, 2},  // Left + Right
    {1, 2},  // Left
    {1, 2},  // Right
    {1, 2},  // Mono
    {1, 2},  // Stereo
    {2, 2},  // Mono + Stereo
    {2, 2},  // Left + Right (neg)
    {8, 8},  // Surround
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
    return IsModeActive() ? GetChannels(mode).processed : GetHostChannelCount();
}

bool ZChannelLayout::IsModeActive() const {
    if (inputNames.IsEmpty()) return false;
    return mode != ZChannelMode::LeftAndRight && mode != ZChannelMode::Surround && GetHostChannelCount() == 2;
}
