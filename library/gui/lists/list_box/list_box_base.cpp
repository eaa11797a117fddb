#include "gui/lists/list_box/list_box_base.h"

#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/markup/attributes.h"
#include "gui/controls/scrolling/scroll_bar.h"
#include "gui/lists/row_drawing.h"

ZListBoxBase::ZListBoxBase(ZControl* parentControl, const ZString& controlId)
    : ZControl(parentControl, controlId),
      scrollBar(AddLayout<ZLayoutRight>().Add<ZScrollBar>("VScrollBar")),
      itemHeight(GetStyle().GetMetric(ZStdMetric::DefaultListBoxItemHeight)) {
    controlType = ZControlType::ListBox;
    showPressed = false;
    scrollBar.notifyEvent.AddHandler(this, [this] { SetFirstVisible(scrollBar.GetPosition()); });
    itemChecked.AddHandler(this, &ZListBoxBase::OnItemChecked);
    ApplyDefaultSize();
}

// ---- Items

void ZListBoxBase::Append(std::unique_ptr<ZListItem> item) {
    items->Add(std::move(item));
    Refresh();
}

void ZListBoxBase::RemoveItemAt(int index) {
    if (!IsValidIndex(index)) return;
    // Deleted only once the list is consistent again: a destroyed sub-menu sends events to its parent.
    const auto removed = items->TakeAt(index);
    Refresh();
}

void ZListBoxBase::RemoveAllItems() {
    const Items removed = std::exchange(*items, {});
    itemChecked.CancelPosted();
    Refresh();
}

int ZListBoxBase::FindItemByText(const ZString& text) const {
    return ZFindItemByText(*items, text);
}

int ZListBoxBase::GetItemIndex(const ZListItem* item) const {
    const auto found = std::ranges::find(*items, item, &Items::value_type::get);
    return found == items->end() ? -1 : static_cast<int>(found - items->begin());
}

void ZListBoxBase::Refresh() {
    KeepCurrentValid();
    if (computeColumnCount)
        columnCount = std::max(bounds.Width() / columnWidth, 1);
    else
        columnWidth = std::max(bounds.Width() / columnCount, 1);
    UpdateScrollRange();
    if (multiSelect && IsValidIndex(current) && GetFirstSelectedIndex() < 0) ItemAt(current).selected = true;
    Invalidate();
}

void ZListBoxBase::RefreshIfShown() {
    if (window->shown) Refresh();
}

// ---- Selection and checks

void ZListBoxBase::KeepCurrentValid() {
    while (skipDisabled && IsValidIndex(current) && !ItemAt(current).enabled) ++current;
    const int last = std::max(GetItemCount() - 1, 0);
    current = std::min(current, last);
    anchor = std::min(anchor, last);
}

void ZListBoxBase::SetSelectedIndex(int index, bool notify) {
    if (!IsValidIndex(index) || index == current) return;
    RedrawItem(current);
    current = anchor = index;
    RedrawItem(current);
    MakeItemVisible(current);
    if (notify) Post(onSelect);
}

int ZListBoxBase::GetFirstSelectedIndex() const {
    const auto found = std::ranges::find_if(*items, &ZListItem::selected);
    return found == items->end() ? -1 : static_cast<int>(found - items->begin());
}

void ZListBoxBase::SetItemSelected(int index, bool selected, bool notify) {
    if (!multiSelect || !IsValidIndex(index) || ItemAt(index).selected == selected) return;
    ItemAt(index).selected = selected;
    RedrawItem(index);
    if (notify) Post(onSelect);
}

void ZListBoxBase::SelectAll(bool selected, bool notify) {
    if (!multiSelect) return;
    for (const auto& item : *items) item->selected = selected;
    Invalidate();
    if (notify) Post(onSelect);
}

void ZListBoxBase::SetItemCheck(int index, int check, bool notify) {
    if (!IsValidIndex(index)) return;
    ZListItem& item = ItemAt(index);
    const uint8_t before = item.check;
    item.SetCheck(check);
    if (item.check == before) return;
    RedrawItem(index);
    if (notify) Post(itemChecked, &item);
}

