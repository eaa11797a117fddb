#pragma once

#include "gui/graphs/graph.h"
#include "plugins/equalizer/equalizer.h"

// With auto-listen on, or with Shift, a held mouse button plays only the region of the spectrum under the
// mouse. The higher the mouse, the wider the region.
class ZAutoListenGraph : public ZGraph {
public:
    explicit ZAutoListenGraph(ZEqualizerAudioEffectPlugin& equalizer) : effect(equalizer) {}

    void Draw(ZGraphEditor& editor, ZDrawer& drawer) override;
    bool OnEvent(ZGraphEditor& editor, const ZSystemEvent& event) override;

private:
    bool IsWanted(const ZSystemEvent& event) const;
    void ListenAt(PointF place);
    void Stop();

    ZEqualizerAudioEffectPlugin& effect;
    std::optional<double> heardFrequency;  // Hz
};
