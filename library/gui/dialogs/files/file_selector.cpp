#include "gui/dialogs/files/file_selector.h"

#include "core/scoped_value.h"
#include "gui/controls/usage.h"
#include "gui/controls/widgets/splitter.h"
#include "gui/dialogs/files/folders.h"

namespace {

bool HasListIcons(uint8_t flags, const ZFileTypes& types) {
    if (flags & ZFileSelector::NoListIconsForOneExtension && !ZGetOnlyExtension(types).IsEmpty())
        return false;
    return flags & ZFileSelector::ListIcons;
}

}  // namespace

ZFileSelector::ZFileSelector(ZControl* parentControl, const ZString& controlId, const ZString& basePath,
                             const ZFileTypes& types, uint8_t flags)
    : ZPanel(parentControl, controlId, false),
      splitter(flags & NoTree ? nullptr : &Add<ZSplitter>("splitter")),
      tree(GetArea().Add<ZDirectoryTreeControl>("DirectoryTree", basePath, false, flags & TreeIcons)),
      list(GetArea().Add<ZFileListBox>("FileList", false, HasListIcons(flags, types))),
      fileTypes(types) {
    if (ZIsAbsolutePath(basePath)) ZCreatePath(basePath);
    SetUpTree(flags);
    SetUpList(flags);
    Arrange();
    UpdateFileList();
}

ZControl& ZFileSelector::GetArea() {
    return splitter ? static_cast<ZControl&>(*splitter) : *this;
}

void ZFileSelector::SetUpTree(uint8_t flags) {
    tree.useParentHelp = true;
    if (flags & Captions) tree.SetCaption(ZTranslate("Directory tree"));
    if (flags & DirectoryButtons) tree.AddDirectoryButtons();
    tree.onSelect.AddHandler(this, &ZFileSelector::OnDirectorySelected);
    tree.onItemOpen.AddHandler(this, &ZFileSelector::OnTreeItemOpen);
}

void ZFileSelector::SetUpList(uint8_t flags) {
    list.useParentHelp = true;
    if (flags & Captions) list.SetCaption(ZTranslate("Available files"));
    if (flags & FileButtons) list.AddFileButtons();
    list.onSelect.AddHandler(this, &ZFileSelector::PostNotify);
    list.mouseEvents[LeftClick].AddHandler(this, [this] { Post(onFileClicked); });
    list.mouseEvents[LeftDoubleClick].AddHandler(this, &ZFileSelector::OnListDoubleClick);
}

void ZFileSelector::Arrange() {
    if (!splitter) {
        tree.SetVisible(false);
        return SetClientControl(&list);
    }
    splitter->useParentHelp = true;
    splitter->SetGridSize(2, 1);
    splitter->SetCellControl(0, 0, &tree);
    splitter->SetCellControl(1, 0, &list);
    SetClientControl(splitter);
}

void ZFileSelector::SetPath(const ZString& relativeDirectory, const ZString& fileName) {
    tree.SelectRelativePath(relativeDirectory);
    UpdateFileList(fileName);
}

void ZFileSelector::SetFileTypes(const ZFileTypes& types) {
    fileTypes = types;
    UpdateFileList(GetFileName());
}

void ZFileSelector::UpdateFileList(const ZString& fileNameToSelect) {
    try {
        list.SetDirectory(GetDirectory(), fileTypes);
        list.SetEnabled(true);
        SelectFile(fileNameToSelect);
    } catch (const ZException&) {
        list.SetEnabled(false);
    }
}

void ZFileSelector::OnDirectorySelected() {
    // A loaded state has filled the list already, and has selected its file there.
    if (!ListFollowsTree()) UpdateFileList();
    Post(onDirectoryChanged);
    PostNotify();
}

// Closing a folder moves a selection inside it to the folder itself, without posting onSelect.
void ZFileSelector::OnTreeItemOpen() {
    if (!ListFollowsTree()) OnDirectorySelected();
}

void ZFileSelector::OnListDoubleClick(ZOnClickParams& click) {
    if (list.IsOnItem(click)) Post(onFileActivated);
}

void ZFileSelector::DescribeUsage(ZXMLItem& item) {
    ZPanel::DescribeUsage(item);
    ZDescribeControl(item, "File selector",
                     "File selector contains a directory tree you use to move across the file system. Next "
                     "to the tree you can see a list of files present in the selected directory. There is a "
                     "splitter between them, which you can use to change the size of both lists.");
}

// Loads the tree before the list, whose saved selection refers to the files of the tree's selected folder.
void ZFileSelector::LoadState(const ZXMLItem& item) {
    const auto loadWithout = [&](ZControl& control) {
        const ZScopedValue excluded(control.enableSaveState, false);
        ZPanel::LoadState(item);
    };
    loadWithout(list);
    UpdateFileList();
    loadWithout(tree);
}
