#pragma once

#include "gui/graphs/graph.h"
#include "plugins/equalizer/equalizer.h"

// Plays only the region of the spectrum under the mouse while its button is held: the higher, the wider. It
// does so when auto-listen is on, or with Shift.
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
