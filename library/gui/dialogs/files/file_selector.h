#pragma once

#include "gui/controls/widgets/panel.h"
#include "gui/dialogs/files/directory_tree.h"
#include "gui/dialogs/files/file_list_box.h"

class ZSplitter;

// A tree of the folders below a base path, and beside it the files of the selected one. The empty base path
// stands for the whole file system.
class ZFileSelector : public ZPanel {
public:
    enum Flags : uint8_t {
        Captions = 0x01,
        DirectoryButtons = 0x02,
        FileButtons = 0x04,
        TreeIcons = 0x10,
        ListIcons = 0x20,
        NoListIconsForOneExtension = 0x40,
        NoTree = 0x80,
        Usual = DirectoryButtons | FileButtons | TreeIcons | ListIcons | NoListIconsForOneExtension,
    };

    // Creates the base folder if it is missing.
    ZFileSelector(ZControl* parentControl, const ZString& controlId, const ZString& basePath = {},
                  const ZFileTypes& types = {}, uint8_t flags = Usual);

    // These functions do not notify.
    void SetPath(const ZString& relativeDirectory, const ZString& fileName = {});
    void SetFileTypes(const ZFileTypes& types);
    void UpdateFileList(const ZString& fileNameToSelect = {});
    void SelectFile(const ZString& fileName) { list.SelectFile(fileName); }
    void FocusList() { list.SetFocus(); }
    void SetMinVisibleRows(int count) { tree.minVisibleRows = list.minVisibleRows = count; }

    ZString GetRootPath() const { return tree.GetRootPath(); }
    ZString GetDirectory() const { return tree.GetSelectedPath(); }
    ZString GetRelativeDirectory() const { return tree.GetRelativePathOf(tree.GetSelectedItem()); }
    // Empty when no file is selected.
    ZString GetFileName() const { return list.GetSelectedFileName(); }
    ZString FindFileShownAs(const ZString& name) const { return list.FindFileShownAs(name); }

    void DescribeUsage(ZXMLItem& item) override;
    void LoadState(const ZXMLItem& item) override;

    // notifyEvent is posted for selections in the tree and in the list.
    ZEvent<ZOnNotifyParams> onDirectoryChanged;
    ZEvent<ZOnNotifyParams> onFileClicked;
    ZEvent<ZOnNotifyParams> onFileActivated;  // by a double click

private:
    // The parent of tree and list.
    ZControl& GetArea();
    void SetUpTree(uint8_t flags);
    void SetUpList(uint8_t flags);
    void Arrange();
    bool ListFollowsTree() const { return list.GetDirectory() == GetDirectory(); }
    void OnDirectorySelected();
    void OnTreeItemOpen();
    void OnListDoubleClick(ZOnClickParams& click);

    ZSplitter* splitter;  // only with a tree
    ZDirectoryTreeControl& tree;
    ZFileListBox& list;
    ZFileTypes fileTypes;
};