void ZListBoxBase::OnItemChecked(ZOnItemParams<ZListItem*>& params) {
    if (GetItemIndex(params.item) >= 0) FireItemCheck(*params.item);
}

void ZListBoxBase::SetCheckOfSelected(int check, bool notify) {
    if (!multiSelect) return;
    for (int index = 0; index < GetItemCount(); ++index)
        if (ItemAt(index).selected && ItemAt(index).enabled) SetItemCheck(index, check, notify);
}

void ZListBoxBase::ToggleItemCheck(int index, bool notify) {
    if (!IsValidIndex(index)) return;
    const ZListItem& item = ItemAt(index);
    if (multiSelect && item.selected)
        SetCheckOfSelected(item.GetToggledCheck(), notify);
    else if (item.enabled)
        SetItemCheck(index, item.GetToggledCheck(), notify);
}

void ZListBoxBase::ClearItemStates() {
    for (const auto& item : *items) {
        item->check = ZItem::Unchecked;
        item->selected = false;
    }
    Invalidate();
}

// ---- Markup and state

void ZListBoxBase::LoadFromXml(const ZXMLItem& element) {
    ZControl::LoadFromXml(element);
    ZReadAttribute(element, "multiselect", multiSelect);
    ZReadAttribute(element, "selectonmove", selectOnMove);
    ZReadAttribute(element, "itemchecks", itemChecks);
    ZReadAttribute(element, "itemmovable", itemMovable);
    if (const auto number = ZFindAttribute<int>(element, "itemheight")) SetItemHeight(*number);
    if (const auto number = ZFindAttribute<int>(element, "columncount")) SetColumnCount(*number);
    if (const auto number = ZFindAttribute<int>(element, "columnwidth")) SetColumnWidth(*number);
    if (const auto on = ZFindAttribute<bool>(element, "computecolumncount")) SetComputeColumnCount(*on);
    if (ZReadAttribute(element, "minvisiblerows", minVisibleRows))
        minVisibleRows = ZLimitRowCount(minVisibleRows);
    LoadItems(element);
    if (const auto index = ZFindAttribute<int>(element, "selected")) SetSelectedIndex(*index);
}

// Items are named by their texts, so that a state still fits when items were inserted or reordered.
bool ZListBoxBase::SaveState(ZXMLItem& element) {
    bool hasSaved = ZControl::SaveState(element);
    if (const ZString text = IsValidIndex(current) ? ItemAt(current).GetText() : ZString(); !text.IsEmpty()) {
        element.SetAttribute("selected", text);
        hasSaved = true;
    }
    for (const auto& item : *items) {
        const bool isChecked = itemChecks && item->check != ZItem::Unchecked;
        const bool isSelected = multiSelect && item->selected;
        if (!(isChecked || isSelected) || item->GetText().IsEmpty()) continue;
        ZXMLItem& saved = *element.AddSubItem("item");
        saved.SetAttribute("id", item->GetText());
        if (isChecked) saved.SetIntAttribute("check", item->check);
        if (isSelected) saved.SetIntAttribute("selected", 1);
        hasSaved = true;
    }
    return hasSaved;
}

void ZListBoxBase::LoadState(const ZXMLItem& element) {
    ZControl::LoadState(element);
    // The scroll bar has just loaded the range that it had when the state was saved.
    UpdateScrollRange();
    ClearItemStates();
    SetSelectedIndex(FindItemByText(element.GetAttribute("selected")), true);
    for (ZXmlChildIterator walk(element, "item"); const ZXMLItem* saved = walk.Next();) {
        const int index = FindItemByText(saved->GetAttribute("id"));
        if (index < 0) continue;
        if (ShowsCheckBox(index)) SetItemCheck(index, ZFindAttribute<int>(*saved, "check").value_or(0), true);
        SetItemSelected(index, ZFindAttribute<bool>(*saved, "selected").value_or(false), true);
    }
}
