#pragma once

#include "gui/graphs/spectrum/spectrum_graph.h"

// Marks over all curves of a spectrum display: labels of their peaks, which avoid each other, and their
// levels repeated as strips of colours along the bottom.
class ZSpectrumMarks : public ZGraph {
public:
    void Draw(ZGraphEditor& editor, ZDrawer& drawer) override;

    ZList<const ZSpectrumGraph*> curves;

private:
    struct Label;

    static void DrawStrip(const ZSpectrumGraph& curve, const ZGraphEditor& editor, ZDrawer& drawer);
    static void AddLabels(ZList<Label>& labels, const ZSpectrumGraph& curve, const ZGraphEditor& editor,
                          ZDrawer& drawer);
    static void DrawLabels(const ZList<Label>& labels, ZDrawer& drawer);
};
