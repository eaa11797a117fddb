#include "gui/dialogs/files/file_dialog.h"

#include "core/text/formatter.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/markup/attributes.h"
#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/static.h"
#include "gui/dialogs/files/file_commands.h"
#include "gui/dialogs/files/folders.h"
#include "gui/inputs/boxes/messages.h"
#include "gui/inputs/text/edit.h"
#include "gui/lists/menu/menu.h"

namespace {

std::optional<ZString> AskForFile(ZFileDialog&& dialog, ZControl* owner) {
    if (dialog.ShowModal(owner) != static_cast<int>(ZModalValue::OK)) return std::nullopt;
    return dialog.GetFilePath();
}

}  // namespace

std::optional<ZString> ZAskForFileToOpen(ZControl* owner, const ZString& id, const ZString& title,
                                         const ZFileTypes& types) {
    return AskForFile(ZFileDialog(id, false, title, types), owner);
}

std::optional<ZString> ZAskForFileToSave(ZControl* owner, const ZString& id, const ZString& title,
                                         const ZFileTypes& types) {
    return AskForFile(ZFileDialog(id, true, title, types), owner);
}

// ---- The window, from top to bottom

ZFileDialog::ZFileDialog(const ZString& windowId, bool save, const ZString& title, const ZFileTypes& types,
                         const ZString& basePath, uint8_t selectorFlags)
    : ZWindow(nullptr, windowId, title), fileTypes(types) {
    const ZRect screen = GetWorkArea(this);
    SetSize({screen.Width() / 3, screen.Height() / 3});
    saveSubControlState = false;
    SetCaptionButtons(captionButtons & ~HelpButton);
    SetHelp(ZTranslate(
        "<p><name>File selection window</name> serves to select a file to save data to or load from. You can "
        "see a file selector in the middle of the window. File selector contains a directory tree you use to "
        "move across the file system. Next to the tree you can see a list of files present in the selected "
        "directory. There is a splitter between them, which you can use to change the size of both "
        "lists.</p>"));

    AddPathRow(!(selectorFlags & ZFileSelector::NoTree));
    AddSelector(basePath, selectorFlags);
    if (save) AddNameRow();
    if (!fileTypes.IsEmpty()) AddTypeRow();
    customPanel = &ZAddCommandRow(*this).Add<ZContainer>("custom");
    AddButtonRow();
    save ? nameEdit->SetFocus() : selector->FocusList();
}

ZFileDialog::~ZFileDialog() = default;

void ZFileDialog::AddPathRow(bool isVisible) {
    pathEdit = &Add<ZEdit>("path");
    AddLabeledControl(ZTranslate("Path"), *pathEdit);
    pathEdit->SetHelp(ZTranslate(
        "<name>Path</name> contains current path. Write a different one and press Enter to go there."));
    pathEdit->enterEvent.AddHandler(this, [this] { GoToPath(pathEdit->GetText()); });
    pathEdit->SetVisible(isVisible);
}

void ZFileDialog::AddSelector(const ZString& basePath, uint8_t flags) {
    selector = &Add<ZFileSelector>("fileselector", basePath, GetShownTypes(), flags);
    selector->SetMinVisibleRows(16);
    // Wide, because a tree does not scroll sideways and paths are deep.
    selector->minimalClientWidth = 560;
    selector->onDirectoryChanged.AddHandler(this, &ZFileDialog::ShowPath);
    selector->onFileClicked.AddHandler(this, &ZFileDialog::OnFileChosen);
    selector->onFileActivated.AddHandler(this, &ZFileDialog::OnFileActivated);
    SetClientControl(selector);
    // Starts at the user's documents, because the empty base path has no files, only "/".
    if (basePath.IsEmpty()) selector->SetPath(ZGetFirstFolder());
    ShowPath();
}

void ZFileDialog::AddNameRow() {
    ZLayout& row = ZAddCommandRow(*this);
    row.Add<ZStatic>("filenamelabel", ZTranslate("Filename"));
    nameEdit = &row.Add<ZEdit>("filename");
    nameEdit->SetHelp(
        ZTranslate("<name>Filename</name> contains current filename to save data to. It is modified "
                   "automatically when you select an existing file or you can modify it manually."));
}

void ZFileDialog::AddTypeRow() {
    typeButton = &ZAddCommandRow(*this).Add<ZButton>("filter", GetFileTypeText(typeIndex), this,
                                                     &ZFileDialog::ShowTypeMenu);
    typeButton->SetEnabled(fileTypes.Count() > 1);
    typeButton->SetHelp(ZTranslate(
        "<name>Filter button</name> changes current filter, which modifies files shown in the file "
        "list. It may also define resulting file extension."));
}

void ZFileDialog::AddButtonRow() {
    ZLayout& row = ZAddCommandRow(*this);
    row.Add<ZButton>("ok", ZStdIcon::Ok, this, &ZFileDialog::OnOk).SetDefault();
    row.Add<ZButton>("cancel", ZStdIcon::Cancel).modalValue = ZModalValue::Cancel;
}

// ---- File types

ZFileTypes ZFileDialog::GetShownTypes() const {
    return fileTypes.IsEmpty() ? ZFileTypes() : ZFileTypes{fileTypes[typeIndex]};
}

