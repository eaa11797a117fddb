#pragma once

#include "gui/graphs/envelopes/envelope_graph.h"
#include "gui/graphs/graph_editor.h"

class ZEnvelopePresets;

// An envelope in a graph editor, with preset buttons in the caption. notifyEvent tells of every change. To
// switch the graph off and keep the caption usable, clear childrenFollowEnabled.
class ZEnvelopeEditorControl : public ZControl {
public:
    ZEnvelopeEditorControl(ZControl* parentControl, const ZString& controlId, ZEnvelope* envelope = nullptr,
                           ZSynchronizer* lock = nullptr);
    ~ZEnvelopeEditorControl() override;

    // Without an envelope the control is empty and disabled.
    void SetEnvelope(ZEnvelope* envelope, ZSynchronizer* lock = nullptr);

    ZEnvelopeGraph graph;
    ZGraphEditor& editor;

private:
    std::unique_ptr<ZEnvelopePresets> presets;
};
