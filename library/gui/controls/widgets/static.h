#pragma once

#include "gui/controls/widgets/control_content.h"

// A label or a picture. Unless it stretches, it takes no spare width.
class ZStatic : public ZControlContent {
public:
    ZStatic(ZControl* parentControl, const ZString& controlId, const ZContent& label = "",
            bool stretch = false);
};

// A text that wraps in the space that it is given. Make it plastic to have it ask for the height it needs.
class ZStaticMultiLine : public ZStatic {
public:
    ZStaticMultiLine(ZControl* parentControl, const ZString& controlId, const ZContent& text = "");
    ZStaticMultiLine(ZControl* parentControl, const ZString& controlId, const ZString& text,
                     uint8_t textOptions)
        : ZStaticMultiLine(parentControl, controlId, ZContent(text, textOptions)) {}
};