ZString ZFileDialog::GetFileTypeText(int index) const {
    if (index < 0 || index >= fileTypes.Count()) return {};
    const ZFileFilter& type = fileTypes[index];
    const ZString extensions = type.extensions.Join(";");
    return extensions.IsEmpty() ? type.description : ZFormat("{0} ({1})", type.description, extensions);
}

void ZFileDialog::ApplyFileType(int index) {
    if (index < 0 || index >= fileTypes.Count()) return;
    typeIndex = index;
    selector->SetFileTypes(GetShownTypes());
    typeButton->SetContent(GetFileTypeText(index));
}

void ZFileDialog::ShowTypeMenu() {
    typeMenu = std::make_unique<ZMenu>(this, "FilterMenu");
    for (int index = 0; index < fileTypes.Count(); ++index) typeMenu->NewItem(GetFileTypeText(index), index);
    typeMenu->closeEvent.AddHandler(this, [this] { ApplyFileType(typeMenu->chosenValue); });
    typeMenu->Show(this);
}

// ---- Path and name

ZString ZFileDialog::GetFileName() const {
    if (!nameEdit) return selector->GetFileName();
    const ZString& name = nameEdit->GetText();
    const ZString extension = ZGetOnlyExtension(GetShownTypes());
    if (name.IsEmpty() || extension.IsEmpty()) return name;
    // The extension of an existing file may be spelt differently, as in "Bass.ZPRESETS".
    const ZString listed = selector->FindFileShownAs(name);
    if (!listed.IsEmpty()) return listed;
    return ZGetExtension(name).EqualsNoCase(extension) ? name : ZAddExtension(name, extension);
}

ZString ZFileDialog::GetFilePath() const {
    const ZString name = GetFileName();
    return ZIsAbsolutePath(name) ? name : ZCombinePath(selector->GetDirectory(), name);
}

void ZFileDialog::GoToPath(const ZString& relativePath, bool hold) {
    if (!ZDirectoryIsAccessible(ZCombinePath(GetRootPath(), relativePath)))
        return ZShowErrorMessage(ZTranslate("Sorry, this directory is not accessible."), this);
    selector->SetPath(relativePath);
    ShowPath();
    pathEdit->enableSaveState = !hold;
}

void ZFileDialog::SetFileName(const ZString& name, bool hold) {
    selector->SelectFile(name);
    selector->enableSaveState = !hold;
    ShowName(name);
}

void ZFileDialog::ShowPath() {
    pathEdit->ReplaceText(GetSelectedPath());
}

void ZFileDialog::ShowName(const ZString& fileName) {
    if (!nameEdit) return;
    const bool hasThatExtension = ZGetExtension(fileName).EqualsNoCase(ZGetOnlyExtension(GetShownTypes()));
    nameEdit->ReplaceText(hasThatExtension ? ZRemoveExtension(fileName) : fileName);
    nameEdit->SelectAll();
}

void ZFileDialog::OnFileChosen() {
    if (const ZString name = selector->GetFileName(); !name.IsEmpty()) ShowName(name);
}

void ZFileDialog::OnFileActivated() {
    OnFileChosen();
    OnOk();
}

// ---- The end

void ZFileDialog::OnOk() {
    const ZString path = GetFilePath();
    const bool isSaving = nameEdit;
    if (GetFileName().IsEmpty() || !ZIsAbsolutePath(path) || ZDirectoryExists(path) ||
        !(isSaving || ZFileExists(path)))
        return ZShowInformationMessage(ZTranslate("You have to select a file."), this);

    if (isSaving && ZFileExists(path)) {
        const ZControlPointer alive(this);
        const ZString question =
            ZFormat(ZTranslate("Are you sure you want to overwrite file \"{0}\"?"), path);
        if (!ZAskYesNoQuestion(question, this, false) || !alive) return;
    }
    EndModalOk();
}

bool ZFileDialog::SaveState(ZXMLItem& item) {
    ZWindow::SaveState(item);
    selector->SaveState(*item.AddSubItem("Selector"));
    customPanel->SaveState(*item.AddSubItem("Custom"));
    if (fileTypes.Count() > 1) item.SetIntAttribute("filterindex", typeIndex);
    item.SetAttribute("Path", GetSelectedPath());
    item.SetAttribute("FileName", GetFileName());
    return true;
}

void ZFileDialog::LoadState(const ZXMLItem& item) {
    ZWindow::LoadState(item);
    const ZString heldPath = GetSelectedPath();
    if (const ZXMLItem* const saved = item.FindSubItem("Selector"); saved && selector->enableSaveState)
        selector->LoadState(*saved);
    if (const ZXMLItem* const saved = item.FindSubItem("Custom")) customPanel->LoadState(*saved);
    if (const auto index = ZFindAttribute<int>(item, "filterindex")) ApplyFileType(*index);

    const ZString name =
        selector->enableSaveState ? item.GetAttribute("FileName", GetFileName()) : GetFileName();
    const ZString path = item.GetAttribute("Path", GetSelectedPath());
    const bool isAboveAll = path.IsEmpty() && GetRootPath().IsEmpty();
    const ZControlPointer alive(this);
    if (pathEdit->enableSaveState)
        GoToPath(isAboveAll ? heldPath : path);
    else
        GoToPath(heldPath, true);
    if (alive) SetFileName(name, true);
}
