#include "presets/preset_window.h"

#include "core/scoped_value.h"
#include "gui/controls/content/content_drawing.h"
#include "gui/controls/renderer.h"
#include "gui/controls/widgets/button_bars.h"
#include "gui/controls/widgets/splitter.h"
#include "gui/inputs/boxes/failure.h"
#include "presets/preset_manager.h"

ZPresetWindow::ZPresetWindow(ZPresetManagerBase& presetManager, ZControl& ownerControl)
    : ZWindow(&ownerControl, presetManager.name + "presets", ZTranslate("Presets")),
      manager(presetManager),
      document(manager.GetPresetFilePath(), GetId() + "presets") {
    SetHelp(ZTranslate("<name>Preset management window</name> provides management for your presets."));
    auto& splitter = Add<ZSplitter>("splitter");
    splitter.SetGridSize(2, 1);
    SetClientControl(&splitter);
    CreateFolderTree(splitter);
    CreatePresetList(splitter);
    splitter.SetCellControl(0, 0, tree);
    splitter.SetCellControl(1, 0, list);
    ZCloseButtonBar{*this};
    SelectCurrentPreset();
}

// The items of the tree and the list refer to elements of the document, so they are destroyed first.
ZPresetWindow::~ZPresetWindow() {
    if (IsSystemWindowVisible()) HideWindow();
    shown = false;
    DestroyChildren();
}

void ZPresetWindow::CreateFolderTree(ZControl& splitter) {
    tree = &splitter.Add<ZTreeControlT<ZPresetTree>>("tree");
    tree->SetCaption(ZTranslate("Folders"), ZCaptionType::Small);
    tree->SetRoot(std::make_unique<ZPresetTree>(document.root));
    tree->onSelect.AddHandler(this, &ZPresetWindow::Refresh);
    // A folder that is closed takes over the selection from those inside it.
    tree->onItemOpen.AddHandler(this, &ZPresetWindow::Refresh);
    tree->SetHelp(
        ZTranslate("<name>Folders tree</name> lets you organize your presets into any number of folders. Use "
                   "the buttons at the bottom to create, rename or delete subfolders."));

    auto& row = tree->AddLayout<ZLayoutBottom>();
    AddButton(row, "add", "Add", ZStdIcon::Add, &ZPresetWindow::OnAddFolder);
    subfolderButtons = {
        &AddButton(row, "rename", "Rename", ZStdIcon::Process, &ZPresetWindow::OnRenameFolder),
        &AddButton(row, "delete", "Delete", ZStdIcon::Delete, &ZPresetWindow::OnDeleteFolder)};
    AddButton(row, "export", "Export", ZStdIcon::Save, &ZPresetWindow::OnExportFolder);
    AddButton(row, "import", "Import", ZStdIcon::Load, &ZPresetWindow::OnImportFolder);
}

void ZPresetWindow::CreatePresetList(ZControl& splitter) {
    list = &splitter.Add<ZListBoxT<Row>>("listbox");
    list->SetCaption(ZTranslate("Presets"), ZCaptionType::Small);
    list->SetItemHeight(0);
    list->SetComputeColumnCount(true);
    list->minimalClientWidth = 150;
    list->minimalClientHeight = 300;
    list->mouseEvents[LeftDoubleClick].AddHandler(this, &ZPresetWindow::OnListDoubleClick);
    list->onEnter.AddHandler(this, [this] { Run(&ZPresetWindow::OnLoadPreset); });
    list->SetFocus();
    list->SetHelp(
        ZTranslate("<name>Presets list</name> contains all presets available in selected folder. "
                   "<control>Double-click</control> a preset or use <control>Load</control> button to load a "
                   "preset. Use buttons at the bottom of the list to perform additional changes."));

    auto& row = list->AddLayout<ZLayoutBottom>();
    presetButtons.Add(&AddButton(row, "load", "Load", ZStdIcon::Load, &ZPresetWindow::OnLoadPreset));
    AddButton(row, "add", "Add", ZStdIcon::Add, &ZPresetWindow::OnAddPreset);
    presetButtons.Add(
        &AddButton(row, "replace", "Replace", ZStdIcon::Process, &ZPresetWindow::OnReplacePreset));
    presetButtons.Add(&AddButton(row, "delete", "Delete", ZStdIcon::Delete, &ZPresetWindow::OnDeletePreset));
}

