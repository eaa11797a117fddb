#include "core/text/formatter.h"
#include "gui/inputs/boxes/ask_for_text.h"
#include "gui/inputs/boxes/messages.h"
#include "presets/preset_manager.h"
#include "presets/preset_window.h"

// Rows and folder items refer to elements of the document, and the window may be painted while an error box
// is open. So remove them before their elements; SavePresets makes them match again, even when it fails.

// ---- Presets

void ZPresetWindow::OnLoadPreset() {
    ZXMLItem* const preset = GetSelectedPreset();
    if (!preset) return;
    if (manager.LoadPreset(*preset, *this)) SetCurrentPreset(*preset);
}

void ZPresetWindow::OnAddPreset() {
    document.RefuseIfDamaged();
    ZXMLItem& folder = GetSelectedFolder().element;
    ZXMLItem stored(ZPresetDocument::Preset);
    if (!StoreTarget(stored, false)) return;

    ZXMLItem& preset = *folder.AddSubItem(ZPresetDocument::Preset);
    preset.Assign(stored);
    SaveAndClose(preset);
}

void ZPresetWindow::OnReplacePreset() {
    ZXMLItem* const preset = GetSelectedPreset();
    if (!preset || !Confirm("Are you sure you want to replace the selected preset?")) return;
    ZXMLItem stored;
    stored.Assign(*preset);
    stored.DeleteSubItems();
    stored.SetText({});
    stored.RemoveAttribute(ZPresetDocument::Packed);
    if (!StoreTarget(stored, true)) return;

    preset->Assign(stored);
    SaveAndClose(*preset);
}

void ZPresetWindow::OnDeletePreset() {
    ZXMLItem* const preset = GetSelectedPreset();
    if (!preset || !Confirm("Are you sure you want to delete the selected preset?")) return;
    list->RemoveItem(list->GetSelectedItem());
    preset->Remove();
    SavePresets();
}

// ---- Folders

void ZPresetWindow::OnAddFolder() {
    document.RefuseIfDamaged();
    ZPresetTree& above = GetSelectedFolder();
    const auto name = AskFolderName("Enter name of the new folder", ZTranslate("New folder "));
    if (!name) return;

    ZXMLItem& element = *above.element.AddSubItem(ZPresetDocument::Folder);
    element.SetAttribute(ZPresetDocument::FolderName, *name);
    ZPresetTree& folder = above.NewChild(element);
    tree->OpenParents(&folder);
    tree->SetSelectedItem(&folder);
    SavePresets();
}

void ZPresetWindow::OnRenameFolder() {
    ZPresetTree& folder = GetSelectedFolder();
    if (!folder.GetParent()) return;
    const auto name = AskFolderName("Enter new name of the folder", folder.GetText());
    if (!name) return;
    folder.element.SetAttribute(ZPresetDocument::FolderName, *name);
    SavePresets();
}

void ZPresetWindow::OnDeleteFolder() {
    ZPresetTree& folder = GetSelectedFolder();
    ZPresetTree* const above = folder.GetParent();
    if (!above) return;
    if (!Confirm("Are you sure you want to delete the selected folder including all presets and subfolders?"))
        return;

    ZXMLItem& element = folder.element;
    list->RemoveAllItems();
    above->RemoveChildAt(folder.GetIndex());
    element.Remove();
    tree->SetSelectedItem(above);
    SavePresets();
}

void ZPresetWindow::OnExportFolder() {
    const ZXMLItem& folder = GetSelectedFolder().element;
    if (const auto path = AskFile(ZAskForFileToSave, "Export preset folder"))
        folder.SaveToFile(*path, ZXMLFormat::Compact);
}

void ZPresetWindow::OnImportFolder() {
    document.RefuseIfDamaged();
    ZXMLItem& folder = GetSelectedFolder().element;
    const auto path = AskFile(ZAskForFileToOpen, "Import preset folder");
    if (!path) return;
    ZXMLItem imported;
    ZBoundary("ZPresetWindow::OnImportFolder", [&] { imported.LoadFromFile(*path); });
    if (!imported.IsComplete())
        throw ZException(ZFormat(ZTranslate("Error loading file \"{0}\"."), *path), ZError::BadData);
    if (!Confirm("This function will remove all presets in the selected folder and replace them with "
                 "presets loaded from the file. Are you sure you want to continue?"))
        return;

    ZPresetTree& top = *tree->GetRoot();
    list->RemoveAllItems();
    top.DeleteChildren();
    folder.DeleteSubItems();
    folder.CopySubItems(imported);
    top.Refresh();
    tree->SetSelectedItem(&top);
    SavePresets();
}

// ---- Questions

bool ZPresetWindow::Confirm(const char* question) {
    const ZControlPointer alive(this);
    return ZAskYesNoQuestion(ZTranslate(question), this) && alive;
}

std::optional<ZString> ZPresetWindow::AskFolderName(const char* prompt, ZString proposal) {
    const ZControlPointer alive(this);
    if (!ZAskForText(ZTranslate(prompt), proposal, true, this) || !alive) return {};
    return proposal;
}

std::optional<ZString> ZPresetWindow::AskFile(FileQuestion ask, const char* title) {
    const ZControlPointer alive(this);
    const auto path =
        ask(this, "ExportPresets", ZTranslate(title), {{ZTranslate("Preset folders"), {"zpresets"}}});
    return alive ? path : std::nullopt;
}

bool ZPresetWindow::StoreTarget(ZXMLItem& preset, bool replacing) {
    const ZControlPointer alive(this);
    return manager.StorePreset(preset, list->GetItemCount(), *this, replacing) && alive;
}

// ---- The document

void ZPresetWindow::SetCurrentPreset(const ZXMLItem& preset) {
    const ZList<ZXMLItem*> presets = document.CollectPresets();
    const auto found = std::ranges::find(presets, &preset);
    manager.currentPresetIndex.Set(found == presets.end() ? -1 : static_cast<int>(found - presets.begin()));
}

void ZPresetWindow::SavePresets() {
    // Saving also takes over what other instances have changed, and this must be shown even if it fails.
    const struct Ending {
        ~Ending() {
            ZBoundary("ZPresetWindow::ShowDocument", [this] { window.ShowDocument(); });
        }
        ZPresetWindow& window;
    } ending{*this};
    document.CompressPresets();
    document.Save();
}

void ZPresetWindow::ShowDocument() {
    tree->GetRoot()->Refresh();
    tree->Refresh();
    Refresh();
}

void ZPresetWindow::SaveAndClose(const ZXMLItem& storedPreset) {
    SavePresets();
    SetCurrentPreset(storedPreset);
    EndModal(ZModalValue::Cancel);
}
