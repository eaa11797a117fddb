#include "gui/dialogs/files/directory_tree.h"

#include "core/text/formatter.h"
#include "core/xml/xml_item.h"
#include "gui/dialogs/files/file_commands.h"
#include "gui/dialogs/files/folders.h"
#include "gui/inputs/boxes/failure.h"

namespace {

// A font by its name or number; any other text gives the normal font.
ZStdFont ReadFont(const ZString& text) {
    const int64_t number = text.ToInt64();
    return 0 < number && number < ZEnum<ZStdFont>::Count ? static_cast<ZStdFont>(number)
                                                         : ZEnum<ZStdFont>::Parse(text);
}

}  // namespace

// ---- Items

ZDirectoryTreeDynamic::ZDirectoryTreeDynamic(const ZString& itemName, Options treeOptions)
    : name(itemName), options(treeOptions) {
    MakeLazy();
}

ZString ZDirectoryTreeDynamic::GetPath() const {
    return GetParent() ? ZCombinePath(GetParent()->GetPath(), name) : name;
}

ZString ZDirectoryTreeDynamic::GetRelativePath() const {
    return GetParent() ? ZCombinePath(GetParent()->GetRelativePath(), name) : ZString();
}

ZContent ZDirectoryTreeDynamic::GetContent() const {
    ZContent content = options.icons
                           ? ZMakeEntryContent(name, isFile ? ZEntryKind::File : ZEntryKind::Directory)
                           : ZMakeRowContent(name);
    if (font) content.Edit().font = static_cast<int>(*font);
    return content;
}

void ZDirectoryTreeDynamic::LoadChildren() {
    if (isFile) return;
    hasFolders.reset();
    try {
        for (const ZString& folder : ZListFolders(GetPath())) NewChild(folder, options).LoadSettings();
        if (!options.showFiles) return;
        for (const ZString& file : ZListFiles(GetPath())) NewChild(file, options).isFile = true;
    } catch (const ZException&) {
        // The folder opens with the entries that could be listed.
    }
}

bool ZDirectoryTreeDynamic::MayHaveChildren() {
    if (isFile) return false;
    if (hasFolders) return *hasFolders;
    try {
        hasFolders = ZHasFolders(GetPath());
    } catch (const ZException&) {
        // A missing folder may come back and keeps its expand button; an unreadable one has nothing to show.
        hasFolders = !ZDirectoryExists(GetPath());
    }
    return *hasFolders;
}

ZDirectoryTreeDynamic* ZDirectoryTreeDynamic::FindStep(const ZString& step) {
    ZDirectoryTreeDynamic* const child = FindChildByText(step);
    if (child || step == "." || step == ".." || ZDirectoryIsAccessible(GetPath())) return child;
    const ZString path = ZCombinePath(GetPath(), step);
    return ZIsAbsolutePath(path) && ZDirectoryExists(path) ? &NewChild(step, options) : nullptr;
}

void ZDirectoryTreeDynamic::LoadSettings() {
    const ZString path = ZCombinePath(GetPath(), ".dirsettings");
    if (!options.icons || !ZFileExists(path)) return;
    ZBoundary("Load directory settings", [&] {
        ZXMLItem settings;
        settings.LoadFromFile(path);
        if (const ZString* const text = settings.FindAttribute("font")) font = ReadFont(*text);
    });
}

// ---- The control

ZDirectoryTreeControl::ZDirectoryTreeControl(ZControl* parentControl, const ZString& controlId,
                                             const ZString& rootPath, bool showFiles, bool icons)
    : ZTreeControlT(parentControl, controlId), rootContent(ZMakeRowContent(ZTranslate("Root"))) {
    rootContent.Edit().font = static_cast<int>(ZStdFont::Italic);
    if (icons) SetItemHeight(std::max(GetUnscaledItemHeight(), ZIconRowHeight));
    SetRoot(std::make_unique<Item>(rootPath, Item::Options{showFiles, icons}));
    GetRoot()->open = true;
}

void ZDirectoryTreeControl::SetRootContent(const ZContent& content) {
    rootContent = content;
    RedrawItem(GetRoot());
}

ZContent ZDirectoryTreeControl::GetItemContent(const ZTreeItem& item) const {
    return item.GetParent() ? item.GetContent() : rootContent;
}

