#pragma once

#include "gui/graphs/graph_dialog.h"
#include "gui/graphs/steps/bar_graph.h"
#include "presets/preset_manager.h"

// A window for up to 32 steps and their number, with presets. Values run from −1 to 1 unless the caller gives
// the bars another range.
class ZStepSequencerEditor : public ZGraphDialog {
public:
    ZStepSequencerEditor(const ZString& windowId, const ZString& title, const ZStepSequence& steps);

    void Refresh() override;
    bool StorePreset(ZXMLItem& preset, int presetCount, ZControl& presetWindow, bool replacing);
    bool LoadPreset(ZXMLItem& preset, ZControl& presetWindow);

    ZBarGraph bars;

private:
    void RestoreData() override { bars.steps.Write(backup); }
    void OnCountChanged();

    const ZStepSequence::Copy backup;
    int shownCount = 2;
    ZControl* countSlider;
    ZPresetManagerT<ZStepSequencerEditor> presets{"StepSequence", *this};
};
