#include "gui/graphs/meters/channel_meters.h"

#include <cmath>

#include "gui/lists/menu/menu.h"
#include "values/format.h"

ZChannelMeter::ZChannelMeter(ZControl* parentControl, const ZString& name, ZMeterChannels& shownChannels)
    : Item(parentControl, name, BarCount), channels(shownChannels) {}

void ZChannelMeter::UpdateRanges() {
    const int count = channels.GetShownCount();
    if (std::exchange(shownCount, count) != count) {
        for (int i = 0; i < BarCount; ++i) bars[i]->SetVisible(i < count);
        if (window->shown) window->ResetDetectedMinimalSize();
    }
    for (int i = 0; i < count; ++i) UpdateBar(i);
}

void ZChannelMeter::BuildMenu(ZMenu& menu) {
    const int hidden = channels.count - BarCount;
    for (int first = 0; hidden > 0 && first <= hidden; ++first) {
        ZString text = ZTranslate("Show channels ");
        for (int i = 0; i < BarCount; ++i) text += (i ? " & " : "") + ZString::FromInteger(first + i + 1);
        const bool isShown = first == channels.GetFirstShown();
        menu.NewItem(ZContent(text, isShown ? ZStdIcon::CheckBoxOn : ZStdIcon::CheckBoxOff), first);
    }
}

ZLevelMeter::ZLevelMeter(ZControl* parentControl, const ZString& name, ZMeterChannels& shownChannels,
                         ZMeterLevels& shownLevels)
    : ZChannelMeter(parentControl, name, shownChannels), levels(shownLevels) {
    levels.ResetMaximum();
    for (int i = 0; i < BarCount; ++i) {
        level[i].split = hold[i].split = 0.9;
        bars[i]->ranges = {&level[i], &hold[i]};
    }
}

void ZLevelMeter::UpdateBar(int bar) {
    level[bar].to = std::sqrt(levels.GetLevel(bar));
    hold[bar].from = hold[bar].to = std::sqrt(levels.GetHeldPeak(bar));
}

ZString ZLevelMeter::FormatValue() const {
    return ZFormatDecibels(levels.GetMaximum());
}

ZGainReductionMeter::ZGainReductionMeter(ZControl* parentControl, const ZString& name,
                                         ZMeterChannels& shownChannels, ZGainReductionLevels& shownLevels,
                                         ZStdColor color, Scale barScale)
    : ZChannelMeter(parentControl, name, shownChannels), levels(shownLevels), scale(std::move(barScale)) {
    levels.ResetLowestGain();
    for (int i = 0; i < BarCount; ++i) {
        level[i].color = hold[i].color = {color};
        level[i].to = 1;
        bars[i]->ranges = {&level[i], &hold[i]};
    }
}

void ZGainReductionMeter::UpdateBar(int bar) {
    level[bar].from = scale(levels.GetGain(bar));
    hold[bar].from = hold[bar].to = scale(levels.GetHeldGain(bar));
}

ZString ZGainReductionMeter::FormatValue() const {
    return ZFormatDecibels(levels.GetLowestGain());
}
