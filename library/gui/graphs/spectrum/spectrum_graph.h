#pragma once

#include "gui/graphs/curves/function_graph.h"
#include "gui/graphs/spectrum/spectrum_levels.h"

// One spectrum as a curve.
class ZSpectrumGraph : public ZFunctionGraph {
public:
    ZSpectrumGraph();

    // Repaints only when the levels have changed.
    void SetLevels(const ZSpectrumLevels& newLevels);
    const ZSpectrumLevels& GetLevels() const { return levels; }

    void Draw(ZGraphEditor& editor, ZDrawer& drawer) override;
    ZColor GetLineColor(ZDrawer& drawer) const override;

    // For ZSpectrumMarks.
    bool labelPeaks = false;
    std::optional<int> stripRow;  // counted from the bottom
    ZValueToColor<5> stripColors;

private:
    ZSpectrumLevels levels;
    ZGraphMapping columns;  // of the editor that is being drawn
};
