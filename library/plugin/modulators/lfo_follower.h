#pragma once

#include <array>

#include "dsp/filters.h"
#include "plugin/modulators/lfo_source.h"

// Follows how loud the input is, within a band of frequencies.
class ZLFOFollower final : public ZLFOSource {
public:
    ZLFOFollower();

    void Prepare(double rate) override;
    void Forget() { amplitude = level = 0; }
    // Answers the level at the end of the previous piece.
    double Process(const ZModulatorInput& input, bool sideChain) override;
    void Store(const ZStoreContext& context) override;

    ZPluginParameterInfo attack, release;
    ZPluginParameterInfo threshold;
    ZPluginParameterInfo levelMin, levelMax;        // decibels that levels 0 and 1 stand for
    ZPluginParameterInfo bandPassMin, bandPassMax;  // log10 of hertz
    ZPluginParameterInfo bandPassQ;
    ZRelaxed<bool> maximize = false;  // everything above the threshold is equally loud
    ZRelaxed<ZLFOFollowerMode> mode = ZLFOFollowerMode::Logarithmic;

private:
    struct Band {
        ZAudioFilters::SectionState highPass, lowPass;
    };

    bool IsWholeBand() const;
    double GetLevel() const;

    std::array<Band, ZAudioEffectPlugin::MaxChannels> bands;
    double amplitude = 0;
    double level = 0;
};