ZControl& ZPresetWindow::AddButton(ZLayout& row, const char* buttonId, const char* text, ZStdIcon icon,
                                   Handler handler) {
    auto& button =
        row.Add<ZButton>(buttonId, ZContent(ZTranslate(text), icon), this, [this, handler] { Run(handler); });
    button.tabStop = false;
    return button;
}

void ZPresetWindow::Run(Handler handler) {
    if (std::exchange(isBusy, true)) return;
    const ZControlPointer alive(this);
    ZBoundary("ZPresetWindow::Run", [&] { ZRunAndTellFailure(*this, [&] { (this->*handler)(); }); });
    if (alive) isBusy = false;
}

void ZPresetWindow::OnListDoubleClick(ZOnClickParams& click) {
    if (list->IsOnItem(click)) Run(&ZPresetWindow::OnLoadPreset);
}

void ZPresetWindow::Refresh() {
    Invalidate();
    ZPresetTree& folder = GetSelectedFolder();
    tree->SetSelectedItem(&folder);
    ListPresets(folder.element);
    SetEnabledAll(subfolderButtons, &folder != tree->GetRoot());
    SetEnabledAll(presetButtons, list->GetItemCount() > 0);
}

void ZPresetWindow::ListPresets(ZXMLItem& folder) {
    constexpr int columnGap = 10;
    const ZControlDrawerGuard drawer(*list);
    ZList<std::unique_ptr<Row>> rows;
    int widest = 0;
    for (ZXmlChildIterator walk(folder, ZPresetDocument::Preset); ZXMLItem* const preset = walk.Next();) {
        ZContent content;
        if (!manager.CreatePresetItem(*preset, content, *this)) continue;
        content.Edit().textOptions |= ZTextLayoutBits::SingleLine;
        widest = std::max(widest, ZComputeContentSize(content, *drawer).x);
        rows.Add(std::make_unique<Row>(content, *preset));
    }

    const int selected = list->GetSelectedIndex();
    const int firstVisible = list->GetFirstVisible();
    list->RemoveAllItems();
    list->SetColumnWidth(widest + columnGap);
    list->AddItems(std::move(rows));
    list->SetFirstVisible(firstVisible);
    list->SetSelectedIndex(selected);
    list->MakeItemVisible(list->GetSelectedIndex());
}

// The style may have changed, and with it the pictures that stand for presets.
void ZPresetWindow::UpdatePlacement() {
    ZWindow::UpdatePlacement();
    Refresh();
}

// The tree is loaded first: the list can find its selected row only when it shows the right folder.
void ZPresetWindow::LoadState(const ZXMLItem& item) {
    const auto loadAllBut = [&](ZControl& control) {
        const ZScopedValue leftOut(control.enableSaveState, false);
        ZWindow::LoadState(item);
    };
    loadAllBut(*list);
    Refresh();
    loadAllBut(*tree);
    SelectCurrentPreset();
}

void ZPresetWindow::SelectCurrentPreset() {
    const ZList<ZXMLItem*> presets = document.CollectPresets();
    const int index = manager.currentPresetIndex.Get();
    if (index >= 0 && index < presets.Count()) SelectPreset(*presets[index]);
}

void ZPresetWindow::SelectPreset(const ZXMLItem& preset) {
    const ZXMLItem* folder = &preset;
    while (folder->GetParent() && !folder->GetName().EqualsNoCase(ZPresetDocument::Folder))
        folder = folder->GetParent();
    ZPresetTree* const item = tree->GetRoot()->FindItem(*folder);
    tree->SetSelectedItem(item);
    if (item) tree->MakeItemVisible(item);
    Refresh();

    int row = 0;
    for (ZXmlChildIterator walk(*folder, ZPresetDocument::Preset); walk.Next() && walk.GetItem() != &preset;)
        ++row;
    list->SetSelectedIndex(row);
}

ZPresetTree& ZPresetWindow::GetSelectedFolder() const {
    return tree->GetSelectedItem() ? *tree->GetSelectedItem() : *tree->GetRoot();
}

ZXMLItem* ZPresetWindow::GetSelectedPreset() const {
    const Row* const row = list->GetSelectedItem();
    return row ? &row->preset : nullptr;
}
