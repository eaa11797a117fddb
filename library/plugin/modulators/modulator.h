#pragma once

#include <span>

#include "plugin/audio/ports.h"
#include "plugin/parameters/parameter_link.h"

class ZParameterTable;
class ZPlugin;
struct ZHostTimeInfo;

// What a modulator hears of one piece of a block.
struct ZModulatorInput {
    const ZHostTimeInfo& time;
    const float* const* inputs;  // every bus has eight places
    int busCount;
    int channelCount;  // of a bus
    int count;

    // Without a side-chain the main input takes its place.
    std::span<const float* const> GetChannels(bool sideChain) const {
        return {inputs + (sideChain && busCount > 1 ? ZPorts::PlacesPerBus : 0),
                static_cast<size_t>(channelCount)};
    }
};

// Moves parameters of its plug-in while the audio runs. Few products have modulators, and only these carry
// their code: the shell knows them by this interface alone.
//
// Process, Prepare, Forget and ProcessNote are called under the processing lock.
class ZModulator : public ZParameterToEditContainer {
public:
    using ZParameterToEditContainer::ZParameterToEditContainer;

    // Shows its settings to the host.
    virtual void Register(ZParameterTable& table) = 0;
    // Starts anew, also while the song plays: what follows its loudness goes on.
    virtual void Prepare(double sampleRate) = 0;
    // The host starts anew, and what comes next has nothing to do with the sound before.
    virtual void Forget() = 0;
    virtual bool IsRunning() const = 0;
    virtual void Process(const ZModulatorInput& input) = 0;
    // Channels run from 1 to 16.
    virtual void ProcessNote(int channel, int note, double velocity, bool on) = 0;
    // Draws other settings, and one of the parameters that may be randomized.
    virtual void Randomize(const ZParameterTable& table) = 0;
    virtual void Store(const ZStoreContext& context) = 0;
    // Follows a load once all is loaded that may be a target.
    virtual void OnSettingsLoaded() = 0;
};

// Number 0 is "LFO 1".
using ZModulatorFactory = std::unique_ptr<ZModulator> (*)(ZAudioPlugin& plugin, ZPlugin& effect, int number);
std::unique_ptr<ZModulator> ZCreateLFO(ZAudioPlugin& plugin, ZPlugin& effect, int number);
