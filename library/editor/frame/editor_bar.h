#pragma once

#include "editor/frame/editor_listener.h"
#include "gui/controls/widgets/panel.h"

class ZLayout;
class ZSelector;
class ZSwitcher;

// The bar along the bottom of the editor: the up-sampling, the slots A to H, their morphing, and the
// clipboard.
class ZEditorBar final : public ZContainer, private ZEditorListener {
public:
    ZEditorBar(ZControl* parentControl, ZEditorFrame& editorFrame);

private:
    void AddUpsampling();
    void AddPresetControls(ZLayout& row);

    void OnUpsamplingChange();
    void OnPresetSelected();
    void OnABClicked();
    void OnMorphClicked();
    void OnCopySettings();
    void OnPasteSettings();
    void OnSettingsReplaced() override;

    int upsampling = 1;
    ZSwitcher* upsamplingSwitcher = nullptr;
    ZSelector* presetSelector = nullptr;
};
