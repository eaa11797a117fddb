#pragma once

#include <functional>

#include "gui/graphs/graph.h"

// A curve y = f(x) in the graph's ranges, evaluated once for each column from left to right.
class ZFunctionGraph : public ZGraphWithRanges {
public:
    using Function = std::function<double(double x)>;

    explicit ZFunctionGraph(Function curve, const ZGraphRanges& curveRanges = {})
        : function(std::move(curve)) {
        ranges = curveRanges;
    }

    void Draw(ZGraphEditor& editor, ZDrawer& drawer) override;

    Function function;
    std::function<void()> prepare;  // runs before each drawing, to copy what the function reads
    bool drawLine = true;
    bool thickLine = false;
    bool fill = true;
    double fillBase = 0;  // the y that the fill reaches to

protected:
    virtual ZColor GetLineColor(ZDrawer& drawer) const { return GetColor(drawer); }
};
