#pragma once

#include <algorithm>
#include <array>

#include "plugin/audio/channel_layout.h"

// Pointers to the channels of one block. Every input bus has eight pointers, even if it has fewer channels,
// so that the side-chain's first channel is always number 8. None of them is null.
struct ZPorts {
    static constexpr int PlacesPerBus = ZChannelLayout::MaxChannels;

    explicit ZPorts(int inputBuses) : busCount(inputBuses) {}
    // Copies only what is in use.
    ZPorts(const ZPorts& other) : busCount(other.busCount), outputs(other.outputs) {
        std::copy_n(other.inputs.begin(), busCount * PlacesPerBus, inputs.begin());
    }
    ZPorts& operator=(const ZPorts&) = delete;

    const float** GetBus(int bus) { return &inputs[bus * PlacesPerBus]; }
    void Advance(int samples) {
        for (int place = 0; place < busCount * PlacesPerBus; ++place) inputs[place] += samples;
        for (float*& output : outputs) output += samples;
    }

    const int busCount;
    std::array<const float*, ZChannelLayout::MaxBuses * PlacesPerBus> inputs;
    std::array<float*, PlacesPerBus> outputs;
};

class ZChannelBuffers {
public:
    void Reserve(int channels, int newLength) {
        length = newLength;
        samples.assign(static_cast<size_t>(channels) * length, 0);
    }
    float* Get(int channel) { return samples.data() + static_cast<size_t>(channel) * length; }

private:
    int length = 0;
    ZList<float> samples;
};
