#pragma once

#include "plugin/effect.h"
#include "plugin/parameters/automation_adapter.h"
#include "plugins/equalizer/equalizer_base.h"

// The equalizer's bands as host parameters, seven for each band.
class ZEqualizerBandAutomation : public ZAutomationAdapter {
public:
    static constexpr int SettingCount = 7;

    // A changed parameter makes the effect update itself before the next block.
    ZEqualizerBandAutomation(ZPlugin& owner, ZEqualizerBase& equalizer);

    void SetParameter(int index, double position, int flags) override;
    double GetParameter(int index) const override;
    ZString GetParameterName(int index) const override;
    ZString GetParameterSection(int index) const override;
    ZString GetParameterID(int index) const override;
    ZString GetParameterValueName(int index) const override;
    ZString GetParameterValueNameFrom01(int index, double position) const override;
    std::optional<double> ParseParameterValueName(int index, const ZString& text) const override;
    ZPluginParameterInfo::Type GetParameterType(int index) const override;
    bool IsParameterInterpolated(int index) const override;
    const ZRelaxed<double>* GetInterpolatedPlace(int index) const override;

    // Tells the host what an editor has changed, and answers whether there was anything new. Call it under
    // the effect's lock: during a block the bands hold the steps of a ramp.
    bool SendChangedBandAutomation(int band);
    // Marks the present values as known to the host, so that SendChangedBandAutomation does not send them.
    void Synchronize();

private:
    ZPlugin& effect;
    ZEqualizerBase& settings;
    std::array<ZRelaxed<double>, ZEqualizerBase::BandCount * SettingCount> sent;
};
