#include "gui/controls/widgets/panel_gradient.h"

#include "gui/raster/drawer.h"

namespace {

ZColor GetColor(ZDrawer& drawer, ZPanelGradient::Shade shade) {
    const auto scale = [&](uint8_t channel) {
        return static_cast<int>(std::clamp(channel * shade.factor, 0.0f, 255.0f));
    };
    const ZColor color = drawer.GetStateColor(shade.color);
    return ZColor(scale(color.red), scale(color.green), scale(color.blue), color.alpha);
}

}  // namespace

ZPanelGradient::ZPanelGradient(ZControl* parentControl, const ZString& controlId, const ZContent& label)
    : ZStatic(parentControl, controlId, label, true) {
    controlType = ZControlType::NoBackground;
}

void ZPanelGradient::Draw(ZDrawer& drawer) {
    const auto drawLine = [&](const std::optional<Shade>& line, const ZRect& edge) {
        if (line) drawer.FillRectangle(edge, GetColor(drawer, *line), ZColorOp::Alphablend);
        return line.has_value();
    };
    ZRect rect = fullClientRect;
    if (drawLine(leftLine, {rect.left, rect.top, rect.left, rect.bottom})) ++rect.left;
    if (drawLine(topLine, {rect.left, rect.top, rect.right, rect.top})) ++rect.top;
    if (drawLine(rightLine, {rect.right, rect.top, rect.right, rect.bottom})) --rect.right;
    if (drawLine(bottomLine, {rect.left, rect.bottom, rect.right, rect.bottom})) --rect.bottom;

    ZColor top = topColor.value_or(GetColor(drawer, topShade));
    ZColor bottom = bottomColor.value_or(GetColor(drawer, bottomShade));
    top.alpha = bottom.alpha = 255;
    drawer.FillRectangleGradient(rect, top, bottom, Vertical, ZColorOp::Alphablend);
    ZStatic::Draw(drawer);
}

bool ZPanelGradient::OnEvent(const ZSystemEvent& event) {
    if (event.type != ZSystemEvent::LeftDown) return ZStatic::OnEvent(event);
    Activate();
    return true;
}

ZStdCursor ZPanelGradient::GetCursor(int localX, int localY, ZCursor*& own) {
    return passive ? ZStatic::GetCursor(localX, localY, own) : ZStdCursor::Link;
}
