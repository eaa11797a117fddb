#include "gui/controls/refit.h"

#include "gui/controls/control.h"

void ZRefitWindow(ZControl& window) {
    const ZControl::Size spare{window.width - window.minimalWidth, window.height - window.minimalHeight};
    window.ResetDetectedMinimalSize();
    if (window.shown && window.autoSize && window.autodetectMinimalSize && !window.IsMaximized())
        window.SetSize({window.minimalWidth + spare.x, window.minimalHeight + spare.y});
}
