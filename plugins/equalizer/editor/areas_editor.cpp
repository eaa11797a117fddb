#include "plugins/equalizer/editor/areas_editor.h"

#include "gui/appearance/color_select_button.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/controls/widgets/button_bars.h"
#include "gui/controls/widgets/check_box.h"
#include "gui/controls/widgets/forms.h"
#include "gui/inputs/text/edit.h"
#include "gui/inputs/values/tracker.h"
#include "plugins/equalizer/equalizer_base.h"
#include "values/unit_values.h"

namespace {

constexpr struct {
    const char* id;
    const char* title;
    const char* description;
    bool ZAreaSettings::*field;
} RowSwitches[] = {
    {"MaximizeRows", "Maximize rows", "Makes the rows cover the entire area if possible.",
     &ZAreaSettings::maximizeRows},
    {"FromTop", "Start on the top", "Puts the first row at the top of the editor as opposed to the bottom.",
     &ZAreaSettings::fromTop},
    {"InvertRows", "Invert rows", "Inverts the row order making the bottom one appear at the top.",
     &ZAreaSettings::invertRows},
};

void SetTitle(ZControl& panel, const char* title) {
    panel.SetCaption(ZTranslate(title), ZCaptionType::Small);
    panel.SetCaptionButtons(0);
    panel.minimalClientWidth = 200;
}

}  // namespace

ZAreasEditor::ZAreasEditor(ZControl* ownerControl, const ZString& windowId, ZAreas& editedAreas)
    : ZWindow(ownerControl, windowId, ZTranslate("Area settings")),
      areas(editedAreas),
      presets(windowId, *this) {
    SetCaptionButtons(CloseButton | HelpButton);
    saveSubControlState = false;
    presets.AddPresetButtons(*this);
    ZOkCancelButtonBar(*this, false);

    AddGlobalPanel();
    auto& row = AddLayout<ZLayoutHorizontal>();
    AddList(row);
    AddProperties(row);
    Refresh();
}

// The slider's default is what the variable holds before the first Refresh.
template <typename Value, typename Number>
ZControl& ZAreasEditor::AddSlider(ZControl& panel, const char* sliderId, const char* label, Number& variable,
                                  Number minimum, Number maximum) {
    auto& slider = panel.Add<ZTracker>(sliderId, std::make_unique<Value>(&variable, minimum, maximum));
    panel.AddLabeledControl(ZTranslate(label), slider);
    return slider;
}

void ZAreasEditor::AddGlobalPanel() {
    auto& panel = AddLayout<ZLayoutTop>().Add<ZPanel>("Globals");
    SetTitle(panel, "Global settings");
    const auto connect = [this](ZControl& control) {
        control.notifyEvent.AddHandler(this, &ZAreasEditor::HandBack);
        valueControls.Add(&control);
    };
    connect(AddSlider<ZValueNumber<int>>(panel, "RowHeight", "Row height", settings.rowHeight, 2, 64));
    connect(AddSlider<ZValuePercents>(panel, "Opacity", "Opacity", settings.opacity, 0.0, 1.0));
    for (const auto& [boxId, title, description, field] : RowSwitches)
        connect(panel.AddLayout<ZLayoutTop>().Add<ZCheckBoxWithInfo>(
            boxId, ZTranslate(title), ZTranslate(description), &(settings.*field)));
}

void ZAreasEditor::AddList(ZLayout& row) {
    list = &row.Add<ZStringListBox>("ListBox");
    SetTitle(*list, "Areas");
    list->onSelect.AddHandler(this, &ZAreasEditor::ShowSelectedItem);
    ZAddCaptionButton(*list, "Add", ZStdIcon::Plus, "<name><img icon=plus> button</name> adds a new area.")
        .onClick.AddHandler(this, &ZAreasEditor::OnAdd);
    ZAddCaptionButton(*list, "Delete", ZStdIcon::Minus,
                      "<name><img icon=minus> button</name> deletes selected area.")
        .onClick.AddHandler(this, &ZAreasEditor::OnDelete);
}

