#pragma once

#include <span>

#include "plugin/audio/ports.h"
#include "plugin/parameters/parameter_link.h"

class ZParameterTable;
class ZPlugin;
struct ZHostTimeInfo;

// What a modulator receives for one piece of a block.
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
    // Restarts at this sample rate. This may happen while the song plays, so a follower keeps its level.
    virtual void Prepare(double sampleRate) = 0;
    // The host starts the processing: forgets what was measured of the previous sound.
    virtual void Forget() = 0;
    virtual bool IsRunning() const = 0;
    virtual void Process(const ZModulatorInput& input) = 0;
    // Channels run from 1 to 16.
    virtual void ProcessNote(int channel, int note, double velocity, bool on) = 0;
    // Sets random settings, and picks a random target among the parameters that may be randomized.
    virtual void Randomize(const ZParameterTable& table) = 0;
    virtual void Store(const ZStoreContext& context) = 0;
    // Called after a load, when all possible targets are loaded too.
    virtual void OnSettingsLoaded() = 0;
};

// Number 0 is "LFO 1".
using ZModulatorFactory = std::unique_ptr<ZModulator> (*)(ZAudioPlugin& plugin, ZPlugin& effect, int number);
std::unique_ptr<ZModulator> ZCreateLFO(ZAudioPlugin& plugin, ZPlugin& effect, int number);
