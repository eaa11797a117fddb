#include "gui/graphs/steps/step_sequencer_editor.h"

#include "gui/controls/layouts/layout_grid.h"
#include "gui/graphs/graph_editor.h"
#include "gui/inputs/values/tracker.h"
#include "values/store_context.h"
#include "values/value_number.h"

ZStepSequencerEditor::ZStepSequencerEditor(const ZString& windowId, const ZString& title,
                                           const ZStepSequence& steps)
    : ZGraphDialog(windowId, title), bars(steps), backup(steps.Read()), shownCount(backup.count) {
    countSlider =
        &Add<ZTracker>("Count", std::make_unique<ZValueNumber<int>>(&shownCount, 2, ZStepSequence::MaxCount));
    countSlider->SetHelp(
        ZTranslate("<name>Number of steps</name> defines how many steps one period of the shape has."));
    countSlider->notifyEvent.AddHandler(this, &ZStepSequencerEditor::OnCountChanged);
    AddLayout<ZLayoutGrid>(2);
    AddLabeledControl(ZTranslate("Number of steps"), *countSlider);

    auto& editor = Add<ZGraphEditor>("graph");
    editor.minimalClientWidth = 300;
    editor.minimalClientHeight = 200;
    editor.SetZoomable(false, false);
    editor.AddGraph(bars);
    // Labels show values in the range of the bars, which the caller may change.
    editor.SetYFormatter(
        [this](double fraction) { return ZGraphEditor::DefaultFormatter(bars.range.At(fraction)); });
    SetClientControl(&editor);

    bars.range = {-1, 1};
    bars.changeEvent.AddHandler(this, [this] { Notify(); });
    presets.AddPresetButtons(*this);
}

void ZStepSequencerEditor::Refresh() {
    shownCount = bars.steps.Read().count;
    countSlider->Refresh();
    bars.Invalidate();
}

void ZStepSequencerEditor::OnCountChanged() {
    ZStepSequence::Copy edited = bars.steps.Read();
    edited.count = shownCount;
    bars.steps.Write(edited);
    bars.Invalidate();
    Notify();
}

bool ZStepSequencerEditor::StorePreset(ZXMLItem& preset, int presetCount, ZControl& presetWindow,
                                       bool replacing) {
    ZStepSequence::Copy stored = bars.steps.Read();
    if (!ZPresetManagerBase::AskNewPresetName(preset, presetCount, presetWindow, replacing)) return false;
    preset.SetIntAttribute("Count", stored.count);
    ZStoreContext::Saving(preset).Values("Item", stored.values);
    return true;
}

bool ZStepSequencerEditor::LoadPreset(ZXMLItem& preset, ZControl&) {
    ZStepSequence::Copy loaded = bars.steps.Read();
    const ZStoreContext context = ZStoreContext::Loading(preset);
    context.Within(1, ZStepSequence::MaxCount).Value("Count", loaded.count);
    context.Within(bars.range.minimum, bars.range.maximum).Values("Item", loaded.values);
    bars.steps.Write(loaded);
    Refresh();
    PostNotify();
    return true;
}
