// The saved state of a tree. Items are named by their texts, level by level.

#include "gui/controls/markup/attributes.h"
#include "gui/lists/tree/tree_control_base.h"

namespace {

// The texts from the level below the root down to the item.
void AppendPath(const ZTreeItem& item, ZXMLItem& path) {
    if (!item.GetParent()) return;
    AppendPath(*item.GetParent(), path);
    if (!item.GetText().IsEmpty()) path.AddSubItem("item")->SetAttribute("id", item.GetText());
}

bool SavePath(const ZTreeItem* item, const ZString& name, ZXMLItem& element) {
    if (!item) return false;
    ZXMLItem& path = *element.AddSubItem(name);
    AppendPath(*item, path);
    return path.GetSubItemCount() > 0;
}

// Follows the path as far as its items still exist.
ZTreeItem* FollowPath(ZTreeItem& root, const ZXMLItem* path) {
    ZTreeItem* item = &root;
    if (!path) return item;
    for (ZXmlChildIterator walk(*path, "item"); const ZXMLItem* step = walk.Next();) {
        ZTreeItem* const child = item->FindChildByText(step->GetAttribute("id"));
        if (!child) break;
        item = child;
    }
    return item;
}

}  // namespace

bool ZTreeControlBase::SaveState(ZXMLItem& element) {
    element.Assign(ZXMLItem(element.GetName()));
    bool hasSaved = ZControl::SaveState(element);
    hasSaved |= SavePath(selected, "selected", element);
    hasSaved |= SavePath(GetFirstVisibleItem(), "firstvisible", element);
    if (root) SaveItemState(*root, element);
    return hasSaved;
}

bool ZTreeControlBase::SaveItemState(ZTreeItem& item, ZXMLItem& element) {
    const bool isChecked = itemChecks && item.check != ZItem::Unchecked;
    const bool isOpen = ShowsChildren(item);
    if (isChecked) element.SetIntAttribute("check", 1);
    if (isOpen) element.SetIntAttribute("open", 1);
    if (!isOpen && !itemChecks) return false;

    bool hasSaved = isChecked || isOpen;
    // Only children that are loaded already: loading all others could mean reading a whole disk.
    for (const auto& child : item.children) {
        if (child->GetText().IsEmpty()) continue;
        ZXMLItem* const saved = element.AddSubItem("item");
        saved->SetAttribute("id", child->GetText());
        if (SaveItemState(*child, *saved))
            hasSaved = true;
        else
            saved->Remove();
    }
    return hasSaved;
}

void ZTreeControlBase::LoadState(const ZXMLItem& element) {
    ZControl::LoadState(element);
    if (!root) return;
    selected = firstVisible = nullptr;
    ResetItemStates(*root);
    LoadItemState(*root, element);
    SetSelectedItem(FollowPath(*root, element.FindSubItem("selected")), true);
    firstVisible = FollowPath(*root, element.FindSubItem("firstvisible"));
    Refresh();
}

void ZTreeControlBase::LoadItemState(ZTreeItem& item, const ZXMLItem& element) {
    if (itemChecks) item.SetCheck(ZFindAttribute<int>(element, "check").value_or(0));
    item.open = ZFindAttribute<bool>(element, "open").value_or(false);
    for (ZXmlChildIterator walk(element, "item"); const ZXMLItem* saved = walk.Next();)
        if (ZTreeItem* const child = item.FindChildByText(saved->GetAttribute("id")))
            LoadItemState(*child, *saved);
}
