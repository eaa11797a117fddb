#pragma once

#include "plugin/modulators/lfo_source.h"

// Walks from one random level to the next. The same place in a song always gives the same levels.
class ZLFORandomizer final : public ZLFOSource {
public:
    ZLFORandomizer();

    void Prepare(double rate) override;
    double Process(const ZModulatorInput& input, bool sideChain) override;

    ZPluginParameterInfo speed;       // log2 of the number of levels in a quarter note
    ZPluginParameterInfo smoothness;  // 0 = straight lines, 1 = curves

private:
    double AdvanceClock(const ZModulatorInput& input);

    double clock = 0;  // used while the host reports no position
};