void ZAreasEditor::AddProperties(ZLayout& row) {
    ZPanel& panel = row.Add<ZPanel>("Properties");
    SetTitle(panel, "Area properties");
    properties = &panel;
    const auto connect = [this](ZControl& control) {
        control.notifyEvent.AddHandler(this, &ZAreasEditor::OnPropertyChanged);
        valueControls.Add(&control);
    };

    nameEdit = &panel.Add<ZEdit>("Name");
    panel.AddLabeledControl(ZTranslate("Name"), *nameEdit);
    connect(*nameEdit);
    auto& color = panel.Add<ZColorSelectButton>("Color", &item.color);
    panel.AddLabeledControl(ZTranslate("Color"), color);
    connect(color);

    constexpr double lowest = ZEqualizerBase::MinFrequency, highest = ZEqualizerBase::MaxFrequency;
    connect(AddSlider<ZValueFrequencyLog>(panel, "Min", "Min", item.minimum, lowest, highest));
    connect(AddSlider<ZValueFrequencyLog>(panel, "Max", "Max", item.maximum, lowest, highest));
    connect(AddSlider<ZValueNumber<int>>(panel, "Row", "Row", item.row, 0, 16));
    connect(AddSlider<ZValueNumber<int>>(panel, "Height", "Height", item.height, 1, 16));
}

// ---- Showing

void ZAreasEditor::Refresh() {
    settings = areas.Get();
    const int selected = list->GetSelectedIndex();
    list->RemoveAllItems();
    for (const ZAreaSettings::Item& area : settings.items) list->NewItem(area.name);
    list->SetSelectedIndex(std::min(selected, settings.items.Count() - 1));
    list->Refresh();
    ShowSelectedItem();
}

ZAreaSettings::Item* ZAreasEditor::FindSelectedItem() {
    const int selected = list->GetSelectedIndex();
    return selected < settings.items.Count() ? &settings.items[selected] : nullptr;
}

void ZAreasEditor::ShowSelectedItem() {
    const ZAreaSettings::Item* const selected = FindSelectedItem();
    item = selected ? *selected : ZAreaSettings::Item{.name = {}};
    nameEdit->ReplaceText(item.name);
    properties->SetEnabled(selected != nullptr);
    RefreshAll(valueControls);
}

// ---- Editing

void ZAreasEditor::HandBack() {
    areas.Set(settings);
    Notify();
}

void ZAreasEditor::OnAdd() {
    settings.items.Add({});
    HandBack();
    Refresh();
    list->SetSelectedIndex(settings.items.Count() - 1);
    ShowSelectedItem();
}

void ZAreasEditor::OnDelete() {
    if (!FindSelectedItem()) return;
    settings.items.RemoveAt(list->GetSelectedIndex());
    HandBack();
    Refresh();
}

void ZAreasEditor::OnPropertyChanged() {
    ZAreaSettings::Item* const selected = FindSelectedItem();
    if (!selected) return;
    item.name = list->GetSelectedItem()->text = nameEdit->GetText();
    list->RedrawItem(list->GetSelectedIndex());
    *selected = item;
    HandBack();
}

// ---- Presets

void ZAreasEditor::ShowPresetMenu() {
    if (presets.ExecutePresetMenu(*owner)) ShowModal();
}

bool ZAreasEditor::StorePreset(ZXMLItem& preset, int presetCount, ZControl& presetWindow, bool replacing) {
    if (!ZPresetManagerBase::AskNewPresetName(preset, presetCount, presetWindow, replacing)) return false;
    settings.Store(ZStoreContext::Saving(preset));
    return true;
}

bool ZAreasEditor::LoadPreset(ZXMLItem& preset, ZControl&) {
    settings.Store(ZStoreContext::Loading(preset));
    HandBack();
    Refresh();
    return true;
}
