#pragma once

#include "editor/frame/editor_listener.h"
#include "gui/controls/window.h"

class ZLFO;
class ZTabSet;
class ZTargetsPanel;

// The window of one modulator: its shape above a page for each mode, and its targets beside them. Edits take
// effect at once and are kept when the window closes; ZSettingsWatch then tells the host of them. notifyEvent
// reports a paste, which may have switched the modulator on or off.
class LFOEditor final : public ZWindow, private ZEditorListener {
public:
    LFOEditor(ZEditorFrame& editorFrame, ZLFO& modulator, int number);

    void Refresh() override;

private:
    void AddClipboardButtons();
    void AddShape(ZLayout& column);
    void AddModes(ZLayout& column);

    void OnModeChanged();
    void OnCopy();
    void OnPaste();
    void OnParametersMoved(const ZAutomationAdapter& adapter) override;
    void OnTick() override;
    void OnSettingsReplaced() override;

    ZLFO& lfo;
    bool hasHostMovedIt = false;
    ZControl* shapeEditor = nullptr;
    ZTabSet* modes = nullptr;
    ZControlList pages;
    ZTargetsPanel* targetsPanel = nullptr;
};
