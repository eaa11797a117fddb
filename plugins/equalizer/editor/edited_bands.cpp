#include "plugins/equalizer/editor/edited_bands.h"

ZEditedBands::ZEditedBands(ZEqualizerAudioEffectPlugin& equalizer) : effect(equalizer) {
    Refresh();
}

void ZEditedBands::Change(int index, const std::function<void(Band&)>& change) {
    {
        ZLockGuard guard(effect.lock);
        ChangeLocked(index, change);
    }
    Refresh();
}

void ZEditedBands::ChangeLocked(int index, const std::function<void(Band&)>& change) {
    // Ramps and random settings move bands without telling the automation.
    effect.automation.Synchronize();
    change(effect.equalizer.bands[index]);
    if (!effect.automation.SendChangedBandAutomation(index)) onHiddenEdit();
    effect.Update();
}

void ZEditedBands::Refresh() {
    {
        ZLockGuard guard(effect.lock);
        shown = effect.equalizer.bands;
    }
    for (int i = 0; i < Count; ++i)
        if (std::exchange(announced[i], shown[i]) != shown[i]) changeEvent.Fire({nullptr, nullptr, i});
}
