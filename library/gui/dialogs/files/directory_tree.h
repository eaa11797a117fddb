#pragma once

#include "gui/lists/tree/tree_control.h"

// A folder or a file in a tree. It reads the disk when its children are first needed, and again whenever it
// is opened anew.
class ZDirectoryTreeDynamic : public ZTreeItemT<ZDirectoryTreeDynamic> {
public:
    struct Options {
        bool showFiles = false;
        bool icons = false;  // and the fonts that folders ask for in their file ".dirsettings"
    };

    // The name of a root is its whole path. A root with the empty path has one child, "/".
    ZDirectoryTreeDynamic(const ZString& itemName, Options treeOptions);

    ZString GetPath() const;
    // Relative to the root.
    ZString GetRelativePath() const;
    // The child of that name, or null. Where a folder can be entered but not listed, this adds the child.
    ZDirectoryTreeDynamic* FindStep(const ZString& step);

    ZContent GetContent() const override;
    ZString GetText() const override { return name; }

    ZString name;

private:
    void LoadChildren() override;
    bool MayHaveChildren() override;
    void LoadSettings();

    Options options;
    bool isFile = false;
    std::optional<bool> hasFolders;  // cached by MayHaveChildren
    std::optional<ZStdFont> font;
};

// Shows the folders below a path, and creates, renames and deletes them.
class ZDirectoryTreeControl : public ZTreeControlT<ZDirectoryTreeDynamic> {
public:
    using Item = ZDirectoryTreeDynamic;

    // With the empty path it shows the whole file system, and relative paths begin with '/'.
    ZDirectoryTreeControl(ZControl* parentControl, const ZString& controlId, const ZString& rootPath = {},
                          bool showFiles = false, bool icons = true);

    // What the root's row shows.
    void SetRootContent(const ZContent& content);
    ZString GetRootPath() const { return GetRoot() ? GetRoot()->GetPath() : ZString(); }
    // In the next functions, a null item stands for the root.
    ZString GetItemPath(const Item* item) const { return item ? item->GetPath() : GetRootPath(); }
    ZString GetRelativePathOf(const Item* item) const { return item ? item->GetRelativePath() : ZString(); }
    ZString GetSelectedPath() const { return GetItemPath(GetSelectedItem()); }

    // If the path does not exist: null, or with `deepest` the last item on the way to it.
    Item* FindItemByPath(const ZString& relativePath, bool deepest) const;
    // Select the item at the path, or else its nearest existing ancestor, and bring it into view.
    void SelectRelativePath(const ZString& relativePath, bool notify = false);
    void SetPath(const ZString& path, bool notify = false);
    // Removes the item from the tree, not from the disk. A selection within it moves to the row above.
    void RemoveItem(Item& item, bool notify = false);

    // Adds the buttons "Create", "Rename" and "Delete" to the layout, or without one along the tree's bottom.
    void AddDirectoryButtons(ZLayout* layout = nullptr, bool flat = false);

private:
    ZContent GetItemContent(const ZTreeItem& item) const override;
    // False for the root and for folders with the user's data, which are not renamed or deleted here.
    bool MayChangeSelected() const;
    void UpdateButtons();
    void OnCreate();
    void OnRename();
    void OnDelete();

    ZContent rootContent;
    ZControlList changeButtons;
};
