#pragma once

#include "gui/controls/control.h"

// An area of one colour: a separating line, a legend's swatch.
class ZColorBox : public ZControl {
public:
    ZColorBox(ZControl* parentControl, const ZString& controlId);

    Size ComputeContentSize() override { return {1, 1}; }
    void Draw(ZDrawer& drawer) override;

    ZStdColor colorIndex = ZStdColor::Shape;
    uint8_t colorAlpha = 255;  // of the style's colour; 0 shows `color` instead
    ZColor color;
    int cornerRadius = 0;
    int inset = 0;
};
