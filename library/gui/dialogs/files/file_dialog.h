#pragma once

#include <optional>

#include "gui/controls/window.h"
#include "gui/dialogs/files/file_selector.h"

class ZButton;
class ZEdit;
class ZMenu;

// Ask for a file, and answer its path or none. Folder, file name and window position are remembered under the
// id. Meanwhile the host may load a state or close the editor: hold no lock, and check what still exists.
//
//     const auto path = ZAskForFileToOpen(this, "Import", ZTranslate("Import"), {{"Waves", {"wav"}}});
std::optional<ZString> ZAskForFileToOpen(ZControl* owner, const ZString& id, const ZString& title,
                                         const ZFileTypes& types);
// If the file exists, the user has agreed to overwrite it.
std::optional<ZString> ZAskForFileToSave(ZControl* owner, const ZString& id, const ZString& title,
                                         const ZFileTypes& types);

// The window behind these two functions. Run it with ShowModal; after OK, read GetFilePath.
class ZFileDialog : public ZWindow {
public:
    ZFileDialog(const ZString& windowId, bool save, const ZString& title, const ZFileTypes& types,
                const ZString& basePath = {}, uint8_t selectorFlags = ZFileSelector::Usual);
    ~ZFileDialog() override;

    ZString GetRootPath() const { return selector->GetRootPath(); }
    ZString GetSelectedPath() const { return selector->GetRelativeDirectory(); }
    // A typed name gets the extension of the chosen type, if that has exactly one.
    ZString GetFileName() const;
    ZString GetFilePath() const;
    // For example "Waves (wav;wave)".
    ZString GetFileTypeText(int index) const;
    // Empty space above the buttons, for the caller's own controls. Their state is saved with the dialog's.
    ZControl& GetCustomPanel() const { return *customPanel; }

    // Opens a folder below the base path, or tells the user that it cannot. With `hold`, the remembered state
    // does not override what these two functions set.
    void GoToPath(const ZString& relativePath, bool hold = false);
    void SetFileName(const ZString& name, bool hold = false);

    bool SaveState(ZXMLItem& item) override;
    void LoadState(const ZXMLItem& item) override;

private:
    void AddPathRow(bool isVisible);
    void AddSelector(const ZString& basePath, uint8_t flags);
    void AddNameRow();
    void AddTypeRow();
    void AddButtonRow();

    // The chosen file type, or none.
    ZFileTypes GetShownTypes() const;
    // Ignores an index without a file type.
    void ApplyFileType(int index);
    void ShowTypeMenu();

    void ShowPath();
    void ShowName(const ZString& fileName);
    void OnFileChosen();
    void OnFileActivated();
    void OnOk();

    const ZFileTypes fileTypes;
    int typeIndex = 0;
    ZEdit* pathEdit = nullptr;
    ZFileSelector* selector = nullptr;
    ZEdit* nameEdit = nullptr;      // only for saving
    ZButton* typeButton = nullptr;  // null without file types
    ZControl* customPanel = nullptr;
    std::unique_ptr<ZMenu> typeMenu;
};
