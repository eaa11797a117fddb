#pragma once

#include "core/xml/xml_item.h"
#include "gui/controls/window.h"
#include "gui/style/base_style.h"
#include "presets/preset_manager.h"

// Makes the style's ShowConfiguration open the window below.
void ZInstallStyleConfiguration(ZBaseStyle& style);

// Sets up any style: the four main colours with their presets, and loading and saving of the whole
// definition. Every change is applied at once, and all windows of the style follow, this one too. Only Cancel
// and Esc undo the changes. The caller saves the settings for the next start.
class ZBaseStyleConfiguration : public ZWindow {
public:
    ZBaseStyleConfiguration(ZControl* ownerControl, ZBaseStyle& configuredStyle);

    // Also true after Cancel, which applies the old settings again.
    bool HasChanged() const { return changed; }

    bool StorePreset(ZXMLItem& preset, int presetCount, ZControl& presetWindow, bool replacing);
    bool LoadPreset(ZXMLItem& preset, ZControl& presetWindow);
    bool CreatePresetItem(const ZXMLItem& preset, ZContent& item, ZControl& presetWindow);

protected:
    struct WithoutContent {};
    ZBaseStyleConfiguration(ZControl* ownerControl, ZBaseStyle& configuredStyle, WithoutContent);

    void AddColors(ZControl& panel);
    void AddOkAndCancel(ZLayout& row);
    // Applies a change of the style's resources or settings to all windows. When it fails, nothing changes.
    bool Apply(const std::function<void()>& change);
    void ShowLoadingError();

private:
    void AddDefinitionButtons(ZLayout& row);
    void OnColorChanged();
    void OnCancel();
    void OnEscape(ZOnKeyboardShortcutParams&) { OnCancel(); }
    void OnLoadDefinition();
    void OnSaveDefinition();

    ZBaseStyle& configured;
    ZMainColors colors;  // what the buttons edit
    ZXMLItem initialSettings;
    bool changed = false;
    ZPresetManagerT<ZBaseStyleConfiguration> presets{"zbasestyleconfiguration", *this};
};
