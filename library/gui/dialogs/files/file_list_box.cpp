#include "gui/dialogs/files/file_list_box.h"

#include "gui/dialogs/files/file_commands.h"
#include "gui/dialogs/files/folders.h"
#include "gui/inputs/boxes/failure.h"

namespace {

ZEntryKind GetKind(const ZFileListBoxItem& item) {
    return item.isDirectory ? ZEntryKind::Directory : ZEntryKind::File;
}

}  // namespace

ZString ZGetOnlyExtension(const ZFileTypes& types) {
    return types.Count() == 1 && types[0].extensions.Count() == 1 ? types[0].extensions[0] : ZString();
}

ZContent ZFileListBoxItem::GetContent() const {
    return ZMakeEntryContent(displayName, GetKind(*this));
}

ZFileListBox::ZFileListBox(ZControl* parentControl, const ZString& controlId, bool listDirectories,
                           bool icons)
    : ZListBoxT(parentControl, controlId), listsDirectories(listDirectories) {
    if (icons)
        SetItemHeight(std::max(GetStyle().GetMetric(ZStdMetric::DefaultListBoxItemHeight), ZIconRowHeight));
}

void ZFileListBox::SetDirectory(const ZString& path, const ZFileTypes& types) {
    directory = path;
    hiddenExtension = ZGetOnlyExtension(types);
    RemoveAllItems();

    const auto add = [this](const ZString& name, bool isDirectory) {
        ZFileListBoxItem& item = NewItem();
        item.fileName = name;
        item.isDirectory = isDirectory;
        item.displayName = GetDisplayName(item);
    };
    for (const ZString& name : ZListFiles(path, types)) add(name, false);
    if (listsDirectories)
        for (const ZString& name : ZListFolders(path)) add(name, true);
    SortItems();
}

void ZFileListBox::SortItems() {
    items->Sort([](const auto& first, const auto& second) {
        const auto& a = static_cast<const ZFileListBoxItem&>(*first);
        const auto& b = static_cast<const ZFileListBoxItem&>(*second);
        if (a.isDirectory != b.isDirectory) return a.isDirectory ? 1 : -1;
        return a.displayName.CompareNoCase(b.displayName);
    });
    Refresh();
}

ZString ZFileListBox::GetSelectedPath() const {
    const ZFileListBoxItem* const item = GetSelectedItem();
    return item ? ZCombinePath(directory, item->fileName) : ZString();
}

ZString ZFileListBox::GetSelectedFileName() const {
    const ZFileListBoxItem* const item = GetSelectedItem();
    return item && !item->isDirectory ? item->fileName : ZString();
}

ZString ZFileListBox::GetSelectedDisplayName() const {
    const ZFileListBoxItem* const item = GetSelectedItem();
    return item ? item->displayName : ZString();
}

ZString ZFileListBox::FindFileShownAs(const ZString& name) const {
    const ZString selected = GetSelectedFileName();
    if (!selected.IsEmpty() && GetSelectedDisplayName() == name) return selected;
    for (int index = 0; index < GetItemCount(); ++index) {
        const ZFileListBoxItem& item = *GetItem(index);
        if (!item.isDirectory && item.displayName == name) return item.fileName;
    }
    return {};
}

ZString ZFileListBox::GetDisplayName(const ZFileListBoxItem& item) const {
    return HidesExtension(item) ? ZRemoveExtension(item.fileName) : item.fileName;
}

// ---- Commands. Each checks the selection again after a dialog, because it may have changed meanwhile.

void ZFileListBox::AddFileButtons(ZLayout* layout, bool flat) {
    ZLayout& row = layout ? *layout : ZAddCommandRow(*this);
    ZButton& rename = ZAddCommandButton(row, "rename", "Rename", flat);
    ZButton& remove = ZAddCommandButton(row, "delete", "Delete", flat);
    rename.clickEvent.AddHandler(this, &ZFileListBox::OnRename);
    remove.clickEvent.AddHandler(this, &ZFileListBox::OnDelete);
    changeButtons = {&rename, &remove};
    Refresh();
}

void ZFileListBox::Refresh() {
    ZListBoxT::Refresh();
    SetEnabledAll(changeButtons, GetItemCount() > 0);
}

void ZFileListBox::OnRename() {
    const ZString path = GetSelectedPath();
    if (path.IsEmpty()) return;
    const auto typed = ZAskForNewName(*this, GetKind(*GetSelectedItem()), GetSelectedDisplayName());
    if (!typed || GetSelectedPath() != path) return;

    ZFileListBoxItem& item = *GetSelectedItem();
    const ZString name = HidesExtension(item) ? ZAddExtension(*typed, hiddenExtension) : *typed;
    if (!ZRunAndTellFailure(*this, [&] { ZRenameFile(path, ZCombinePath(directory, name)); })) return;
    item.fileName = name;
    item.displayName = GetDisplayName(item);
    SortItems();
    SelectFile(name);
}

void ZFileListBox::OnDelete() {
    const ZString path = GetSelectedPath();
    if (path.IsEmpty()) return;
    const ZEntryKind kind = GetKind(*GetSelectedItem());
    if (!ZConfirmDeletion(*this, kind, GetSelectedDisplayName()) || GetSelectedPath() != path) return;

    const auto remove = [&] {
        kind == ZEntryKind::File ? ZDeleteFile(path) : ZDeleteDirectoryTree(path, false);
    };
    if (ZRunAndTellFailure(*this, remove)) RemoveItemAt(GetSelectedIndex());
}
