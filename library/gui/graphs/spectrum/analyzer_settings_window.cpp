#include "gui/graphs/spectrum/analyzer_settings_window.h"

#include "gui/appearance/color_select_button.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/controls/widgets/button_bars.h"
#include "gui/controls/widgets/check_box.h"
#include "gui/controls/widgets/forms.h"
#include "gui/graphs/colors/value_to_color_editor.h"
#include "gui/graphs/envelopes/envelope_graph.h"
#include "gui/inputs/tab_set.h"
#include "gui/inputs/values/switcher.h"
#include "gui/inputs/values/tracker.h"
#include "values/unit_values.h"
#include "values/value_enum.h"

namespace {

using Look = ZSpectralAnalyzerSettings::Graph;

constexpr const char* KindNames[] = {"Average", "Average (infinite)", "Maximum", "Maximum (infinite)"};
static_assert(std::size(KindNames) == ZBlockProcessor::KindCount);

constexpr struct {
    const char* id;
    const char* label;
    bool Look::*field;
    const char* help;
} LookSwitches[] = {
    {"ShowPeaks", "Show peaks", &Look::peaks,
     "<name>Show peaks</name> enables detection of frequencies with highest magnitudes. Displayed are those "
     "frequencies which are at most 20dB lower than the maximum, and there may be at most 4 of them. Note "
     "that this takes additional CPU power. "},
    {"ShowColorValues", "Show sonogram", &Look::showColorValues,
     "<name>Show sonogram</name> displays a small sonogram of the present moment at the bottom of the graph. "
     "This may help you compare relevant frequencies."},
    {"FillInterior", "Fill interior", &Look::fill,
     "<name>Fill interior</name> makes the resulting graph filled. Note that this takes additional CPU "
     "power."},
    {"OverrideColor", "Override color", &Look::overrideColor,
     "<name>Override color</name> changes color of the graph to the one editable below."},
};

constexpr int CurvePanelWidth = 162;  // for the longest title and its buttons

ZPanel& AddPanel(ZLayout& layout, const ZString& id, const char* title) {
    ZPanel& panel = ZAddPanel(layout, id, title);
    panel.SetCaptionButtons(0);
    panel.collectChildHelp = true;
    return panel;
}

}  // namespace

// ---- The kinds of controls

template <typename Field>
void ZAnalyzerSettingsWindow::Connect(ZControl& control, const char* helpText, Field field, Reach reach) {
    control.SetHelp(ZTranslate(helpText));
    control.notifyEvent.AddHandler(this, [this, field, reach] { display.Apply(field, reach); });
    controls.Add(&control);
}

template <typename Field>
void ZAnalyzerSettingsWindow::AddSwitch(ZLayout& row, const Texts& texts, Field field, Reach reach) {
    auto& button = row.Add<ZButton>(texts.id, ZTranslate(texts.label));
    button.switchable = true;
    button.SetSwitchedSource(&std::invoke(field, display.settings));
    Connect(button, texts.help, field, reach);
}

template <typename Field>
void ZAnalyzerSettingsWindow::AddCheckBox(ZLayout& layout, const Texts& texts, Field field, Reach reach) {
    bool& isChecked = std::invoke(field, display.settings);
    Connect(layout.Add<ZCheckBox>(texts.id, ZTranslate(texts.label), &isChecked), texts.help, field, reach);
}

template <typename Value, typename Control, typename Field>
Value& ZAnalyzerSettingsWindow::AddNumber(ZControl& panel, const Texts& texts, Field field, ZGraphRange range,
                                          Reach reach) {
    auto owned = std::make_unique<Value>(&(display.settings.*field), range.minimum, range.maximum);
    Value& value = *owned;
    value.defaultValue = defaults.*field;
    auto& control = panel.Add<Control>(texts.id, std::move(owned));
    panel.AddLabeledControl(ZTranslate(texts.label), control);
    Connect(control, texts.help, field, reach);
    return value;
}

template <typename Enum>
void ZAnalyzerSettingsWindow::AddChoice(ZControl& panel, const Texts& texts, Enum Settings::*field,
                                        Reach reach) {
    auto value = std::make_unique<ZValueEnum<Enum>>(&(display.settings.*field));
    value->defaultIndex = static_cast<int>(defaults.*field);
    auto& switcher = panel.Add<ZSwitcher>(texts.id, std::move(value));
    panel.AddLabeledControl(ZTranslate(texts.label), switcher);
    Connect(switcher, texts.help, field, reach);
}

