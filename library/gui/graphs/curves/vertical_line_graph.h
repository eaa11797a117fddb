#pragma once

#include "gui/graphs/graph.h"

// Faint upright lines that mark values, such as the present level on a transfer curve.
class ZVerticalLineGraph : public ZGraphWithRanges {
public:
    // Repaints when they have changed.
    void SetPositions(const ZList<double>& newPositions);
    void Draw(ZGraphEditor& editor, ZDrawer& drawer) override;

private:
    ZList<double> positions;
};
