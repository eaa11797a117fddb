#pragma once

#include "core/files/files.h"
#include "gui/lists/list_box/list_box.h"

// The kinds of files that are shown. Without any, all files are.
using ZFileTypes = ZList<ZFileFilter>;

// The extension where the types name exactly one, which is then left out of what the user sees and types.
// Otherwise empty.
ZString ZGetOnlyExtension(const ZFileTypes& types);

class ZFileListBoxItem : public ZListItem {
public:
    ZContent GetContent() const override;
    ZString GetText() const override { return fileName; }

    ZString fileName;
    ZString displayName;
    bool isDirectory = false;
};

// Lists the files of one folder, then perhaps its folders, and renames and deletes them.
class ZFileListBox : public ZListBoxT<ZFileListBoxItem> {
public:
    ZFileListBox(ZControl* parentControl, const ZString& controlId, bool listDirectories = false,
                 bool icons = true);

    // Throws for a folder that cannot be listed, and is empty then.
    void SetDirectory(const ZString& path, const ZFileTypes& types = {});
    const ZString& GetDirectory() const { return directory; }
    // What is selected: empty while nothing is, the file name also for a folder.
    ZString GetSelectedPath() const;
    ZString GetSelectedFileName() const;
    ZString GetSelectedDisplayName() const;
    ZString GetDisplayName(const ZFileListBoxItem& item) const;
    // The file that the user sees under this name, the selected one before others; empty when there is none.
    ZString FindFileShownAs(const ZString& name) const;
    // Without notifying. Nothing happens for a name that is not listed.
    void SelectFile(const ZString& fileName) { SetSelectedIndex(FindItemByText(fileName)); }

    // "Rename" and "Delete", into a layout or else along the list's bottom.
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
