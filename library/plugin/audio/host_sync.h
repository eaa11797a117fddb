#pragma once

#include <array>

#include "plugin/effect.h"

// Locks a low-frequency oscillator, or a delay, to the host's tempo and place in the song. The setting is a
// note length; an effect lists its four rows behind its own:
//
//     for (ZPluginParameterInfo* row : sync.GetRows()) Add(*row);
//
// calls UpdateRateFactor in its Update and ComputePhase before each block.
class ZAudioPluginHostSync {
public:
    // What a length is called: one period, or half of it, for a shape that passes its middle twice. The rates
    // are the same.
    enum class LengthNames { Period, HalfPeriod };

    ZAudioPluginHostSync() : ZAudioPluginHostSync({}, LengthNames::Period) {}
    // The suffix keeps the keys apart in an effect that has several.
    ZAudioPluginHostSync(const ZString& keySuffix, LengthNames names);
    // The settings; the rows stay those of their owner.
    ZAudioPluginHostSync(const ZAudioPluginHostSync& other) : ZAudioPluginHostSync() { *this = other; }
    ZAudioPluginHostSync& operator=(const ZAudioPluginHostSync& other);

    std::array<ZPluginParameterInfo*, 4> GetRows() { return {&enable, &length, &type, &phase}; }

    // After any change of the length or type.
    void UpdateRateFactor();

    // Replaces a free-running phase (in periods) and its increment for each sample, as far as the host tells
    // its tempo and position. Takes no lock.
    void ComputePhase(const ZHostTimeInfo& time, double& runningPhase, double& increment,
                      double sampleRate) const;
    // One period in samples; 0 when it is not synchronised. A slow tempo gives any number of hours.
    int GetSyncLength(const ZHostTimeInfo& time, double sampleRate) const;

    // Reads the settings of former versions, which stored the note length otherwise. To be called after the
    // rows are loaded.
    void LoadLegacyLength(const ZStoreContext& context);
    // For owners whose settings are no parameters.
    void Store(const ZStoreContext& context);
    // Draws a new length, type and phase.
    void Randomize();

    ZRelaxed<bool> enabled = false;
    ZPluginParameterInfo enable, length, type, phase;

private:
    static void SetIndex(ZPluginParameterInfo& row, int storedIndex, int offset);

    ZRelaxed<double> rateFactor = 0;  // periods in a whole note
};
