#pragma once

#include "dsp/meter_levels.h"
#include "gui/controls/widgets/panel.h"

class ZBarMeter;
class ZButton;
class ZMenu;

// A panel of level meters and their scales. Twenty times a second it reads the levels that the plug-in writes
// (meter_levels.h), repaints what has changed, and reports by ZMeterChannels::isShown whether it is visible.
//
//     auto& meters = bar.Add<ZPeakMeter>("Meters", channels);
//     meters.CreateAxisdB();
//     meters.CreatePeakMeter("Out", outputLevels);
//
// Meters and scales go into its newest layout, or side by side without one. The data must outlive it.
class ZPeakMeter : public ZControl {
public:
    // A column of bars with a name above and a value below. Derive from it for further kinds of meters.
    class Item : public ZContainer {
    public:
        Item(ZControl* parentControl, const ZString& name, int barCount);

        void UpdateDisplay();

    protected:
        virtual void UpdateRanges() = 0;
        virtual ZString FormatValue() const = 0;
        // Called by a click on the value.
        virtual void ResetMaximum() = 0;
        // Called by a right click. The menu is shown only if it has items.
        virtual void BuildMenu(ZMenu& menu) = 0;
        virtual void OnMenuChoice(int value) = 0;

        ZList<ZBarMeter*> bars;

    private:
        void ShowMenu();

        ZButton* valueButton;
    };

    ZPeakMeter(ZControl* parentControl, const ZString& controlId, ZMeterChannels& shownChannels);
    ~ZPeakMeter() override;

    // A level meter for the scale of CreateAxisdB.
    Item& CreatePeakMeter(const ZString& name, ZMeterLevels& levels);
    // Meters with bars from the top down, for CreateAxisdB and for CreateAxisdBLogarithmic(bottomdB, 0).
    Item& CreateGainReductionMeter(const ZString& name, ZGainReductionLevels& levels,
                                   ZStdColor color = ZStdColor::Shape);
    Item& CreateGainReductionMeterLogarithmic(const ZString& name, ZGainReductionLevels& levels,
                                              double bottomdB, ZStdColor color = ZStdColor::Shape);
    // Adds a meter of another class. Its constructor gets the parent, followed by these arguments.
    template <std::derived_from<Item> Kind, typename... Arguments>
    Kind& CreateItem(Arguments&&... arguments) {
        Kind& item = Add<Kind>(std::forward<Arguments>(arguments)...);
        TakeItem(item);
        return item;
    }

    // A scale stands to the left of its meter, a mirrored one to the right.
    ZControl& CreateAxisdB(bool mirrored = false, bool ticks = true);
    // A step of 0 divides the range into four.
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