template <typename SwitchField, typename LookField>
ZControl& ZAnalyzerSettingsWindow::AddCurvePanel(ZLayout& row, const char* title, SwitchField isOn,
                                                 LookField look) {
    ZPanel& panel = AddPanel(row, title, title);
    panel.minimalClientWidth = CurvePanelWidth;
    bool& switchState = std::invoke(isOn, display.settings);
    ZAddCaptionSwitch(panel, "Enable", ZStdIcon::Enable, &switchState).onClick.AddHandler(this, [this, isOn] {
        display.Apply(isOn, Reach::Channels);
    });

    // Five panels have the same controls; the help page explains only those of the first.
    const bool explains = curvePanels.IsEmpty();
    curvePanels.Add({&panel, &switchState});
    auto& column = panel.AddLayout<ZLayoutGrid>(1);
    for (const auto& box : LookSwitches) {
        const auto field = [look, &box](Settings& all) -> bool& { return std::invoke(look, all).*box.field; };
        AddCheckBox(column, {box.id, box.label, box.help}, field, Reach::Display);
        controls.back()->includeInHelp = explains;
    }
    ZColor& color = std::invoke(look, display.settings).color;
    Connect(column.Add<ZColorSelectButton>("Color", &color),
            "<name>Color</name> is that of the graph while <reference>Override color</reference> is enabled.",
            look, Reach::Display);
    controls.back()->includeInHelp = explains;
    return panel;
}

// ---- The window, from top to bottom

ZAnalyzerSettingsWindow::ZAnalyzerSettingsWindow(ZSpectrumDisplay& edited, bool full)
    : ZWindow(&edited, "AnalyzerSettings", ZTranslate("Analyzer settings")), display(edited) {
    SetCaptionButtons(CloseButton | HelpButton);
    saveSubControlState = false;
    ZOkCancelButtonBar(*this, false);
    AddSwitches(full);
    AddTopSliders(full);
    AddPages();
    display.settingsEvent.AddHandler(this, &ZAnalyzerSettingsWindow::Refresh);
    Refresh();
}

void ZAnalyzerSettingsWindow::AddSwitches(bool full) {
    auto& row = AddLayout<ZLayoutTop>();
    if (full)
        AddSwitch(row, {"enabled", "Enable", "<name>Enable button</name> enables the analyzer."},
                  &Settings::enabled, Reach::Channels);
    AddSwitch(row, {"freeze", "Freeze", "<name>Freeze button</name> stops processing temporarily."},
              &Settings::freeze, Reach::Display);
    AddSwitch(
        row,
        {"normalize", "Normalize", "<name>Normalize button</name> makes the loudest frequency reach 0dB."},
        &Settings::normalize, Reach::Display);
}

void ZAnalyzerSettingsWindow::AddTopSliders(bool full) {
    AddLayout<ZLayoutGrid>(2);
    AddNumber<ZValuePercents, ZTracker>(
        *this, {"Opacity", "Opacity", "<name>Opacity</name> controls opacity of all analyzer graphs."},
        &Settings::alpha, {0, 1}, Reach::Display);
    if (!full) return;
    AddNumber<ZValueTimeMS, ZTracker>(
        *this,
        {"Averaging", "Averaging",
         "<name>Averaging</name> makes the analyzer show mean values over a specified period of time. Long "
         "averages make the curve calm and show the balance of a whole passage, short ones follow every "
         "sound."},
        &Settings::averageLength, {0, 1}, Reach::Channels);
    AddNumber<ZValuePercents, ZTracker>(
        *this,
        {"Smoothness", "Smoothness",
         "<name>Smoothness</name> makes the analyzer smooth out the curve. It approximates the energy in "
         "each frequency and the resulting graph may be easier to understand."},
        &Settings::smoothness, {0, 0.2}, Reach::Display);
}

