#pragma once

#include "gui/controls/layouts/layout.h"

// Keeps margins free. Adding a control to it throws.
class ZLayoutOccupyBorder : public ZLayout {
public:
    explicit ZLayoutOccupyBorder(ZControl* owner, int left = 0, int top = 0, int right = 0, int bottom = 0)
        : ZLayout(owner), x1(left), y1(top), x2(right), y2(bottom) {}

    void LoadFromXml(const ZXMLItem& element) override;
    ZRect Arrange(ZControl& owner, const ZRect& rect) override;

    int x1, y1, x2, y2;

private:
    void TakeControl(ZControl* control) override;
    void ComputeSize(ZLayoutTotals& totals, SizeComputer computer) override;
};
