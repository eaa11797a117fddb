#pragma once

#include <array>

#include "gui/controls/layouts/layout_strips.h"

// Frames the rectangle with four strips and four corner cells: the place for scroll bars and zoomers.
// Controls are added to a strip or set into a corner.
class ZLayoutCorner : public ZLayout {
public:
    enum Corner { TopLeft, TopRight, BottomLeft, BottomRight };

    explicit ZLayoutCorner(ZControl* owner);

    // A control that was in the corner leaves the layout.
    void SetCorner(Corner corner, ZControl* control);

    void LoadControlAttributes(ZControl* control, const ZXMLItem& element) override;
    ZRect Arrange(ZControl& owner, const ZRect& rect) override;
    int GetAdaptDirections() const override;

    ZLayoutVertical leftStrip{nullptr};
    ZLayoutVertical rightStrip{nullptr};
    ZLayoutHorizontal topStrip{nullptr};
    ZLayoutHorizontal bottomStrip{nullptr};

private:
    struct Frame {
        int left, top, right, bottom;  // thicknesses
        ZVector2DT<int> inner;         // the lengths that the strips need
    };

    std::array<ZLayout*, 4> GetStrips() { return {&leftStrip, &topStrip, &rightStrip, &bottomStrip}; }
    Frame MeasureStrips();
    void ComputeSize(ZLayoutTotals& totals, SizeComputer computer) override;
    // Does nothing: LoadControlAttributes puts the control where its "target" in the markup says.
    void TakeControl(ZControl*) override {}
    void DetachControl(ZControl* control) override;
    void Forget(ZControl* control) override;

    std::array<ZControl*, 4> corners{};
};
