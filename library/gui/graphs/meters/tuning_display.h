#pragma once

#include "gui/controls/widgets/static.h"

// Shows in marked-up text how well a sound is in tune. It can be given its text at every tick: only a changed
// one is parsed and painted.
class ZTuningDisplay : public ZStatic {
public:
    enum class Bar { Input, Output };

    // The caller gives the minimum size, since marked-up text does not ask for the room of its bars.
    ZTuningDisplay(ZControl* parentControl, Size minimalClientSize);

    void ShowMarkup(const ZString& markup);
    const ZString& GetMarkup() const { return shownMarkup; }
    // The markup of a bar that extends from its middle by this many cents.
    static ZString FormatBar(Bar bar, int cents, int barHeight);

private:
    ZString shownMarkup;
};
