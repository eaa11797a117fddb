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
    // Whether the note lengths that the user sees are those of a whole period, or of half a period, for a
    // shape that passes its middle twice. Only the names differ, not the rates.
    enum class LengthNames { Period, HalfPeriod };

    ZAudioPluginHostSync() : ZAudioPluginHostSync({}, LengthNames::Period) {}
    // The suffix distinguishes the keys of several such objects in one effect.
    ZAudioPluginHostSync(const ZString& keySuffix, LengthNames names);
    // Copies the settings only; each owner keeps its own rows.
    ZAudioPluginHostSync(const ZAudioPluginHostSync& other) : ZAudioPluginHostSync() { *this = other; }
    ZAudioPluginHostSync& operator=(const ZAudioPluginHostSync& other);

    std::array<ZPluginParameterInfo*, 4> GetRows() { return {&enable, &length, &type, &phase}; }

    // Call it after any change of the length or type.
    void UpdateRateFactor();

    // Replaces a free-running phase (in periods) and its increment for each sample, as far as the host
    // reports its position and tempo. Takes no lock.
    void ComputePhase(const ZHostTimeInfo& time, double& runningPhase, double& increment,
                      double sampleRate) const;
    // One period in samples; 0 when it is not synchronised. At a slow tempo it can last for hours.
    int GetSyncLength(const ZHostTimeInfo& time, double sampleRate) const;

    // Reads the settings of former versions, which stored the note length otherwise. To be called after the
    // rows are loaded.
    void LoadLegacyLength(const ZStoreContext& context);
    // Loads or saves the settings, for owners that do not add the rows as parameters.
    void Store(const ZStoreContext& context);
    // Sets a random length, type and phase.
    void Randomize();

    ZRelaxed<bool> enabled = false;
    ZPluginParameterInfo enable, length, type, phase;

private:
    static void SetIndex(ZPluginParameterInfo& row, int storedIndex, int offset);

    ZRelaxed<double> rateFactor = 0;  // periods in a whole note
};
