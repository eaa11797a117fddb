#include "gui/controls/scrolling/viewer.h"

#include <cmath>

#include "gui/controls/content/content_drawing.h"
#include "gui/controls/layouts/layout_occupy_border.h"
#include "gui/controls/style.h"
#include "gui/controls/widgets/panel.h"
#include "gui/controls/widgets/static.h"

ZViewer::ZViewer(ZControl* parentControl, const ZString& controlId, const ZContent& content, bool fitSize)
    : ZScroller(parentControl, controlId, Vertical, ZControlType::Panel),
      text(container.Add<ZStaticMultiLine>("static", content)) {
    constexpr int margin = 10;
    AddLayout<ZLayoutOccupyBorder>(margin, margin, margin, margin);
    text.layoutRatioX = text.layoutRatioY = 100;
    text.minimalClientWidth = 200;
    text.plastic = true;
    container.SetClientControl(&text);
    if (!fitSize) return;

    // The style scales minimal client sizes, so pixels are divided by its scale first.
    constexpr int unit = 1000;
    const auto unscale = [](int size, int scaledUnit) { return (size * unit + scaledUnit - 1) / scaledUnit; };
    const Size size = ComputeReadableSize(content);
    for (ZControl* control : std::initializer_list<ZControl*>{this, &container, &text}) {
        control->minimalClientWidth = unscale(size.x, ScaleX(unit));
        control->minimalClientHeight = unscale(size.y, ScaleY(unit));
    }
}

ZControl::Size ZViewer::ComputeReadableSize(const ZContent& content) {
    const ZRect area = GetWorkArea(this);
    const Size most{std::max(area.Width() / 2, 1), std::max(area.Height() / 2, 1)};
    const ZControlDrawerGuard drawer(text);
    Size size = ZComputeContentSize(content, *drawer);
    if (size.x > most.x) size = {most.x, ZComputeContentHeight(content, *drawer, most.x)};

    const double shaped = std::sqrt(static_cast<double>(size.x) * size.y * most.x / most.y);
    const int readableWidth = std::clamp(static_cast<int>(shaped), most.x / 4, most.x);
    return {readableWidth, std::min(ZComputeContentHeight(content, *drawer, readableWidth), most.y)};
}

// The container's own minimum is the height at the narrowest width, which would scroll far past the end.
ZControl::Size ZViewer::GetScrolledSize(Size view) {
    const ZStyle& viewerStyle = GetStyle();
    const int innerWidth = viewerStyle.RemoveFrameSize(container, false, view.x);
    const int textWidth = viewerStyle.RemoveFrameSize(text, false, innerWidth);
    const int textHeight = viewerStyle.AddFrameSize(text, true, text.ComputePlasticSize(false, textWidth));
    return {view.x, viewerStyle.AddFrameSize(container, true, textHeight)};
}
