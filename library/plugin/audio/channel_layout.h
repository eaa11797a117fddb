#pragma once

#include "core/text/string_list.h"
#include "core/threads/relaxed.h"
#include "values/enums.h"

// How the host connects a plug-in, and which of these channels the effect processes. The main input and each
// side-chain are a bus; there is one output bus. Two channels make a bus, or eight where the user has
// switched surround on.
class ZChannelLayout {
public:
    static constexpr int MaxChannels = 8;
    static constexpr int MaxBuses = 16;

    // Names the channels of an effect with so many input buses.
    void Build(int inputBuses, bool surround);
    int GetInputBusCount() const { return inputNames.Count() / channelsPerBus; }

    // Sets how many channels the host connects. Answers whether that has changed.
    bool SetConnected(int inputs, int outputs);
    int GetConnectedInputs() const { return connectedInputs; }
    int GetConnectedOutputs() const { return connectedOutputs; }
    // How many channels of each bus the host's arrays contain. A host that connects only some of the channels
    // passes shorter arrays.
    int GetGivenInputs() const { return GetGiven(connectedInputs); }
    int GetGivenOutputs() const { return GetGiven(connectedOutputs); }

    // Channels of a bus: all, those that the mode takes from the host, and those that the effect processes.
    int GetChannelCount() const;
    int GetHostChannelCount() const;
    int GetProcessingChannelCount() const;
    // Whether the mode changes the audio, which it can only do with two channels.
    bool IsModeActive() const;

    ZStringList inputNames;
    ZStringList outputNames;
    int channelsPerBus = 2;
    ZRelaxed<ZChannelMode> mode = ZChannelMode::LeftAndRight;

private:
    int GetGiven(int connected) const {
        return connected > 0 && connected < channelsPerBus ? connected : channelsPerBus;
    }

    // 0 until the host has reported them.
    ZRelaxed<int> connectedInputs = 0;
    ZRelaxed<int> connectedOutputs = 0;
};
