#pragma once

#include "gui/controls/control.h"

// Holds other controls. A framed one can have a caption, and with that be collapsable.
class ZPanel : public ZControl {
public:
    ZPanel(ZControl* parentControl, const ZString& controlId, bool framed = true);
};

// Groups controls and draws nothing itself. Its help is that of its children.
class ZContainer : public ZPanel {
public:
    ZContainer(ZControl* parentControl, const ZString& controlId);
};

// Empty space of a fixed size, which the style scales.
class ZSpacer : public ZControl {
public:
    ZSpacer(ZControl* parentControl, const ZString& controlId, Size size);
};
