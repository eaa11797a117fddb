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

    // A root, whose name is its whole path. Below the empty path lies "/".
    ZDirectoryTreeDynamic(const ZString& itemName, Options treeOptions);

    ZString GetPath() const;
    // Below the root.
    ZString GetRelativePath() const;
    bool IsFile() const { return isFile; }
    // The child of that name, or null. A folder that can be passed but not listed gets it only by this.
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
    std::optional<bool> hasFolders;  // once it was asked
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
    // In these, null stands for the root.
    ZString GetItemPath(const Item* item) const { return item ? item->GetPath() : GetRootPath(); }
    ZString GetRelativePathOf(const Item* item) const { return item ? item->GetRelativePath() : ZString(); }
    ZString GetSelectedPath() const { return GetItemPath(GetSelectedItem()); }

    // Where the path leads nowhere, null or else the deepest item on its way.
    Item* FindItemByPath(const ZString& relativePath, bool deepest) const;
    // Select the deepest item on the way of a path, and bring it into view.
    void SelectRelativePath(const ZString& relativePath, bool notify = false);
    void SetPath(const ZString& path, bool notify = false);
    // From the tree only. A selection within it moves to the row above.
    void RemoveItem(Item& item, bool notify = false);

    // "Create", "Rename" and "Delete", into a layout or else along the tree's bottom.
    void AddDirectoryButtons(ZLayout* layout = nullptr, bool flat = false);

private:
    ZContent GetItemContent(const ZTreeItem& item) const override;
    // Neither the root nor what holds the user's data is renamed or deleted here.
    bool MayChangeSelected() const;
    void UpdateButtons();
    void OnCreate();
    void OnRename();
    void OnDelete();

    ZContent rootContent;
    ZControlList changeButtons;
};
