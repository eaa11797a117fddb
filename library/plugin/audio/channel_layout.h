#pragma once

#include "core/text/string_list.h"
#include "core/threads/relaxed.h"
#include "values/enums.h"

// How the host connects a plug-in, and what of it the effect gets to hear. The main input and each side-chain
// are a bus; there is one output bus. Two channels make a bus, or eight where the user has switched surround
// on.
class ZChannelLayout {
public:
    static constexpr int MaxChannels = 8;
    static constexpr int MaxBuses = 16;

    // Names the channels of an effect with so many input buses.
    void Build(int inputBuses, bool surround);
    int GetInputBusCount() const { return inputNames.Count() / channelsPerBus; }

    // As the host connects them. Answers whether anything has changed.
    bool SetConnected(int inputs, int outputs);
    int GetConnectedInputs() const { return connectedInputs; }
    int GetConnectedOutputs() const { return connectedOutputs; }
    // How many channels of a bus the host's arrays have: who connects fewer than there are hands over shorter
    // ones.
    int GetGivenInputs() const { return GetGiven(connectedInputs); }
    int GetGivenOutputs() const { return GetGiven(connectedOutputs); }

    // Of each bus: all, those that the mode takes from the host, and those that the effect processes.
    int GetChannelCount() const;
    int GetHostChannelCount() const;
    int GetProcessingChannelCount() const;
    // The mode changes something; it needs two channels for that.
    bool IsModeActive() const;

    ZStringList inputNames;
    ZStringList outputNames;
    int channelsPerBus = 2;
    ZRelaxed<ZChannelMode> mode = ZChannelMode::LeftAndRight;

private:
    int GetGiven(int connected) const {
        return connected > 0 && connected < channelsPerBus ? connected : channelsPerBus;
    }

    // 0 until the host has told.
    ZRelaxed<int> connectedInputs = 0;
    ZRelaxed<int> connectedOutputs = 0;
};
