#include "gui/graphs/axes/static_axis.h"

#include "gui/controls/content/content_drawing.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"

ZStaticAxis::ZStaticAxis(ZControl* parentControl, const ZString& controlId,
                         std::shared_ptr<ZAxisRenderer> marks)
    : ZControl(parentControl, controlId), renderer(std::move(marks)) {
    controlType = ZControlType::Static;
    font = ZStdFont::Small;
    tabStop = false;
    passive = true;
    minimalClientWidth = minimalClientHeight = 12;
    ApplyDefaultSize();
}

void ZStaticAxis::Draw(ZDrawer& drawer) {
    if (!renderer) return;
    using Orientation = ZAxisRenderer::Orientation;
    const bool horizontal = height < width;
    const ZAxisLayout layout = renderer->Layout(
        drawer, bounds, horizontal ? Orientation::Horizontal : Orientation::Vertical, {}, labelGap);

    const ZColor tickColor = ZFade(drawer.GetStateColor(ZStdColor::Shape), 128);
    const int farEdge = horizontal ? bounds.bottom : bounds.right;
    const int tickStart = flipSide ? (horizontal ? bounds.top : bounds.left) : farEdge - tickLength + 1;
    const int tickEnd = tickStart + tickLength - 1;
    for (ZAxisLayout::Mark mark : layout.marks) {
        const int at = ZTruncate<int>(mark.pixel);
        const ZRect tick = horizontal ? ZRect{at, tickStart, at, tickEnd} : ZRect{tickStart, at, tickEnd, at};
        if (drawTicks) drawer.FillRectangle(tick, tickColor, ZColorOp::Alphablend);
        if (!horizontal && !flipSide) mark.label.Edit().alignment = static_cast<uint8_t>(ZAlignment::Right);
        ZDrawContent(mark.label, drawer, mark.rect);
    }
}
