#pragma once

#include "editor/frame/shell_dialog.h"

class ZEdit;
class ZLayoutGrid;
class ZMultiParameter;
class ZTargetsPanel;

// The window of one multiparameter: its names and modes above its targets. Edits take effect at once, and
// the host is told when the window closes. notifyEvent reports those that the main window's button shows.
class MultiParameterEditor final : public ZShellDialog {
public:
    MultiParameterEditor(ZEditorFrame& editorFrame, int number);

    // "Multiparameter 1" for number 0.
    static ZString GetTitle(int number);
    // Only the "Cancel" button restores the previous settings.
    void Run();

private:
    void AddClipboardButtons();
    void AddTexts(ZLayoutGrid& grid, ZControl& fields);
    void AddModes(ZControl& fields);
    void AddSwitchTimeAndDefault(ZLayoutGrid& grid, ZControl& fields);
    void ShowTexts();

    void OnTextChanged();
    void OnSetDefault();
    void OnCopy();
    void OnPaste();
    void OnParametersMoved(const ZAutomationAdapter& adapter) override;

    ZMultiParameter& multiParameter;
    ZEdit* nameEdit = nullptr;
    ZEdit* groupEdit = nullptr;
    ZEdit* informationEdit = nullptr;
    ZControl* switchTimeSlider = nullptr;
    ZTargetsPanel* targetsPanel = nullptr;
};