ZDirectoryTreeDynamic* ZDirectoryTreeControl::FindItemByPath(const ZString& relativePath,
                                                             bool deepest) const {
    Item* item = GetRoot();
    if (!item) return nullptr;
    ZStringList steps;
    if (item->name.IsEmpty() && ZIsAbsolutePath(relativePath)) steps.Add("/");
    relativePath.SplitByChar(u'/', steps);
    for (const ZString& step : steps) {
        if (step.IsEmpty()) continue;
        Item* const child = item->FindStep(step);
        if (!child) return deepest ? item : nullptr;
        item = child;
    }
    return item;
}

void ZDirectoryTreeControl::SelectRelativePath(const ZString& relativePath, bool notify) {
    Item* const item = FindItemByPath(relativePath, true);
    OpenParents(item);
    MakeItemVisible(item);
    SetSelectedItem(item, notify);
    UpdateButtons();
}

void ZDirectoryTreeControl::SetPath(const ZString& path, bool notify) {
    const ZString rest = path.SubString(GetRootPath().Length());
    const bool isBelowRoot = ZCombinePath(GetRootPath(), rest) == path;
    SelectRelativePath(isBelowRoot ? rest : ZString(), notify);
}

void ZDirectoryTreeControl::RemoveItem(Item& item, bool notify) {
    if (selected && selected->IsWithin(item)) SetSelectedItem(GetPreviousVisibleItem(item), notify);
    if (!item.GetParent()) return SetRoot(nullptr);
    item.GetParent()->RemoveChildAt(item.GetIndex());
    Refresh();
}

// ---- Commands. Each checks the selection again after a dialog, because it may have changed meanwhile.

void ZDirectoryTreeControl::AddDirectoryButtons(ZLayout* layout, bool flat) {
    using Tree = ZDirectoryTreeControl;
    ZLayout& row = layout ? *layout : ZAddCommandRow(*this);
    ZAddCommandButton(row, "create", "Create", flat).clickEvent.AddHandler(this, &Tree::OnCreate);
    ZButton& rename = ZAddCommandButton(row, "rename", "Rename", flat);
    ZButton& remove = ZAddCommandButton(row, "delete", "Delete", flat);
    rename.clickEvent.AddHandler(this, &Tree::OnRename);
    remove.clickEvent.AddHandler(this, &Tree::OnDelete);
    changeButtons = {&rename, &remove};
    onSelect.AddHandler(this, &Tree::UpdateButtons);
    // Closing a folder moves a selection inside it to the folder itself, without posting onSelect.
    onItemOpen.AddHandler(this, &Tree::UpdateButtons);
    UpdateButtons();
}

bool ZDirectoryTreeControl::MayChangeSelected() const {
    const ZString path = GetSelectedPath();
    return selected && selected->GetParent() && ZIsAbsolutePath(path) && !ZHoldsUserData(path);
}

void ZDirectoryTreeControl::UpdateButtons() {
    SetEnabledAll(changeButtons, MayChangeSelected());
}

void ZDirectoryTreeControl::OnCreate() {
    const ZString folder = GetSelectedPath();
    const auto name = ZAskForName(*this, ZTranslate("Enter new directory name"));
    if (!name || !root || GetSelectedPath() != folder) return;
    const ZString path = ZCombinePath(folder, *name);

    const ZControlPointer alive(this);
    ZRunAndTellFailure(*this, [&] {
        if (!ZIsAbsolutePath(path))
            throw ZException(ZFormat(ZTranslate("Could not create path \"{0}\"."), path));
        ZCreatePath(path);
    });
    if (!alive) return;
    (selected ? selected : root.get())->DeleteChildren();
    SetPath(path, true);
}

void ZDirectoryTreeControl::OnRename() {
    const ZString path = GetSelectedPath();
    if (!MayChangeSelected()) return;
    const auto name = ZAskForNewName(*this, ZEntryKind::Directory, selected->GetText());
    if (!name || GetSelectedPath() != path) return;

    Item& item = *GetSelectedItem();
    const ZString newPath = ZCombinePath(item.GetParent()->GetPath(), *name);
    if (!ZRunAndTellFailure(*this, [&] { ZRenameFile(path, newPath); })) return;
    item.name = *name;
    RedrawItem(&item);
    Post(onSelect);
}

void ZDirectoryTreeControl::OnDelete() {
    const ZString path = GetSelectedPath();
    if (!MayChangeSelected()) return;
    if (!ZConfirmDeletion(*this, ZEntryKind::Directory, selected->GetText())) return;
    if (!selected || GetSelectedPath() != path) return;

    if (!ZRunAndTellFailure(*this, [&] { ZDeleteDirectoryTree(path, false); })) return;
    RemoveItem(*GetSelectedItem());
    Post(onSelect);
}
