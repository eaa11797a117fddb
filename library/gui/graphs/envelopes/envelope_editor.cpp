#include "gui/graphs/envelopes/envelope_editor.h"

#include "gui/graphs/graph_editor.h"

ZEnvelopeEditor::ZEnvelopeEditor(const ZString& windowId, const ZString& title, ZEnvelope& envelope,
                                 ZSynchronizer* lock)
    : ZGraphDialog(windowId, title), graph(&envelope, lock), backup(graph.CopyEnvelope()) {
    auto& editor = Add<ZGraphEditor>("graph");
    editor.minimalClientWidth = 300;
    editor.minimalClientHeight = 200;
    editor.AddGraph(graph);
    SetClientControl(&editor);
    graph.changeEvent.AddHandler(this, [this] { Notify(); });
    presets.refreshControl = this;
    presets.AddPresetButtons(*this);
}

void ZEnvelopeEditor::RestoreData() {
    graph.Edit([this](ZEnvelope& envelope) {
        if (envelope.loadCount == backup.loadCount) envelope = backup;
    });
}
