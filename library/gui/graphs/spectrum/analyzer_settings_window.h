#pragma once

#include "gui/controls/window.h"
#include "gui/graphs/spectrum/spectrum_display.h"
#include "presets/preset_manager.h"

class ZEnvelopeGraph;

// All settings of an analyzer, on two pages. Changes take effect at once and cannot be cancelled. Without
// `full`, settings that the plug-in offers as parameters are left out. The presets are prefilter curves.
class ZAnalyzerSettingsWindow : public ZWindow {
public:
    ZAnalyzerSettingsWindow(ZSpectrumDisplay& edited, bool full);

    void Refresh() override;

    bool StorePreset(ZXMLItem& preset, int presetCount, ZControl& presetWindow, bool replacing);
    bool LoadPreset(ZXMLItem& preset, ZControl& presetWindow);

private:
    using Settings = ZSpectrumDisplay::Settings;
    using Reach = ZSpectrumDisplay::Reach;
    struct Texts {
        const char* id;
        const char* label;
        const char* help;
    };

    void AddSwitches(bool full);
    void AddTopSliders(bool full);
    void AddPages();
    void AddBasicPanel(ZControl& page);
    void AddAppearancePanels(ZControl& page);
    void AddSonogramPanel(ZControl& page);
    void AddPrefilter(ZControl& page);

    // `field` is a member pointer or a function, as for ZSpectrumDisplay::Apply.
    template <typename Field>
    void Connect(ZControl& control, const char* helpText, Field field, Reach reach);
    template <typename Field>
    void AddSwitch(ZLayout& row, const Texts& texts, Field field, Reach reach);
    template <typename Field>
    void AddCheckBox(ZLayout& layout, const Texts& texts, Field field, Reach reach);
    template <typename Value, typename Control, typename Field>
    Value& AddNumber(ZControl& panel, const Texts& texts, Field field, ZGraphRange range, Reach reach);
    template <typename Enum>
    void AddChoice(ZControl& panel, const Texts& texts, Enum Settings::*field, Reach reach);
    template <typename SwitchField, typename LookField>
    ZControl& AddCurvePanel(ZLayout& row, const char* title, SwitchField isOn, LookField look);

    ZSpectrumDisplay& display;
    Settings defaults;
    ZControlList controls;
    ZList<std::pair<ZControl*, const bool*>> curvePanels;  // each with its switch
    ZEnvelopeGraph* prefilter = nullptr;
    ZPresetManagerT<ZAnalyzerSettingsWindow> presets{"ZSpectralAnalyzerPrefilter", *this};
};
