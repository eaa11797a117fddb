#pragma once

#include "gui/controls/control.h"
#include "gui/raster/bitmap.h"
#include "gui/raster/color_model.h"

// The colour as hue, saturation and value. `before` is returned if it still gives this colour; otherwise it
// only supplies what the colour leaves open: the hue of a grey, and the saturation of black.
ZHSV ZFollowColor(ZHSV before, ZColor color);

// A picker for hue, saturation and value: one of them along a vertical strip, the other two over a square
// beside it. Each pixel is one step of a component, so strip and square are not scaled with the style.
class ZColorEditorField : public ZControl {
public:
    // The component that the strip shows.
    enum class Axis { Hue, Saturation, Value };

    ZColorEditorField(ZControl* parentControl, const ZString& controlId);

    // None of the setters notifies.
    ZHSV GetHSV() const { return hsv; }
    void SetHSV(ZHSV newHSV);
    // Always opaque.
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
