// How a list box answers mouse and keys.

#include "core/xml/xml_item.h"
#include "gui/controls/usage.h"
#include "gui/lists/list_box/list_box_base.h"

bool ZListBoxBase::OnEvent(const ZSystemEvent& event) {
    // A lost capture arrives as MouseLeave, without a LeftUp.
    if (event.type == ZSystemEvent::LeftUp || event.type == ZSystemEvent::MouseLeave) EndItemDrag();
    if (items->IsEmpty()) return ZControl::OnEvent(event);

    const Point point = ToLocal(event);
    switch (event.type) {
        case ZSystemEvent::LeftDown:
            itemsMoved = false;
            buttonDown = bounds.Contains(point) && !IsOnCheckBox(GetIndexAt(point.x, point.y), point);
            PointAt(event);
            return true;
        case ZSystemEvent::LeftUp:
            if (!bounds.Contains(point)) break;
            if (GetIndexAt(point.x, point.y) == current) SelectByEvent(event, current);
            return true;
        case ZSystemEvent::MouseMove:
            if (selectOnMove)
                PointAt(event);
            else if (buttonDown && itemMovable)
                DragTo(GetIndexAt(point.x, point.y));
            return true;
        case ZSystemEvent::MouseWheel:
            if (!selectOnMove) SelectByEvent(event, current - event.GetWheelNotches() * GetRowStep());
            return true;
        case ZSystemEvent::KeyDown:
        case ZSystemEvent::KeyUp:
            if (OnListKey(event)) return true;
            break;
        default:
            break;
    }
    return ZControl::OnEvent(event);
}

// ---- Selection

void ZListBoxBase::SelectByEvent(const ZSystemEvent& event, int index) {
    if (event.type == ZSystemEvent::LeftUp || !IsValidIndex(index)) return;
    if (multiSelect)
        SelectOneOfMany(event, index);
    else
        SetSelectedIndex(index, true);
}

void ZListBoxBase::SelectOneOfMany(const ZSystemEvent& event, int index) {
    const bool keepsOthers = event.modifiers & ZModifier::Control;
    if (index != current && !keepsOthers) SelectAll(false);
    if (event.modifiers & ZModifier::Shift) {
        for (int i = std::min(index, anchor); i <= std::max(index, anchor); ++i) SetItemSelected(i, true);
        current = index;
        Invalidate();
    } else {
        if (keepsOthers)
            SetItemSelected(index, !ItemAt(index).selected);
        else if (index != current)
            SetItemSelected(index, true);
        SetSelectedIndex(index);
    }
    Post(onSelect);
}

// ---- Mouse

bool ZListBoxBase::IsOnCheckBox(int index, Point point) {
    return IsValidIndex(index) && ShowsCheckBox(index) && GetCheckBoxRect(index).Contains(point);
}

void ZListBoxBase::PointAt(const ZSystemEvent& event) {
    const Point point = ToLocal(event);
    if (!bounds.Contains(point)) return;
    const int index = GetIndexAt(point.x, point.y);
    if (event.type == ZSystemEvent::LeftDown && IsOnCheckBox(index, point))
        ToggleItemCheck(index, true);
    else if (ItemAt(index).enabled || !skipDisabled)
        SelectByEvent(event, index);
}

ZStdCursor ZListBoxBase::GetCursor(int localX, int localY, ZCursor*& own) {
    const int index = itemChecks ? GetIndexAt(localX, localY) : -1;
    if (!IsOnCheckBox(index, {localX, localY})) return ZControl::GetCursor(localX, localY, own);
    return ItemAt(index).enabled ? ZStdCursor::Link : ZStdCursor::No;
}

void ZListBoxBase::DragTo(int index) {
    if (index == current || !IsValidIndex(current)) return;
    if (multiSelect)
        MoveSelectedItems(index - current);
    else
        items->InsertAt(index, items->TakeAt(current));
    current = anchor = index;
    itemsMoved = true;
    UpdateScrollRange();
    MakeItemVisible(index);
    Invalidate();
    Post(onItemsMove);
}

