#include "editor/controllers/controller_names.h"
#include "editor/modulators/pages/modulator_page.h"
#include "editor/modulators/sync_panel.h"
#include "gui/controls/widgets/check_box.h"
#include "gui/inputs/values/switcher.h"
#include "values/unit_values.h"
#include "values/value_list.h"

namespace {

template <typename Value>
std::unique_ptr<Value> MakeShare(ZRelaxed<double>& variable, double defaultValue) {
    auto value = std::make_unique<Value>(&variable, 0, 1);
    value->defaultValue = defaultValue;
    return value;
}

class NormalPage final : public ZModulatorPage {
public:
    NormalPage(ZControl* parentControl, ZLFO& modulator)
        : ZModulatorPage(parentControl, "Normal", modulator,
                         "<name>Normal panel</name> configures the normal mode, in which the modulator works "
                         "as a standard oscillator.") {
        AddSpeed();
        AddSync();
        AddReset();
    }

    void Refresh() override {
        ZModulatorPage::Refresh();
        SetEnabledAll(speedControls, !lfo.sync.enabled);
    }

private:
    void AddSpeed();
    void AddSync();
    void AddReset();

    const ZStringList channelNames = ZGetMIDIChannelNames();
    ZControlList speedControls;  // the host's tempo replaces them
};

void NormalPage::AddSpeed() {
    ZPluginParameterInfo& record = lfo.frequency;
    auto hertz = std::make_unique<ZValueFrequency>(&record.value, record.minimum, record.maximum);
    hertz->defaultValue = record.defaultValue;
    hertz->inc = 0.001;
    hertz->maxinc = 0.01;
    auto& frequency = rows.AddRow<ZTracker>(
        "Frequency", "Frequency", std::move(hertz),
        "<name>Frequency</name> defines modulation speed, thus how quickly the target value is changed.");
    frequency.minimalClientWidth = 250;

    auto& highSpeed =
        rows.AddLayout<ZLayoutTop>().Add<ZCheckBox>("High-speed", ZTranslate("High-speed"), &lfo.highSpeed);
    highSpeed.SetHelp(ZTranslate("<name>High-speed</name> checkbox makes the modulator 10x faster."));
    speedControls = {&frequency, &highSpeed};
}

void NormalPage::AddSync() {
    AddGap();
    auto& panel = AddLayout<ZLayoutTop>().Add<ZSyncPanel>("Sync", lfo.sync);
    panel.SetCaptionType(ZCaptionType::Small);
    panel.notifyEvent.AddHandler(this, &NormalPage::Refresh);
}

void NormalPage::AddReset() {
    ZRowsPanel& panel =
        AddPanel("MIDIReset", "MIDI reset",
                 "<name>MIDI reset panel</name> lets incoming MIDI notes restart the oscillator, so that the "
                 "modulation begins in the same way with every note. While it is enabled, "
                 "<reference>synchronization</reference> takes only the speed from the host, not the "
                 "position. Your host must send MIDI to the plugin.");
    panel.AddSwitch(lfo.reset.enabled);
    panel
        .AddRow<ZTracker>(
            "Velocity", "Velocity range", MakeShare<ZValuePercents>(lfo.reset.minVelocity, 0),
            "<name>Velocity range</name> defines the velocity range of the notes that reset the modulator.")
        .SetSecondaryValue(MakeShare<ZValuePercents>(lfo.reset.maxVelocity, 1));
    auto channel = std::make_unique<ZValueList>(&lfo.reset.channel, channelNames);
    channel->defaultIndex = 0;
    panel.AddRow<ZSwitcher>(
        "Channel", "Channel", std::move(channel),
        "<name>Channel</name> defines the MIDI channel of the notes that reset the modulator.");
    panel.AddRow<ZTracker>("Phase", "Phase", MakeShare<ZValueDegreesFrom01>(lfo.reset.phase, 0),
                           "<name>Phase</name> defines initial modulator phase after reset.");
}

}  // namespace

ZModulatorPage& ZAddNormalPage(ZLayout& pages, ZLFO& lfo) {
    return pages.Add<NormalPage>(lfo);
}
