#pragma once

#include "core/files/files.h"
#include "gui/lists/list_box/list_box.h"

// The kinds of files to show. An empty list shows all files.
using ZFileTypes = ZList<ZFileFilter>;

// The extension if the types name exactly one, otherwise empty. File names are shown without such an
// extension, and the user need not type it.
ZString ZGetOnlyExtension(const ZFileTypes& types);

class ZFileListBoxItem : public ZListItem {
public:
    ZContent GetContent() const override;
    ZString GetText() const override { return fileName; }

    ZString fileName;
    ZString displayName;
    bool isDirectory = false;
};

// Lists the files of one folder, optionally followed by its subfolders, and renames and deletes them.
class ZFileListBox : public ZListBoxT<ZFileListBoxItem> {
public:
    ZFileListBox(ZControl* parentControl, const ZString& controlId, bool listDirectories = false,
                 bool icons = true);

    // Throws if the folder cannot be listed; the list is then empty.
    void SetDirectory(const ZString& path, const ZFileTypes& types = {});
    const ZString& GetDirectory() const { return directory; }
    // The selection; empty when there is none. GetSelectedFileName is also empty for a folder.
    ZString GetSelectedPath() const;
    ZString GetSelectedFileName() const;
    ZString GetSelectedDisplayName() const;
    ZString GetDisplayName(const ZFileListBoxItem& item) const;
    // The file that is displayed under this name, preferably the selected one. Empty when there is none.
    ZString FindFileShownAs(const ZString& name) const;
    // Without notifying. Nothing happens for a name that is not listed.
    void SelectFile(const ZString& fileName) { SetSelectedIndex(FindItemByText(fileName)); }

    // Adds the buttons "Rename" and "Delete" to the layout, or without one along the list's bottom.
    void AddFileButtons(ZLayout* layout = nullptr, bool flat = false);
    void Refresh() override;

private:
    bool HidesExtension(const ZFileListBoxItem& item) const {
        return !item.isDirectory && !hiddenExtension.IsEmpty();
    }
    void SortItems();
    void OnRename();
    void OnDelete();

    ZString directory;
    ZString hiddenExtension;
    bool listsDirectories;
    ZControlList changeButtons;
};
