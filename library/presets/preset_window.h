#pragma once

#include "gui/controls/window.h"
#include "gui/dialogs/files/file_dialog.h"
#include "gui/lists/list_box/list_box.h"
#include "gui/lists/tree/tree_control.h"
#include "presets/preset_document.h"
#include "presets/preset_tree.h"

class ZPresetManagerBase;

// The folders of a manager's presets beside the presets of one folder, each with its buttons. It reads the
// preset file when it is made. After every change it writes the file, and shows what other instances changed.
class ZPresetWindow final : public ZWindow {
public:
    ZPresetWindow(ZPresetManagerBase& presetManager, ZControl& ownerControl);
    ~ZPresetWindow() override;

    // Whether a handler of the window runs, and may be waiting for an answer.
    bool IsBusy() const { return isBusy; }

    // Lists the presets of the selected folder.
    void Refresh() override;
    void UpdatePlacement() override;
    void LoadState(const ZXMLItem& item) override;

private:
    using Handler = void (ZPresetWindow::*)();
    using FileQuestion = decltype(&ZAskForFileToOpen);
    struct Row : ZListBoxItem {
        Row(const ZContent& rowContent, ZXMLItem& presetElement)
            : ZListBoxItem(rowContent), preset(presetElement) {}
        ZXMLItem& preset;
    };

    void CreateFolderTree(ZControl& splitter);
    void CreatePresetList(ZControl& splitter);
    ZControl& AddButton(ZLayout& row, const char* buttonId, const char* text, ZStdIcon icon, Handler handler);
    // Calls the handler unless another one runs, and shows the user what it throws.
    void Run(Handler handler);
    void OnListDoubleClick(ZOnClickParams& click);

    void ListPresets(ZXMLItem& folder);
    void SelectCurrentPreset();
    void SelectPreset(const ZXMLItem& preset);
    ZPresetTree& GetSelectedFolder() const;
    // Null in an empty list.
    ZXMLItem* GetSelectedPreset() const;

    // The rest is in preset_window_operations.cpp.
    void OnLoadPreset();
    void OnAddPreset();
    void OnReplacePreset();
    void OnDeletePreset();
    void OnAddFolder();
    void OnRenameFolder();
    void OnDeleteFolder();
    void OnExportFolder();
    void OnImportFolder();

    // Wait for the user's answer. They answer nothing or false also when the window is closed meanwhile.
    bool Confirm(const char* question);
    std::optional<ZString> AskFolderName(const char* prompt, ZString proposal);
    std::optional<ZString> AskFile(FileQuestion ask, const char* title);
    bool StoreTarget(ZXMLItem& preset, bool replacing);

    void SetCurrentPreset(const ZXMLItem& preset);
    void SavePresets();
    void ShowDocument();
    void SaveAndClose(const ZXMLItem& storedPreset);

    ZPresetManagerBase& manager;
    ZPresetDocument document;
    ZTreeControlT<ZPresetTree>* tree = nullptr;
    ZListBoxT<Row>* list = nullptr;
    ZControlList subfolderButtons;  // not for the top folder
    ZControlList presetButtons;     // not for an empty list
    bool isBusy = false;
};