void ZAnalyzerSettingsWindow::AddPages() {
    auto& tabs = AddLayout<ZLayoutTop>().Add<ZTabSet>("Header", true);
    auto& pages = AddLayout<ZLayoutSwitch>();

    auto& settingsPage = pages.Add<ZContainer>("Settings");
    AddBasicPanel(settingsPage);
    AddAppearancePanels(settingsPage);
    AddSonogramPanel(settingsPage);
    tabs.AddTab(ZTranslate("Settings"), &settingsPage);

    auto& prefilterPage = pages.Add<ZContainer>("Prefilter");
    AddPrefilter(prefilterPage);
    tabs.AddTab(ZTranslate("Prefiltering"), &prefilterPage);
}

void ZAnalyzerSettingsWindow::AddBasicPanel(ZControl& page) {
    ZPanel& panel = AddPanel(page.AddLayout<ZLayoutTop>(), "Basic", "Basic settings");
    auto& boxes = panel.AddLayout<ZLayoutTop>();
    AddCheckBox(boxes,
                {"SuperResolution", "Super-resolution mode",
                 "<name>Super-resolution mode</name> analyzes each part of the spectrum with a block size of "
                 "its own, so that low frequencies are exact and high ones quick. FFT size has no effect "
                 "then. Note that this takes additional CPU power."},
                &Settings::superResolution, Reach::Channels);
    AddCheckBox(boxes,
                {"MaximizedSmoothing", "Analytical smoothing",
                 "<name>Analytical smoothing</name> lays the smoothed curve over the peaks instead of "
                 "averaging them away, so that each peak keeps its true level."},
                &Settings::maximizedSmoothing, Reach::Display);

    panel.AddLayout<ZLayoutGrid>(4);
    AddNumber<ZValueGain, ZTracker>(
        panel,
        {"Slope", "Slope",
         "<name>Slope</name> makes the analyzer increase magnitude of higher frequencies, since they are "
         "typically lower in energy. With 3dB per octave, pink noise appears as a level line."},
        &Settings::slope, {-9, 9}, Reach::Display);
    AddNumber<ZValuePercents, ZTracker>(
        panel,
        {"Deharmonize", "Deharmonize",
         "<name>Deharmonize</name> weakens the frequencies that are probably just harmonics of others, which "
         "makes the fundamental tones easier to find."},
        &Settings::deharmonize, {0, 1}, Reach::Display);
    AddNumber<ZValueGain, ZTracker>(
        panel,
        {"Gain", "Gain",
         "<name>Gain</name> raises or lowers the displayed levels; the sound stays as it is. Normalization "
         "undoes it for the graphs, but not for the sonogram."},
        &Settings::gain, {-36, 36}, Reach::Display);
    AddNumber<ZValueNumber<int>, ZTracker>(
        panel, {"Resolution", "Resolution", "<name>Resolution</name> defines vertical range on the display."},
        &Settings::resolutiondB, {-180, -30}, Reach::Display)
        .format = "{+0.2} dB";
    AddChoice(panel,
              {"ChannelMode", "Channel mode",
               "<name>Channel mode</name> defines which channels should be analyzed."},
              &Settings::channelMode, Reach::Channels);
    AddNumber<ZValueNumber<int>, ZSwitcher>(
        panel,
        {"Overlap", "Overlap",
         "<name>Overlap</name> defines how many times each sample is analyzed. Higher values make the graphs "
         "more fluid and the sonogram faster, and take additional CPU power."},
        &Settings::overlap, {1, 16}, Reach::Channels)
        .format = "{0}x";
    AddChoice(panel, {"FFTSize", "FFT size", "<name>FFT size</name> defines FFT processing block size."},
              &Settings::fftSize, Reach::Channels);
    AddChoice(panel,
              {"WindowType", "Window type",
               "<name>Window type</name> defines how each block is faded in and out before it is analyzed. "
               "Some windows give narrower peaks, others hide less of the quiet frequencies next to them."},
              &Settings::windowType, Reach::Filters);
}

