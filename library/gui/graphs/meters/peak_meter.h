#pragma once

#include "dsp/meter_levels.h"
#include "gui/controls/widgets/panel.h"

class ZBarMeter;
class ZButton;
class ZMenu;

// A panel of level meters and their scales. It looks at the data that somebody else feeds (meter_levels.h)
// twenty times a second, repaints what has changed, and tells the feeder whether it can be seen.
//
//     auto& meters = bar.Add<ZPeakMeter>("Meters", channels);
//     meters.CreateAxisdB();
//     meters.CreatePeakMeter("Out", outputLevels);
//
// All that it creates goes into its newest layout, or side by side without one. The data must outlive it.
class ZPeakMeter : public ZControl {
public:
    // A column of bars with a name above and a value below. Meters of other things than peaks derive from it.
    class Item : public ZContainer {
    public:
        Item(ZControl* parentControl, const ZString& name, int barCount);

        // Brings the ranges of the bars and the value up to date.
        void UpdateDisplay();

    protected:
        virtual void UpdateRanges() = 0;
        virtual ZString FormatValue() const = 0;
        // A click on the value.
        virtual void ResetMaximum() = 0;
        // A right click. The menu is shown when it has got items.
        virtual void BuildMenu(ZMenu& menu) = 0;
        virtual void OnMenuChoice(int value) = 0;

        ZList<ZBarMeter*> bars;

    private:
        void ShowMenu();

        ZButton* valueButton;
    };

    ZPeakMeter(ZControl* parentControl, const ZString& controlId, ZMeterChannels& shownChannels);
    ~ZPeakMeter() override;

    // On the scale of CreateAxisdB.
    Item& CreatePeakMeter(const ZString& name, ZMeterLevels& levels);
    // Bars that hang from the top: on the scale of CreateAxisdB, and on one of decibels from the bottom to 0.
    Item& CreateGainReductionMeter(const ZString& name, ZGainReductionLevels& levels,
                                   ZStdColor color = ZStdColor::Shape);
    Item& CreateGainReductionMeterLogarithmic(const ZString& name, ZGainReductionLevels& levels,
                                              double bottomdB, ZStdColor color = ZStdColor::Shape);
    // The arguments are those that follow the parent in its constructor.
    template <std::derived_from<Item> Kind, typename... Arguments>
    Kind& CreateItem(Arguments&&... arguments) {
        Kind& item = Add<Kind>(std::forward<Arguments>(arguments)...);
        TakeItem(item);
        return item;
    }

    // A scale stands to the left of its meter, a mirrored one to the right.
    ZControl& CreateAxisdB(bool mirrored = false, bool ticks = true);
    // A step of 0 divides it into four.
    ZControl& CreateAxisdBLogarithmic(double minimum, double maximum, bool mirrored = false,
                                      bool ticks = true, int step = 0, bool withUnit = true);

    void Refresh() override;
    void OnTimer() override;

private:
    void TakeItem(Item& item);
    ZControl& Place(ZControl& child);

    ZMeterChannels& channels;
    ZList<ZControlPointer<Item>> items;
};
