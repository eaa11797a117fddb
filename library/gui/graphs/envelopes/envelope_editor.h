#pragma once

#include "gui/graphs/envelopes/envelope_graph.h"
#include "gui/graphs/envelopes/envelope_presets.h"
#include "gui/graphs/graph_dialog.h"

// A window for one envelope, with presets.
class ZEnvelopeEditor : public ZGraphDialog {
public:
    ZEnvelopeEditor(const ZString& windowId, const ZString& title, ZEnvelope& envelope,
                    ZSynchronizer* lock = nullptr);

    void Refresh() override { graph.Invalidate(); }

    ZEnvelopeGraph graph;

private:
    void RestoreData() override;

    const ZEnvelope backup;
    ZEnvelopePresets presets{graph};
};
