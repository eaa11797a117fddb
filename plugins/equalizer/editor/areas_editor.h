#pragma once

#include "gui/controls/window.h"
#include "gui/lists/list_box/list_box.h"
#include "plugins/equalizer/areas.h"
#include "presets/preset_manager.h"

class ZEdit;

// The window in which areas are added, named, coloured and placed. It edits a copy, hands that back after
// every change and then notifies. When the areas were replaced from elsewhere, call Refresh.
class ZAreasEditor : public ZWindow {
public:
    ZAreasEditor(ZControl* ownerControl, const ZString& windowId, ZAreas& editedAreas);

    // Shows a menu of presets, whose entry "Edit" opens this window. The owner may be gone afterwards.
    void ShowPresetMenu();
    void Refresh() override;

    bool StorePreset(ZXMLItem& preset, int presetCount, ZControl& presetWindow, bool replacing);
    bool LoadPreset(ZXMLItem& preset, ZControl& presetWindow);

private:
    void AddGlobalPanel();
    void AddList(ZLayout& row);
    void AddProperties(ZLayout& row);
    template <typename Value, typename Number>
    ZControl& AddSlider(ZControl& panel, const char* sliderId, const char* label, Number& variable,
                        Number minimum, Number maximum);

    // Null when there are no areas.
    ZAreaSettings::Item* FindSelectedItem();
    void ShowSelectedItem();
    void HandBack();

    void OnAdd();
    void OnDelete();
    void OnPropertyChanged();

    ZAreas& areas;
    // The controls are bound to these two.
    ZAreaSettings settings;
    ZAreaSettings::Item item;

    ZPresetManagerT<ZAreasEditor> presets;
    ZControlList valueControls;
    ZStringListBox* list = nullptr;
    ZControl* properties = nullptr;
    ZEdit* nameEdit = nullptr;
};
