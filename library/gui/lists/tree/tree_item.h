#pragma once

#include "gui/lists/item.h"

class ZTreeControlBase;

// An item of a tree, which owns the items below it. Types of items derive from ZTreeItemT. Items may be added
// and removed while a control shows them; call its Refresh afterwards.
//
// A lazy item begins closed, lists its children when they are first needed and drops them when it is closed.
// A type of such items calls MakeLazy and overrides LoadChildren and MayHaveChildren.
class ZTreeItem : public ZItem {
public:
    ZTreeItem() = default;
    ZTreeItem(const ZTreeItem&) = delete;
    ZTreeItem& operator=(const ZTreeItem&) = delete;

    // Null where there is none. GetNext and GetPrevious answer siblings.
    ZTreeItem* GetParent() const { return parent; }
    ZTreeItem* GetNext() const;
    ZTreeItem* GetPrevious() const;
    ZTreeItem* GetChild(int childIndex);
    // See ZFindItemByText.
    ZTreeItem* FindChildByText(const ZString& text);
    int GetChildCount();
    // Does not load the children of a lazy item.
    bool HasChildren() { return IsListed() ? !children.IsEmpty() : MayHaveChildren(); }
    bool IsListed() const { return !isLazy || wasListed; }
    // 0 for the root.
    int GetDepth() const { return parent ? parent->GetDepth() + 1 : 0; }
    // Whether this is the other item or lies below it.
    bool IsWithin(const ZTreeItem& other) const;

    // Deletes the child, unless the caller keeps the returned pointer. Throws for an invalid index.
    std::unique_ptr<ZTreeItem> RemoveChildAt(int childIndex);
    // The item's place among its siblings.
    int GetIndex() const { return index; }
    // A lazy item lists them anew when they are needed again.
    void DeleteChildren();

    bool open = true;

protected:
    void MakeLazy();
    virtual void LoadChildren() {}
    // Whether to show an expand button while the children are not loaded.
    virtual bool MayHaveChildren() { return true; }

    void Append(std::unique_ptr<ZTreeItem> child);

private:
    friend class ZTreeControlBase;

    void EnsureListed();
    ZTreeControlBase* GetTree() const;

    ZTreeItem* parent = nullptr;
    int index = 0;
    ZList<std::unique_ptr<ZTreeItem>> children;
    ZTreeControlBase* tree = nullptr;  // set only for a root
    bool isLazy = false;
    bool wasListed = false;
};

// The base of tree items, in CRTP form: class Folder : public ZTreeItemT<Folder>.
template <typename Item>
class ZTreeItemT : public ZTreeItem {
public:
    Item* GetParent() const { return static_cast<Item*>(ZTreeItem::GetParent()); }
    Item* GetNext() const { return static_cast<Item*>(ZTreeItem::GetNext()); }
    Item* GetPrevious() const { return static_cast<Item*>(ZTreeItem::GetPrevious()); }
    Item* GetChild(int childIndex) { return static_cast<Item*>(ZTreeItem::GetChild(childIndex)); }
    Item* FindChildByText(const ZString& text) {
        return static_cast<Item*>(ZTreeItem::FindChildByText(text));
    }

    Item& AddChild(std::unique_ptr<Item> child) {
        Item& added = *child;
        Append(std::move(child));
        return added;
    }
    // Adds the child that the arguments construct.
    template <typename... Arguments>
    Item& NewChild(Arguments&&... arguments) {
        return AddChild(std::make_unique<Item>(std::forward<Arguments>(arguments)...));
    }
};
