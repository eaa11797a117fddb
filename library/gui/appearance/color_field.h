#pragma once

#include "gui/controls/control.h"
#include "gui/raster/bitmap.h"
#include "gui/raster/color_model.h"

// Hue, saturation and value of the colour. What that does not decide stays as it was: the hue of a grey, the
// saturation of black, and all three while they round to this very colour.
ZHSV ZFollowColor(ZHSV before, ZColor color);

// Hue, saturation and value to point at: one of them along an upright strip, the other two over a square
// beside it. A pixel is one step of each, so neither is scaled with the style.
class ZColorEditorField : public ZControl {
public:
    // What the strip shows.
    enum class Axis { Hue, Saturation, Value };

    ZColorEditorField(ZControl* parentControl, const ZString& controlId);

    // None of the setters notifies.
    ZHSV GetHSV() const { return hsv; }
    void SetHSV(ZHSV newHSV);
    // Opaque.
    ZColor GetColor() const { return ZSetHSV({}, hsv); }
    void SetColor(ZColor color) { SetHSV(ZFollowColor(hsv, color)); }
    void SetAxis(Axis newAxis);

    Size ComputeContentSize() override;
    void Draw(ZDrawer& drawer) override;
    bool OnEvent(const ZSystemEvent& event) override;

private:
    void RebuildField();
    void RebuildStrip();
    void PickAt(Point point);

    ZHSV hsv{0, 128, 128};
    Axis axis = Axis::Hue;
    ZBitmap field;
    ZBitmap strip;
};