void ZAnalyzerSettingsWindow::AddAppearancePanels(ZControl& page) {
    auto& row = page.AddLayout<ZLayoutTop>().Add<ZContainer>("Appearance").AddLayout<ZLayoutHorizontal>();
    for (int kind = 0; kind < ZBlockProcessor::KindCount; ++kind) {
        const auto isOn = [kind](Settings& all) -> bool& { return all.processorEnabled[kind]; };
        const auto look = [kind](Settings& all) -> Look& { return all.processors[kind]; };
        ZControl& panel = AddCurvePanel(row, KindNames[kind], isOn, look);
        if (!display.copyButtonsInSettings) continue;
        ZAddCaptionButton(panel, "comparecopy", ZStdIcon::ClipboardCopy,
                          "<name><img icon=clipboardcopy> button</name> copies the current state to the "
                          "clipboard, so that you can paste it into another analyzer for comparison.")
            .onClick.AddHandler(this, [this, kind] { display.CopySpectrum(kind); });
    }
    ZAddCaptionButton(
        AddCurvePanel(row, "Comparison", &Settings::comparisonEnable, &Settings::comparison), "comparepaste",
        ZStdIcon::ClipboardPaste,
        "<name><img icon=clipboardpaste> button</name> pastes a comparison from system clipboard.")
        .onClick.AddHandler(&display, &ZSpectrumDisplay::PasteComparison);
}

void ZAnalyzerSettingsWindow::AddSonogramPanel(ZControl& page) {
    ZPanel& panel = AddPanel(page.AddLayout<ZLayoutTop>(), "Sonogram", "Sonogram settings");
    auto& colors =
        panel.AddLayout<ZLayoutTop>().Add<ZValueToColorEditor>("Colors", display.settings.sonogramColors);
    colors.presets.AddPresetButtons(panel, true, true);
    Connect(colors, "<name>Colors</name> show the levels in the sonogram, from the quietest to the loudest.",
            &Settings::sonogramColors, Reach::Display);

    panel.AddLayout<ZLayoutGrid>(2);
    AddNumber<ZValuePercents, ZTracker>(
        panel, {"SonogramOpacity", "Opacity", "<name>Opacity</name> controls opacity of the sonogram."},
        &Settings::sonogramAlpha, {0, 1}, Reach::Display);
}

void ZAnalyzerSettingsWindow::AddPrefilter(ZControl& page) {
    AddNumber<ZValuePercents, ZTracker>(
        page, {"Depth", "Depth", "<name>Depth</name> defines how much of the prefiltering curve is applied."},
        &Settings::prefilterDepth, {0, 1}, Reach::Filters);

    auto& editor = page.Add<ZGraphEditor>("Prefiltering");
    page.SetClientControl(&editor);
    editor.SetCaption(ZTranslate("Prefiltering"), ZCaptionType::Small);
    editor.SetHelp(ZTranslate(
        "<name>Prefiltering graph</name> is subtracted from the spectrum before it is displayed. Draw the "
        "spectrum that you aim at, and a signal that matches it appears as a level line."));
    editor.minimalClientWidth = 500;
    editor.minimalClientHeight = 300;
    presets.AddPresetButtons(editor, true, true);

    ZSpectralAnalyzer& analyzer = display.analyzer;
    prefilter = &editor.CreateGraph<ZEnvelopeGraph>(&analyzer.settings.prefilter, analyzer.lock);
    prefilter->changeEvent.AddHandler(this, [this] { display.OnSettingsEdited(Reach::Filters); });
    ZSetFrequencyAxis(editor);
    ZSetDecibelAxis(editor.yAxis, prefilter->GetRanges().y, 10);
    controls.Add(&editor);
}

void ZAnalyzerSettingsWindow::Refresh() {
    RefreshAll(controls);
    for (const auto& [panel, isOn] : curvePanels)
        if (std::exchange(panel->childrenFollowEnabled, *isOn) != *isOn) panel->UpdateLayout();
}

// ---- Presets of the prefilter

bool ZAnalyzerSettingsWindow::StorePreset(ZXMLItem& preset, int presetCount, ZControl& presetWindow,
                                          bool replacing) {
    if (!ZPresetManagerBase::AskNewPresetName(preset, presetCount, presetWindow, replacing)) return false;
    prefilter->CopyEnvelope().Store(ZStoreContext::Saving(preset));
    return true;
}

bool ZAnalyzerSettingsWindow::LoadPreset(ZXMLItem& preset, ZControl&) {
    ZEnvelope loaded = prefilter->CopyEnvelope();
    loaded.Store(ZStoreContext::Loading(preset));
    if (loaded.points.IsEmpty()) loaded.AddEndPoints(0, 0);
    prefilter->Change([&](ZEnvelope& curve) { std::swap(curve, loaded); });
    return true;
}
