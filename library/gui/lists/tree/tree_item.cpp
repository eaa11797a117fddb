#include "gui/lists/tree/tree_item.h"

#include "gui/lists/tree/tree_control_base.h"

void ZTreeItem::MakeLazy() {
    isLazy = true;
    open = false;
}

void ZTreeItem::EnsureListed() {
    if (IsListed()) return;
    wasListed = true;
    LoadChildren();
}

ZTreeItem* ZTreeItem::GetNext() const {
    return parent ? parent->GetChild(index + 1) : nullptr;
}

ZTreeItem* ZTreeItem::GetPrevious() const {
    return parent ? parent->GetChild(index - 1) : nullptr;
}

int ZTreeItem::GetChildCount() {
    EnsureListed();
    return children.Count();
}

ZTreeItem* ZTreeItem::GetChild(int childIndex) {
    return childIndex >= 0 && childIndex < GetChildCount() ? children[childIndex].get() : nullptr;
}

ZTreeItem* ZTreeItem::FindChildByText(const ZString& text) {
    EnsureListed();
    return GetChild(ZFindItemByText(children, text));
}

bool ZTreeItem::IsWithin(const ZTreeItem& other) const {
    return this == &other || (parent && parent->IsWithin(other));
}

void ZTreeItem::Append(std::unique_ptr<ZTreeItem> child) {
    EnsureListed();
    child->parent = this;
    child->index = children.Count();
    children.Add(std::move(child));
}

ZTreeControlBase* ZTreeItem::GetTree() const {
    return parent ? parent->GetTree() : tree;
}

std::unique_ptr<ZTreeItem> ZTreeItem::RemoveChildAt(int childIndex) {
    std::unique_ptr<ZTreeItem> child = children.TakeAt(childIndex);
    for (int i = childIndex; i < children.Count(); ++i) children[i]->index = i;
    if (ZTreeControlBase* const control = GetTree()) control->Forget(*child);
    child->parent = nullptr;
    return child;
}

void ZTreeItem::DeleteChildren() {
    while (!children.IsEmpty()) RemoveChildAt(children.Count() - 1);
    wasListed = false;
}
