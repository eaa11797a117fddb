#pragma once

#include "gui/graphs/curves/function_graph.h"
#include "gui/graphs/spectrum/spectrum_levels.h"

// One spectrum as a curve. It may name its peaks, and repeat its levels as a strip of colours along the
// bottom.
class ZSpectrumGraph : public ZFunctionGraph {
public:
    ZSpectrumGraph();

    // Repaints when they are new.
    void SetLevels(const ZSpectrumLevels& newLevels);

    void Draw(ZGraphEditor& editor, ZDrawer& drawer) override;

    bool labelPeaks = false;
    std::optional<int> stripRow;  // counted from the bottom
    ZValueToColor<5> stripColors;

private:
    ZColor GetLineColor(ZDrawer& drawer) const override;
    void DrawStrip(const ZRect& area, ZDrawer& drawer) const;
    void DrawPeaks(const ZGraphEditor& editor, ZDrawer& drawer) const;

    ZSpectrumLevels levels;
    ZGraphMapping columns;  // of the editor that is being drawn
};
