#pragma once

#include <array>
#include <functional>

#include "gui/graphs/meters/bar_meter.h"
#include "gui/graphs/meters/peak_meter.h"

// A meter with a bar for each channel. Where there are more channels than bars, its menu chooses among them.
class ZChannelMeter : public ZPeakMeter::Item {
public:
    ZChannelMeter(ZControl* parentControl, const ZString& name, ZMeterChannels& shownChannels);

protected:
    static constexpr int BarCount = ZMeterChannels::MaxShown;
    virtual void UpdateBar(int bar) = 0;

private:
    void UpdateRanges() override;
    void BuildMenu(ZMenu& menu) override;
    void OnMenuChoice(int first) override { channels.chosen = first; }

    ZMeterChannels& channels;
    int shownCount = BarCount;
};

// Shows the square root of the amplitude, in red near the top.
class ZLevelMeter : public ZChannelMeter {
public:
    ZLevelMeter(ZControl* parentControl, const ZString& name, ZMeterChannels& shownChannels,
                ZMeterLevels& shownLevels);

private:
    void UpdateBar(int bar) override;
    ZString FormatValue() const override;
    void ResetMaximum() override { levels.ResetMaximum(); }

    ZMeterLevels& levels;
    std::array<ZBarMeter::Range2Colors, BarCount> level;
    std::array<ZBarMeter::Range2Colors, BarCount> hold;
};

// Its bars reach from the top down to the gain.
class ZGainReductionMeter : public ZChannelMeter {
public:
    // Where a gain lies on the bar, from 0 to 1.
    using Scale = std::function<double(double gain)>;

    ZGainReductionMeter(ZControl* parentControl, const ZString& name, ZMeterChannels& shownChannels,
                        ZGainReductionLevels& shownLevels, ZStdColor color, Scale barScale);

private:
    void UpdateBar(int bar) override;
    ZString FormatValue() const override;
    void ResetMaximum() override { levels.ResetLowestGain(); }

    ZGainReductionLevels& levels;
    Scale scale;
    std::array<ZBarMeter::RangeColor, BarCount> level;
    std::array<ZBarMeter::RangeColor, BarCount> hold;
};
