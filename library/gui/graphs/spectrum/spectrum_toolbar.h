#pragma once

#include "gui/controls/widgets/button.h"
#include "gui/graphs/spectrum/spectrum_display.h"

// The row of flat buttons along the top of a spectrum display. The display's owner may add buttons before
// those of the analyzer. Row and buttons belong to the display.
class ZSpectrumToolbar {
public:
    struct Options {
        bool fullSettings = false;  // with "Enable", "Averaging" and "Smoothness"
        bool sideChain = false;
        bool pre = false;
    };

    explicit ZSpectrumToolbar(ZSpectrumDisplay& owner);

    // Adds a button, and translates its help.
    ZButton& AddButton(const ZString& id, const ZContent& face, const char* help);
    void AddAnalyzerButtons(Options options);

private:
    template <typename Field>
    ZButton& AddSwitch(const ZString& id, const ZContent& face, Field field, ZSpectrumDisplay::Reach reach,
                       const char* help);
    template <typename Action>
    void AddAction(const ZString& id, const ZContent& face, Action action, const char* help);

    ZSpectrumDisplay& display;
    ZLayout& row;
};
