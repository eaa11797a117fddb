#include "editor/modulators/adsr_editor.h"
#include "editor/modulators/pages/modulator_page.h"
#include "gui/inputs/values/switcher.h"
#include "values/value_enum.h"

namespace {

class EnvelopePage final : public ZModulatorPage {
public:
    EnvelopePage(ZControl* parentControl, ZLFO& modulator)
        : ZModulatorPage(parentControl, "Envelope", modulator,
                         "<name>Envelope panel</name> configures the envelope mode, in which the modulator "
                         "plays an ADSR envelope, as a synthesizer does. In <value>MIDI</value> mode the "
                         "first note starts it and the end of the last one releases it. In "
                         "<value>Audio</value> mode the level of the input signal does both.") {
        AddTrigger();
        AddProjection(envelope, "envelope");
        AddShape();
    }

    void Refresh() override {
        trigger = envelope.GetMode();
        ZModulatorPage::Refresh();
        SetEnabledAll(thresholds, trigger == ZLFOEnvelopeMode::Audio);
    }

private:
    void AddTrigger();
    void AddShape();
    void OnTriggerChanged();

    ZLFOEnvelope& envelope = lfo.envelope;
    ZLFOEnvelopeMode trigger = ZLFOEnvelopeMode::MIDI;
    ZControlList thresholds;
};

void EnvelopePage::AddTrigger() {
    rows.UseHalfRows();
    auto& mode =
        rows.AddRow<ZSwitcher>("Mode", "Mode", std::make_unique<ZValueEnum<ZLFOEnvelopeMode>>(&trigger), {});
    mode.notifyEvent.AddHandler(this, &EnvelopePage::OnTriggerChanged);
    rows.grid.SetColumnSpan(&mode, 3, true);
    thresholds = {
        &rows.AddSlider("Threshold On", "Threshold On", envelope.thresholdOn,
                        "<name>Threshold On</name> defines level, which when reached starts the envelope, "
                        "thus it reacts like a note-on event."),
        &rows.AddSlider(
            "Threshold Off", "Threshold Off", envelope.thresholdOff,
            "<name>Threshold Off</name> defines level below which the input must fall to release the "
            "envelope, thus it reacts like a note-off event. Keep it below <reference>Threshold "
            "On</reference>, or the envelope may start again and again, or not at all, while the level is "
            "between the two.")};
    rows.AddSlider("RMSLength", "RMS length", envelope.rmsLength,
                   "<name>RMS length</name> defines the time over which the input level is averaged in "
                   "<value>Audio</value> mode. Short times react to every peak, long times are slower but "
                   "are not fooled by single waves of a low sound.");
    AddModulation(envelope, "envelope");
}

void EnvelopePage::AddShape() {
    AddGap();
    auto& shape = Add<ZADSREditor>("Envelope.ADSR", &envelope.adsr,
                                   ZADSREditor::Options{.labelWidth = ZRowsPanel::LabelWidth});
    shape.SetCaption(ZTranslate("Shape"), ZCaptionType::Small);
    SetClientControl(&shape);
}

void EnvelopePage::OnTriggerChanged() {
    lfo.SetEnvelopeMode(trigger);
    Refresh();
}

}  // namespace

ZModulatorPage& ZAddEnvelopePage(ZLayout& pages, ZLFO& lfo) {
    return pages.Add<EnvelopePage>(lfo);
}
