#pragma once

#include "presets/preset_manager.h"

class ZEnvelopeGraph;

// The presets of an envelope graph, each shown as a picture of its curve. Those that were made for other
// ranges are left out.
class ZEnvelopePresets : public ZPresetManagerBase {
public:
    explicit ZEnvelopePresets(ZEnvelopeGraph& editedGraph, const ZString& managerName = "zenvelope")
        : ZPresetManagerBase(managerName), graph(editedGraph) {}

    bool CreatePresetItem(const ZXMLItem& preset, ZContent& item, ZControl& window) override;
    bool StorePreset(ZXMLItem& preset, int presetCount, ZControl& window, bool replacing) override;
    bool LoadIntoTarget(ZXMLItem& preset, ZControl& window) override;

private:
    ZEnvelopeGraph& graph;
};
