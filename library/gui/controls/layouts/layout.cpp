#include "gui/controls/layouts/layout.h"

#include "gui/controls/control.h"
#include "gui/controls/markup/attributes.h"
#include "gui/controls/style.h"

ZLayout::ZLayout(ZControl* owner) : ownerControl(owner) {
    if (owner) owner->layouts.Add(this);
}

ZLayout::~ZLayout() {
    while (!controls.IsEmpty()) ZLayout::DetachControl(controls.back());
    if (ownerControl) std::erase(ownerControl->layouts, this);
}

void ZLayout::RemoveFromAll(ZControl* control) {
    if (control->ownerLayout) control->ownerLayout->Forget(control);
    if (!control->parent) return;
    for (ZLayout* layout : control->parent->layouts) layout->Forget(control);
}

void ZLayout::MoveToFront() {
    if (!ownerControl) return;
    std::erase(ownerControl->layouts, this);
    ownerControl->layouts.InsertAt(0, this);
}

void ZLayout::LoadFromXml(const ZXMLItem& element) {
    ZReadAttribute(element, "layoutspace", space);
    ZReadAttribute(element, "deflayoutborderx", defaultBorderX);
    ZReadAttribute(element, "deflayoutbordery", defaultBorderY);
}

void ZLayout::LoadControlAttributes(ZControl*, const ZXMLItem&) {}

ZRect ZLayout::Arrange(ZControl&, const ZRect& rect) {
    return rect;
}

void ZLayout::ComputeMinimalSize(ZControl&, ZLayoutTotals& totals) {
    ComputeSize(totals, SizeComputer::Minimal);
}

void ZLayout::ComputeSize(ZLayoutTotals&, SizeComputer) {}

void ZLayout::TakeControl(ZControl* control) {
    AttachControl(control);
    control->layoutSpace = 0;
}

void ZLayout::AttachControl(ZControl* control) {
    control->layoutPlaced = true;
    if (defaultBorderX >= 0) control->layoutBorderX = defaultBorderX;
    if (defaultBorderY >= 0) control->layoutBorderY = defaultBorderY;
    control->ownerLayout = this;
    controls.Add(control);
}

void ZLayout::DetachControl(ZControl* control) {
    controls.RemoveAt(static_cast<int>(std::ranges::find(controls, control) - controls.begin()));
    // The control may have moved to another layout since.
    if (control->ownerLayout != this) return;
    control->layoutPlaced = false;
    control->ownerLayout = nullptr;
}

void ZLayout::Forget(ZControl* control) {
    while (std::ranges::count(controls, control)) DetachControl(control);
}

int ZLayout::GetSpacing() const {
    return controls.IsEmpty() ? 0 : controls[0]->GetStyle().GetMetric(ZStdMetric::DefLayoutSpace) + space;
}
