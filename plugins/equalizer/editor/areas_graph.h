#pragma once

#include "gui/graphs/graph.h"
#include "plugins/equalizer/areas.h"

// Draws the areas as named bars in rows.
class ZAreasGraph : public ZGraph {
public:
    explicit ZAreasGraph(const ZAreas& shownAreas) : areas(shownAreas) { topLayer = true; }

    ZGraphRanges GetRanges() const override;
    void Draw(ZGraphEditor& editor, ZDrawer& drawer) override;

private:
    const ZAreas& areas;
};
