#pragma once

#include "gui/graphs/graph.h"

// Faint vertical lines that mark values, such as the present level on a transfer curve.
class ZVerticalLineGraph : public ZGraphWithRanges {
public:
    // Repaints only when a line has moved to another pixel.
    void SetPositions(const ZList<double>& newPositions);
    void Draw(ZGraphEditor& editor, ZDrawer& drawer) override;

private:
    ZList<int> FindColumns(const ZGraphEditor& editor, const ZList<double>& values) const;

    ZList<double> positions;
};
