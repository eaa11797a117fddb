#pragma once

#include "gui/controls/widgets/static.h"

// Tells in marked-up text how well a sound is in tune. It is meant to be given its text at every tick, and
// reads and paints it only when that has changed.
class ZTuningDisplay : public ZStatic {
public:
    enum class Bar { Input, Output };

    // Marked-up text does not ask for the room of its bars, so that is said here.
    ZTuningDisplay(ZControl* parentControl, Size minimalClientSize);

    void ShowMarkup(const ZString& markup);
    const ZString& GetMarkup() const { return shownMarkup; }
    // The markup of a bar that leaves its middle by so many cents.
    static ZString FormatBar(Bar bar, int cents, int barHeight);

private:
    ZString shownMarkup;
};
