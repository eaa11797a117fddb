#include "gui/dialogs/chooser.h"

#include "core/text/string_list.h"
#include "gui/controls/widgets/button_bars.h"
#include "gui/controls/widgets/splitter.h"

ZStringListBoxWithTree::ZStringListBoxWithTree(ZControl* parentControl, const ZString& controlId,
                                               const ZString& rootText)
    : ZContainer(parentControl, controlId),
      splitter(Add<ZSplitter>("splitter")),
      tree(splitter.Add<ZTreeControl>("tree")),
      list(splitter.Add<ZStringListBox>("list")),
      listSingle(Add<ZStringListBox>("listsingle")),
      shownFolder(tree.GetRoot()) {
    tree.GetRoot()->content = ZMakeRowContent(rootText);
    tree.SetSelectedItem(tree.GetRoot());
    tree.onSelect.AddHandler(this, &ZStringListBoxWithTree::ShowSelectedFolder);
    // Closing a folder moves a selection inside it to the folder itself, without posting onSelect.
    tree.onItemOpen.AddHandler(this, &ZStringListBoxWithTree::ShowSelectedFolder);
    listSingle.ShareItems(list);

    tree.minimalClientWidth = list.minimalClientWidth = 200;
    listSingle.minimalClientWidth = 300;
    tree.minimalClientHeight = list.minimalClientHeight = listSingle.minimalClientHeight = 200;
    splitter.SetGridSize(2, 1);
    splitter.SetCellControl(0, 0, &tree);
    splitter.SetCellControl(1, 0, &list);
    ShowListOrBoth();
}

void ZStringListBoxWithTree::AddString(const ZString& path, const ZString& separator, const ZString& text,
                                       int value) {
    entries.Add({&GetOrAddFolder(path, separator), text, value});
    AddRow(entries.back());
    tree.Refresh();
    if (splitter.visible != HasFolders()) ShowListOrBoth();
}

void ZStringListBoxWithTree::SetSelectedValue(int value) {
    const auto entry = std::ranges::find(entries, value, &Entry::value);
    if (entry == entries.end()) throw ZException(ZTranslate("Unknown item to set."));
    tree.SetSelectedItem(entry->folder);
    tree.MakeItemVisible(entry->folder);
    ShowSelectedFolder();

    const auto row =
        static_cast<int>(std::ranges::count(entries.begin(), entry, entry->folder, &Entry::folder));
    list.SetSelectedIndex(row);
    listSingle.SetSelectedIndex(row);
}

std::optional<int> ZStringListBoxWithTree::GetSelectedValue() const {
    const ZItem* const row = GetShownList().GetSelectedItem();
    return row ? std::optional(row->value) : std::nullopt;
}

ZTreeControlItem& ZStringListBoxWithTree::GetOrAddFolder(const ZString& path, const ZString& separator) {
    ZStringList names;
    path.SplitByText(separator, names);
    ZTreeControlItem* folder = tree.GetRoot();
    for (const ZString& name : names) {
        if (name.IsEmpty()) continue;
        ZTreeControlItem* const known = folder->FindChildByText(name);
        folder = known ? known : &folder->NewChild(ZMakeRowContent(name));
    }
    return *folder;
}

void ZStringListBoxWithTree::ShowListOrBoth() {
    splitter.SetVisible(HasFolders());
    listSingle.SetVisible(!HasFolders());
    SetClientControl(HasFolders() ? static_cast<ZControl*>(&splitter) : &listSingle);
}

void ZStringListBoxWithTree::ShowSelectedFolder() {
    if (std::exchange(shownFolder, tree.GetSelectedItem()) == tree.GetSelectedItem()) return;
    list.RemoveAllItems();
    for (const Entry& entry : entries) AddRow(entry);
}

void ZStringListBoxWithTree::AddRow(const Entry& entry) {
    if (entry.folder != shownFolder) return;
    list.NewItem(entry.text).value = entry.value;
    listSingle.Refresh();
}

ZStringListBoxWithTreeWindow::ZStringListBoxWithTreeWindow(const ZString& windowId, const ZString& title,
                                                           const ZString& rootText)
    : ZStringListBoxWithTree(nullptr, windowId, rootText) {
    InitWindow(nullptr, title);
    saveSubControlState = false;
    SetCaptionButtons(captionButtons & ~HelpButton);
    for (ZStringListBox* const box : {&list, &listSingle})
        box->mouseEvents[LeftDoubleClick].AddHandler(this, &ZStringListBoxWithTreeWindow::OnChoose);
    ZOkCancelButtonBar(*this, true);
}

void ZStringListBoxWithTreeWindow::OnChoose(ZOnClickParams& click) {
    if (GetShownList().IsOnItem(click)) EndModalOk();
}