// Moves the foremost item first, so that none overtakes another and all line up at the end of the list.
void ZListBoxBase::MoveSelectedItems(int distance) {
    const int backward = distance < 0 ? 1 : -1;
    int limit = distance < 0 ? 0 : GetItemCount() - 1;
    for (int index = limit; IsValidIndex(index); index += backward) {
        if (!ItemAt(index).selected) continue;
        const int target =
            distance < 0 ? std::max(index + distance, limit) : std::min(index + distance, limit);
        items->InsertAt(target, items->TakeAt(index));
        limit = target + backward;
    }
}

void ZListBoxBase::EndItemDrag() {
    buttonDown = false;
    if (std::exchange(itemsMoved, false)) Post(onItemsMoved);
}

// ---- Keys

bool ZListBoxBase::OnListKey(const ZSystemEvent& event) {
    const bool isDown = event.type == ZSystemEvent::KeyDown;
    if (event.keyCode == ZKey::Enter) return OnEnterKey(isDown);
    // Arrow keys that lead nowhere are consumed too, so that they never take the focus out of a list.
    if (event.keyCode >= ZKey::PageUp && event.keyCode <= ZKey::Down) {
        if (isDown) SelectByEvent(event, GetIndexForKey(event.keyCode));
        return true;
    }
    if (!isDown || event.keyCode != 'A' || !(event.modifiers & ZModifier::Control) || !multiSelect)
        return false;
    SelectAll(true, true);
    return true;
}

bool ZListBoxBase::OnEnterKey(bool isDown) {
    if (!IsValidIndex(current)) return false;
    if (!multiSelect && !ShowsCheckBox(current)) return isDown ? Post(onEnter) : onEnter.HasHandlers();
    if (isDown && multiSelect)
        SetItemSelected(current, !ItemAt(current).selected, true);
    else if (isDown)
        ToggleItemCheck(current, true);
    return true;
}

int ZListBoxBase::GetIndexForKey(uint32_t key) {
    switch (key) {
        case ZKey::PageUp:
            return current - visibleCount;
        case ZKey::PageDown:
            return current + visibleCount;
        case ZKey::Home:
            return 0;
        case ZKey::End:
            return GetItemCount() - 1;
        case ZKey::Up:
            return current - GetRowStep();
        case ZKey::Down:
            return current + GetRowStep();
        default:
            return GetIndexBeside(key == ZKey::Left ? -1 : 1);
    }
}

int ZListBoxBase::GetIndexBeside(int direction) {
    if (columnCount < 2) return -1;
    if (HasFixedRows()) return current + direction;
    const ZRect row = GetItemRect(current);
    if (direction < 0 && row.left < bounds.left + columnWidth) return firstVisible;
    if (direction > 0 && row.right > bounds.right - columnWidth) return firstVisible + visibleCount - 1;
    return GetIndexAt((row.left + row.right) / 2 + direction * columnWidth, row.top);
}

void ZListBoxBase::DescribeUsage(ZXMLItem& element) {
    ZControl::DescribeUsage(element);
    element.SetAttribute("controlname", ZTranslate(multiSelect ? "Multi-selection listbox" : "Listbox"));
    const std::pair<bool, const char*> lines[] = {
        {true,
         "<control>Left mouse button</control> selects an item. If you click on a check-box, the item will "
         "be checked/unchecked."},
        {itemMovable,
         "<control>Left mouse button drag</control> changes the order of items by moving selected item(s)."},
        {true, "<control>Mouse-wheel</control> moves the selection."},
        {true,
         "<control>Arrow keys</control>, <control>page-up</control> and <control>page-down</control> move "
         "the selection."},
        {itemChecks, "<control>Enter</control> checks or unchecks the selected item."},
        {true,
         "<control>Home</control> key selects the first item, <control>End</control> selects the last one."},
        {multiSelect, "<control>Click with Ctrl</control> switches the item's selection state."},
        {multiSelect,
         "<control>Click with Shift</control> selects all items from the clicked one to the selected one."},
    };
    for (const auto& [applies, line] : lines)
        if (applies) ZAddUsageLines(element, {line});
}
