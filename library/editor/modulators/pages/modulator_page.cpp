#include "editor/modulators/pages/modulator_page.h"

#include "core/text/formatter.h"
#include "gui/controls/layouts/layout_occupy_border.h"
#include "gui/controls/widgets/caption_button.h"

ZModulatorPage::ZModulatorPage(ZControl* parentControl, const char* name, ZLFO& modulator,
                               const char* helpText)
    : ZPanel(parentControl, name, false),
      lfo(modulator),
      rows(AddLayout<ZLayoutTop>().Add<ZRowsPanel>("Rows")) {
    rows.collectChildHelp = true;
    SetHelp(ZTranslate(helpText));
}

void ZModulatorPage::AddGap() {
    AddLayout<ZLayoutOccupyBorder>(0, 12, 0, 0);
}

ZRowsPanel& ZModulatorPage::AddPanel(const char* panelId, const char* title, const ZString& helpText) {
    AddGap();
    auto& panel = AddLayout<ZLayoutTop>().Add<ZRowsPanel>(panelId);
    panel.SetCaption(ZTranslate(title), ZCaptionType::Small);
    panel.SetHelp(ZTranslate(helpText));
    return panel;
}

void ZModulatorPage::AddModulation(ZLFOSource& source, const char* sourceName) {
    rows.AddSlider("LFOAmount", "LFO modulation", source.lfoModulation,
                   ZFormat("<name>LFO modulation</name> defines how much of the plain oscillator is mixed "
                           "with the {0}. At 0% the {1} alone moves the parameters, at 100% only the "
                           "oscillator does. Its speed is set on the <reference>Normal</reference> page.",
                           sourceName, sourceName));
}

void ZModulatorPage::AddProjection(ZLFOSource& source, const char* sourceName) {
    ZRowsPanel& panel =
        AddPanel("Project", "Project onto the LFO shape",
                 ZFormat("<name>Project onto the LFO shape panel</name> lets the {0} travel along the "
                         "modulator shape. Normally its level is the modulation itself. With the projection "
                         "the level chooses a place in the shape, and the height of the shape there becomes "
                         "the modulation.<p><example>For example, with a whole period of a sine a level that "
                         "only rises moves the parameter up and down again.</example>",
                         sourceName));
    panel.AddSwitch(source.project).help = ZTranslate(
        "<name><img icon=enable> button</name> enables or disables the projection onto the LFO oscillator "
        "shape.");
    panel.UseHalfRows();
    panel.AddSlider(
        "Phase", "Phase", source.phase,
        "<name>Phase</name> defines the place in the shape that the lowest level is projected onto. The "
        "default is the bottom of a sine, so that the modulation rises with the level.");
    panel.AddSlider("Interval", "Interval", source.intervalSize,
                    "<name>Interval</name> defines how much of the shape lies between the lowest and the "
                    "highest level. The default is half a period, from the bottom of a sine to its top; the "
                    "maximum runs through the shape twice.");
}
