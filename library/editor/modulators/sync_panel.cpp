#include "editor/modulators/sync_panel.h"

#include "editor/panel/record_values.h"
#include "gui/inputs/values/switcher.h"
#include "plugin/audio/host_sync.h"

ZSyncPanel::ZSyncPanel(ZControl* parentControl, const ZString& controlId, ZAudioPluginHostSync& edited)
    : ZRowsPanel(parentControl, controlId), sync(edited) {
    SetCaption(ZTranslate("Synchronization"));
    SetHelp(ZTranslate(sync.enable.help));
    AddSwitch(sync.enabled);
    const ZControlList controls = {
        &AddRow<ZSwitcher>("synclength", "Length", std::make_unique<ZRecordChoice>(sync.length),
                           sync.length.help),
        &AddRow<ZSwitcher>("synctype", "Type", std::make_unique<ZRecordChoice>(sync.type), sync.type.help),
        &AddSlider("syncphase", "Phase", sync.phase, sync.phase.help)};
    for (ZControl* control : controls) control->notifyEvent.AddHandler(this, &ZSyncPanel::OnSettingChanged);
}

void ZSyncPanel::OnSettingChanged() {
    sync.UpdateRateFactor();
    Notify();
}
