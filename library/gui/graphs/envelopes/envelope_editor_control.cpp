#include "gui/graphs/envelopes/envelope_editor_control.h"

#include "gui/graphs/envelopes/envelope_presets.h"

ZEnvelopeEditorControl::ZEnvelopeEditorControl(ZControl* parentControl, const ZString& controlId,
                                               ZEnvelope* envelope, ZSynchronizer* lock)
    : ZControl(parentControl, controlId),
      editor(Add<ZGraphEditor>("Graph")),
      presets(std::make_unique<ZEnvelopePresets>(graph)) {
    editor.controlType = ZControlType::NoBackground;
    editor.minimalClientWidth = 300;
    editor.minimalClientHeight = 200;
    editor.AddGraph(graph);
    SetClientControl(&editor);
    SetEnvelope(envelope, lock);
    graph.changeEvent.AddHandler(this, [this] { Notify(); });
    presets->refreshControl = this;
    presets->AddPresetButtons(*this);
}

ZEnvelopeEditorControl::~ZEnvelopeEditorControl() = default;

void ZEnvelopeEditorControl::SetEnvelope(ZEnvelope* envelope, ZSynchronizer* lock) {
    if (envelope)
        graph.SetEnvelope(*envelope, lock);
    else
        graph.CreateEnvelope();
    const ZGraphRanges ranges = graph.GetRanges();
    editor.xAxis.range = ranges.x;
    editor.yAxis.range = ranges.y;
    SetEnabled(envelope != nullptr);
}
