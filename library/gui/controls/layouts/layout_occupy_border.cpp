#include "gui/controls/layouts/layout_occupy_border.h"

#include "gui/controls/markup/attributes.h"

void ZLayoutOccupyBorder::LoadFromXml(const ZXMLItem& element) {
    ZLayout::LoadFromXml(element);
    ZReadAttribute(element, "x1", x1);
    ZReadAttribute(element, "y1", y1);
    ZReadAttribute(element, "x2", x2);
    ZReadAttribute(element, "y2", y2);
}

ZRect ZLayoutOccupyBorder::Arrange(ZControl&, const ZRect& rect) {
    const int left = rect.left + x1, top = rect.top + y1;
    return {left, top, std::max(rect.right - x2, left), std::max(rect.bottom - y2, top)};
}

// Asks for a middle that is at least as high as the upper and the lower margin together.
void ZLayoutOccupyBorder::ComputeSize(ZLayoutTotals& totals, SizeComputer) {
    const int horizontal = x1 + x2, vertical = y1 + y2;
    totals.outer.x += horizontal;
    totals.outer.y += vertical;
    totals.inner.x = std::max(0, totals.inner.x - horizontal);
    totals.inner.y = std::max({0, totals.inner.y - vertical, vertical});
    totals.ClearGaps();
}

void ZLayoutOccupyBorder::TakeControl(ZControl*) {
    throw ZException(ZFormat("Service \"{0}\" is not implemented.", "add control to occupy-space layout"),
                     ZError::NotImplemented);
}
