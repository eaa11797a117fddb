#pragma once

#include "dsp/meter_levels.h"
#include "plugin/audio/ports.h"

struct ZPluginDisplayState;

// The levels before and behind the whole plug-in, and the effect's gain reduction. They are measured under
// the processing lock, and only while an editor shows them.
class ZShellMeters {
public:
    void Prepare(int channelCount, int sampleRate);
    void MeasureInput(const ZPorts& ports, int count);
    void MeasureOutput(const ZPorts& ports, const ZPluginDisplayState& effect, int count);

    ZMeterChannels channels;
    ZMeterLevels input;
    ZMeterLevels output;
    ZGainReductionLevels reduction;
    bool hasReduction = false;
};
