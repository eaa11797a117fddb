#include "gui/controls/widgets/static.h"

#include "gui/controls/layouts/layout_grid.h"

ZStatic::ZStatic(ZControl* parentControl, const ZString& controlId, const ZContent& label, bool stretch)
    : ZControlContent(parentControl, controlId, label) {
    tabStop = false;
    passive = true;
    controlType = ZControlType::Static;
    if (!stretch) layoutRatioX = 0;
    ApplyDefaultSize();
}

ZStaticMultiLine::ZStaticMultiLine(ZControl* parentControl, const ZString& controlId, const ZContent& text)
    : ZStatic(parentControl, controlId, text, true) {
    if (content.Data().textOptions & ZTextLayoutBits::SingleLine)
        content.Edit().textOptions &= ~ZTextLayoutBits::SingleLine;
}

ZStatic& ZControl::AddLabeledControl(const ZContent& label, ZControl& control) {
    ZLayout& layout = layouts.IsEmpty() ? AddLayout<ZLayoutGrid>(2) : *layouts.back();
    auto& labelControl = layout.Add<ZStatic>(control.GetId() + "Label", label);
    labelControl.layoutRatioY = 0;
    control.layoutRatioX = 100;
    control.linkedLabel = &labelControl;
    layout.AddControl(control);
    return labelControl;
}
