#include "gui/controls/values/selector.h"

#include "core/scoped_value.h"
#include "gui/controls/content/content_drawing.h"
#include "gui/controls/renderer.h"
#include "gui/raster/color_model.h"

namespace {

constexpr int BackgroundOpacity = 15;
constexpr int HoveredOpacity = 30;
constexpr int SelectedOpacity = 90;
constexpr uint8_t BarShading = 40;

}  // namespace

ZSelector::ZSelector(ZControl* parentControl, const ZString& controlId, ZValueHandle choices)
    : ZItemPicker(parentControl, controlId) {
    controlType = ZControlType::NoBackground;
    if (choices) SetValue(std::move(choices));
}

void ZSelector::AddItem(ZContent content) {
    content.Edit().alignment = static_cast<uint8_t>(ZAlignment::Center);
    items.Add(content);
}

void ZSelector::AddItems(std::initializer_list<ZContent> contents) {
    for (const ZContent& content : contents) AddItem(content);
}

void ZSelector::SetValue(ZValueHandle choices) {
    value = std::move(choices);
    items.Clear();
    for (int index = 0; value && index < value->GetValueCount(); ++index) AddItem(value->GetIndexText(index));
    Refresh();
    window->UpdateLayout();
}

// Only reads the value: writing the index back could undo what another thread has just changed.
void ZSelector::Refresh() {
    if (value) selection.Set(value->GetStepIndex());
    Invalidate();
}

void ZSelector::OnSelected() {
    if (value) value->SetIndex(GetSelected());
    Invalidate();
}

ZRect ZSelector::GetItemRect(int index) const {
    const int count = items.Count();
    if (index < 0 || index >= count) return {};
    // If the extent does not divide evenly, the last cells are one pixel larger.
    const int extent = std::max(vertical ? bounds.Height() : bounds.Width(), 0);
    const auto startOf = [&](int cell) {
        return cell * (extent / count) + std::max(cell - (count - extent % count), 0);
    };
    const int first = startOf(index);
    const int last = startOf(index + 1) - 1;
    if (vertical) return {bounds.left, bounds.top + first, bounds.right, bounds.top + last};
    return {bounds.left + first, bounds.top, bounds.left + last, bounds.bottom};
}

ZControl::Size ZSelector::ComputeContentSize() {
    constexpr int margins = 2;
    const ZControlDrawerGuard drawer(*this);
    Size cell{margins, margins};
    for (const ZContent& item : items) {
        const Size size = ZComputeContentSize(item, *drawer);
        cell = {std::max(cell.x, size.x + margins), std::max(cell.y, size.y + margins)};
    }
    (vertical ? cell.y : cell.x) *= items.Count();
    return cell;
}

void ZSelector::UpdatePlacement() {
    Refresh();
    ZItemPicker::UpdatePlacement();
}

void ZSelector::Draw(ZDrawer& drawer) {
    const ZColor color = GetStateColor(ZStdColor::Shape);
    if (HasFocus() || alwaysTinted)
        drawer.FillRectangle(bounds, ZFade(color, BackgroundOpacity), ZColorOp::Alphablend);
    const int selected = GetSelected();
    for (int index = 0; index < items.Count(); ++index) DrawItem(drawer, index, index == selected, color);
}

void ZSelector::DrawItem(ZDrawer& drawer, int index, bool isSelected, ZColor color) {
    const ZRect cell = GetItemRect(index);
    const ZScopedValue inverted(selectedDrawing, isSelected && gradientBar);
    if (selectedDrawing)
        drawer.FillRectangleGradientMirrored(cell, color, ZShade(color, BarShading), Vertical,
                                             ZColorOp::Alphablend);
    else if (isSelected)
        drawer.FillRectangle(cell, ZFade(color, SelectedOpacity), ZColorOp::Alphablend);
    else if (index == GetHovered() && !gradientBar)
        drawer.FillRectangle(cell, ZFade(color, HoveredOpacity), ZColorOp::Alphablend);
    ZDrawContent(items[index], drawer, cell);
}
