#include "gui/controls/widgets/color_box.h"

#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"

ZColorBox::ZColorBox(ZControl* parentControl, const ZString& controlId) : ZControl(parentControl, controlId) {
    tabStop = false;
    passive = true;
    controlType = ZControlType::NoBackground;
    ApplyDefaultSize();
}

void ZColorBox::Draw(ZDrawer& drawer) {
    const ZRect client = GetClientRect();
    const ZRect rect{client.left + inset, client.top + inset, client.right - inset, client.bottom - inset};
    const ZColor plain = colorAlpha ? ZFade(drawer.GetStateColor(colorIndex), colorAlpha) : color;
    const ZColor fill = ZFade(plain, drawer.GetOpacity());
    if (cornerRadius)
        drawer.FillRoundRectangle(rect, cornerRadius, fill, ZColorOp::Alphablend);
    else
        drawer.FillRectangle(rect, fill, ZColorOp::Alphablend);
}
