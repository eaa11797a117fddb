#include "gui/controls/scrolling/zoomer.h"

#include <cmath>

#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/markup/attributes.h"
#include "gui/controls/scrolling/scroll_bar.h"
#include "gui/controls/usage.h"
#include "gui/controls/widgets/button.h"

namespace {

// The length of the whole range on the scroll bar.
constexpr int BarLength = (1 << 30) - 1;

int ToBarNumber(double number) {
    return number > 0 ? static_cast<int>(std::min<double>(number, BarLength)) : 0;
}

double ReadNumber(const ZXMLItem& item, const ZString& name, double present) {
    return ZFindAttribute<double>(item, name).value_or(present);
}

}  // namespace

ZZoomer::ZZoomer(ZControl* parentControl, const ZString& controlId) : ZControl(parentControl, controlId) {
    tabStop = false;
    ApplyDefaultSize();
    controlType = ZControlType::Empty;
}

ZZoomer::ZZoomer(ZControl* parentControl, const ZString& controlId, Direction orientation, double first,
                 double last, uint8_t buttons, double smallestPage)
    : ZControl(parentControl, controlId),
      minimalPage(smallestPage),
      minimum(first),
      maximum(last),
      position(first),
      page(last - first) {
    tabStop = false;
    controlType = ZControlType::Empty;
    CreateChildren(orientation, buttons);
}

void ZZoomer::CreateChildren(Direction orientation, uint8_t buttons) {
    SetHelp(ZTranslate("<name>Zoomer</name> shows which part of the view is visible."));
    includeInHelp = false;
    scrollBar = &Add<ZScrollBar>("ScrollBar", orientation);
    scrollBar->notifyEvent.AddHandler(this, &ZZoomer::OnScroll);
    SetClientControl(scrollBar);
    // The outermost button comes first.
    if (buttons & ZoomDefaultButton)
        zoomDefaultButton = &CreateButton("ZoomDefault", ZStdIcon::ZoomDefault, &ZZoomer::ZoomDefault);
    if (buttons & ZoomOutButton)
        zoomOutButton = &CreateButton("ZoomOut", ZStdIcon::ZoomOut, &ZZoomer::ZoomOut);
    if (buttons & ZoomInButton) zoomInButton = &CreateButton("ZoomIn", ZStdIcon::ZoomIn, &ZZoomer::ZoomIn);
    UpdateScrollBar(false);
}

ZButton& ZZoomer::CreateButton(const ZString& buttonId, ZStdIcon icon, void (ZZoomer::*zoom)(bool)) {
    using Side = ZLayoutSide::Side;
    auto& strip = AddLayout<ZLayoutSide>(scrollBar->IsHorizontal() ? Side::Right : Side::Bottom);
    auto& button = strip.Add<ZButton>(buttonId, ZContent(icon), this, [this, zoom] { (this->*zoom)(true); });
    button.useParentHelp = true;
    button.controlType = ZControlType::NoBackground;
    button.tabStop = false;
    button.layoutPlacement = ZAlignment::Center;
    return button;
}

void ZZoomer::SetRange(double first, double last, double start, double length, bool notify) {
    minimum = first;
    maximum = last;
    position = start;
    page = length;
    UpdateScrollBar(notify);
}

void ZZoomer::SetPosition(double start, bool notify) {
    if (start != position) SetRange(minimum, maximum, start, page, notify);
}

void ZZoomer::SetPage(double length, bool notify) {
    if (length != page) SetRange(minimum, maximum, position, length, notify);
}

void ZZoomer::SetZoom(double fraction, bool notify) {
    const double length = (maximum - minimum) * fraction;
    SetRange(minimum, maximum, GetCentre() - length / 2, length, notify);
}

void ZZoomer::ZoomAt(double point, double factor, bool notify) {
    SetRange(minimum, maximum, point - (point - position) * factor, page * factor, notify);
}

void ZZoomer::ZoomDefault(bool notify) {
    SetRange(minimum, maximum, minimum, maximum - minimum, notify);
}

void ZZoomer::OnScroll() {
    position = minimum + scrollBar->GetPosition() * (maximum - minimum) / BarLength;
    UpdateScrollBar(true);
}

void ZZoomer::UpdateScrollBar(bool notify) {
    const double range = maximum - minimum;
    page = std::max(minimalPage, std::min(range, page));
    position = std::max(minimum, std::min(maximum - page, position));

    if (scrollBar) {
        const double scale = std::abs(range) < 1e-50 ? BarLength : BarLength / range;
        scrollBar->SetRange(0, BarLength, ToBarNumber((position - minimum) * scale),
                            std::max(ToBarNumber(page * scale + 0.5), 1));
        scrollBar->increase = ToBarNumber(stepFraction * page * scale);
    }
    if (zoomInButton) zoomInButton->SetEnabled(page > minimalPage);
    for (ZButton* button : {zoomOutButton, zoomDefaultButton})
        if (button) button->SetEnabled(page < range);

    if (startTarget) *startTarget = position;
    if (endTarget) *endTarget = position + page;
    if (!notify) return;
    PostNotify();
    if (repaintTarget) repaintTarget->Invalidate();
}

void ZZoomer::LoadFromXml(const ZXMLItem& item) {
    ZControl::LoadFromXml(item);
    ZReadAttribute(item, "mmin", minimum);
    ZReadAttribute(item, "mmax", maximum);
    ZReadAttribute(item, "minpagesize", minimalPage);
    ZReadAttribute(item, "pagesize", page);
    ZReadAttribute(item, "position", position);
    if (scrollBar) return UpdateScrollBar(false);
    CreateChildren(ZFindAttribute<bool>(item, "vertical").value_or(true) ? Vertical : Horizontal, AllButtons);
}

bool ZZoomer::SaveState(ZXMLItem& item) {
    ZControl::SaveState(item);
    item.SetDoubleAttribute("mmin", minimum);
    item.SetDoubleAttribute("mmax", maximum);
    item.SetDoubleAttribute("pos", position);
    item.SetDoubleAttribute("pagesize", page);
    return true;
}

void ZZoomer::LoadState(const ZXMLItem& item) {
    ZControl::LoadState(item);
    SetRange(ReadNumber(item, "mmin", minimum), ReadNumber(item, "mmax", maximum),
             ReadNumber(item, "pos", position), ReadNumber(item, "pagesize", page));
}

void ZZoomer::DescribeUsage(ZXMLItem& item) {
    ZControl::DescribeUsage(item);
    ZDescribeControl(item, "Zoomer",
                     "Zoomer provides a simple way to zoom and move in an enlargeable view. ");
    ZAddUsageLines(item, {"<control>Plus (+) button</control> zooms in.",
                          "<control>Minus (-) button</control> zooms out.",
                          "<control>Square button</control> zooms to the default ratio, which typically "
                          "means full zoom-out."});
}
