#include "gui/graphs/curves/vertical_line_graph.h"

#include "gui/graphs/graph_editor.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"

void ZVerticalLineGraph::SetPositions(const ZList<double>& newPositions) {
    if (newPositions == positions) return;
    positions = newPositions;
    Invalidate();
}

void ZVerticalLineGraph::Draw(ZGraphEditor& editor, ZDrawer& drawer) {
    const ZGraphMapping mapping = GetTransform(editor).x;
    const ZRect& area = editor.GetGraphArea();
    const ZColor lineColor = ZFade(GetColor(drawer), 100);
    for (const double position : positions)
        if (mapping.visible.Contains(position))
            drawer.DrawVerticalLine(mapping.ToRounded(position), area.top, area.bottom, lineColor,
                                    ZColorOp::Alphablend);
}
