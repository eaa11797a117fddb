#include "gui/graphs/meters/tuning_display.h"

#include "core/text/formatter.h"
#include "gui/richtext/stml.h"

ZTuningDisplay::ZTuningDisplay(ZControl* parentControl, Size minimalClientSize)
    : ZStatic(parentControl, "Log", "", true) {
    controlType = ZControlType::Control;
    layoutRatioX = layoutRatioY = 100;
    minimalClientWidth = minimalClientSize.x;
    minimalClientHeight = minimalClientSize.y;
}

void ZTuningDisplay::ShowMarkup(const ZString& markup) {
    if (markup == shownMarkup) return;
    shownMarkup = markup;
    SetContent(ZStmlContent(markup));
}

ZString ZTuningDisplay::FormatBar(Bar bar, int cents, int barHeight) {
    return ZFormat(
        "<indicator width=100% height={0} value={1} min=-100 max=100 color={2} bordercolor=A8B4C4FF />",
        barHeight, cents, bar == Bar::Input ? "FF9585EE" : "8ADBA4EE");
}
