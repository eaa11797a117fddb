#include "gui/controls/scrolling/scroller.h"

#include "gui/controls/layouts/layout_corner.h"
#include "gui/controls/markup/attributes.h"
#include "gui/controls/scrolling/scroll_bar.h"
#include "gui/controls/style.h"
#include "gui/controls/widgets/panel.h"

namespace {

// Adjusts one of the bars, and answers the container's length in its direction.
int FitBar(ZScrollBar& bar, int needed, int view, int& offset) {
    if (bar.visible && needed > view)
        bar.SetRange(0, needed, bar.GetPosition(), view);
    else
        bar.Reset();
    offset = -bar.GetPosition();
    return bar.visible ? std::max(needed, view) : view;
}

}  // namespace

ZScroller::ZScroller(ZControl* parentControl, const ZString& controlId, uint8_t bars, ZControlType type)
    : ZControl(parentControl, controlId),
      horizontalBar(Add<ZScrollBar>("hscrollbar", Horizontal)),
      verticalBar(Add<ZScrollBar>("vscrollbar", Vertical)),
      container(Add<ZContainer>("container")),
      frame(AddLayout<ZLayoutCorner>()) {
    tabStop = false;
    controlType = type;
    fitAbsoluteChildren = false;

    frame.space = GetStyle().GetMetric(ZStdMetric::ScrollerLayoutSpace);
    frame.bottomStrip.AddControl(horizontalBar);
    frame.rightStrip.AddControl(verticalBar);
    horizontalBar.SetVisible(bars & Horizontal);
    verticalBar.SetVisible(bars & Vertical);
    for (ZScrollBar* bar : {&horizontalBar, &verticalBar}) {
        bar->increase = 16;
        bar->notifyEvent.AddHandler(this, &ZScroller::UpdateLayout);
    }
    ApplyDefaultSize();
}

void ZScroller::LoadFromXml(const ZXMLItem& item) {
    ZControl::LoadFromXml(item);
    if (const auto on = ZFindAttribute<bool>(item, "hscrollbar")) horizontalBar.SetVisible(*on);
    if (const auto on = ZFindAttribute<bool>(item, "vscrollbar")) verticalBar.SetVisible(*on);
}

ZControl::Size ZScroller::ComputeContentSize() {
    // The layout keeps this gap free beside a bar, but does not count it in the size that it needs.
    const bool hasBar = horizontalBar.visible || verticalBar.visible;
    const int gap = hasBar ? GetStyle().GetMetric(ZStdMetric::DefLayoutSpace) + frame.space : 0;
    return {horizontalBar.visible ? 0 : container.minimalWidth + gap,
            verticalBar.visible ? 0 : container.minimalHeight + gap};
}

ZControl::Size ZScroller::GetScrolledSize(Size) {
    return {container.minimalWidth, container.minimalHeight};
}

void ZScroller::UpdatePlacement() {
    ZControl::UpdatePlacement();
    if (!horizontalBar.visible && !verticalBar.visible) return;
    const Size view{std::max(clientRect.Width(), 0), std::max(clientRect.Height(), 0)};
    const Size needed = GetScrolledSize(view);
    container.width = FitBar(horizontalBar, needed.x, view.x, container.offsetX);
    container.height = FitBar(verticalBar, needed.y, view.y, container.offsetY);
}

void ZScroller::Refresh() {
    container.ComputeMinimalSizes();
    UpdateLayout();
}

bool ZScroller::OnEvent(const ZSystemEvent& event) {
    return event.type == ZSystemEvent::MouseWheel ? verticalBar.OnEvent(event) : ZControl::OnEvent(event);
}
