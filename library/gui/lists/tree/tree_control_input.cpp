// How a tree answers mouse and keys.

#include "core/xml/xml_item.h"
#include "gui/controls/usage.h"
#include "gui/lists/tree/tree_control_base.h"

bool ZTreeControlBase::OnEvent(const ZSystemEvent& event) {
    if (!root) return ZControl::OnEvent(event);
    switch (event.type) {
        case ZSystemEvent::LeftDown:
        case ZSystemEvent::LeftDoubleClick:
            if (!bounds.Contains(ToLocal(event))) break;
            OnPress(event);
            return true;
        case ZSystemEvent::MouseWheel:
            if (const int notches = event.GetWheelNotches()) MoveSelection(notches > 0 ? -1 : 1);
            return true;
        case ZSystemEvent::KeyDown:
        case ZSystemEvent::KeyUp:
            if (OnTreeKey(event)) return true;
            break;
        default:
            break;
    }
    return ZControl::OnEvent(event);
}

void ZTreeControlBase::OnPress(const ZSystemEvent& event) {
    const Point point = ToLocal(event);
    ZTreeItem* const item = GetItemAtY(point.y);
    if (!item) return;
    const Zone zone = GetZoneAt(*item, point.x);
    if (zone == Zone::CheckBox) return ToggleCheck(*item);
    if (zone == Zone::Content) SetSelectedItem(item, true);
    if (zone == Zone::ExpandButton || event.type == ZSystemEvent::LeftDoubleClick) ToggleOpen(*item);
}

ZStdCursor ZTreeControlBase::GetCursor(int localX, int localY, ZCursor*& own) {
    ZTreeItem* const item = bounds.Contains({localX, localY}) ? GetItemAtY(localY) : nullptr;
    if (item && GetZoneAt(*item, localX) != Zone::Content) return ZStdCursor::Link;
    return ZControl::GetCursor(localX, localY, own);
}

bool ZTreeControlBase::OnTreeKey(const ZSystemEvent& event) {
    using Tree = ZTreeControlBase;
    static constexpr std::pair<uint8_t, void (*)(Tree&)> actions[] = {
        {ZKey::Up, [](Tree& tree) { tree.MoveSelection(-1); }},
        {ZKey::Down, [](Tree& tree) { tree.MoveSelection(1); }},
        {ZKey::PageUp, [](Tree& tree) { tree.PageUp(); }},
        {ZKey::PageDown, [](Tree& tree) { tree.PageDown(); }},
        {ZKey::Home, [](Tree& tree) { tree.JumpTo(tree.GetFirstItem()); }},
        {ZKey::End, [](Tree& tree) { tree.JumpTo(tree.GetLastItem()); }},
        {ZKey::Enter, [](Tree& tree) { tree.ToggleOpen(*tree.selected); }},
        {ZKey::Space, [](Tree& tree) { tree.ToggleCheckOrOpen(*tree.selected); }},
    };
    for (const auto& [key, action] : actions) {
        if (key != event.keyCode) continue;
        if (!selected) SetSelectedItem(GetFirstItem());
        if (selected && event.type == ZSystemEvent::KeyDown) action(*this);
        return true;
    }
    return false;
}

void ZTreeControlBase::ToggleCheckOrOpen(ZTreeItem& item) {
    if (ShowsCheckBox(item))
        ToggleCheck(item);
    else
        ToggleOpen(item);
}

void ZTreeControlBase::TurnPage(int direction) {
    MoveSelection(direction * GetVisibleRows(), false);
    Post(onSelect);
}

// Stops at the ends.
void ZTreeControlBase::MoveSelection(int rows, bool notify) {
    ZTreeItem* item = selected;
    for (int step = 0; item && step < std::abs(rows); ++step) {
        ZTreeItem* const next = rows > 0 ? GetNextVisibleItem(*item) : GetPreviousVisibleItem(*item);
        if (!next) break;
        item = next;
    }
    SetSelectedItem(item, notify);
    MakeItemVisible(item);
}

void ZTreeControlBase::JumpTo(ZTreeItem* item) {
    SetSelectedItem(item, true);
    SetFirstVisibleItem(item);
}

void ZTreeControlBase::DescribeUsage(ZXMLItem& element) {
    ZControl::DescribeUsage(element);
    element.SetAttribute("controlname", ZTranslate("Tree-control"));
    ZAddUsageLines(
        element,
        {
            "<control>Left mouse button</control> selects an item. If you click on a check-box, the item "
            "will be checked/unchecked.",
            "<control>Mouse-wheel</control>, <control>up</control> and <control>down</control> arrow keys, "
            "<control>page-up</control> and <control>page-down</control> move the selection.",
            "<control>Enter</control> opens/closes the selected item.",
            "<control>Space</control> checks or unchecks the selected item, or opens/closes it if it has no "
            "check-box.",
            "<control>Home</control> key selects the topmost item, <control>End</control> selects the last "
            "one.",
        });
}
