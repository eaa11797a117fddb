#include "gui/graphs/curves/vertical_line_graph.h"

#include "gui/graphs/graph_editor.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"

void ZVerticalLineGraph::SetPositions(const ZList<double>& newPositions) {
    const bool moved = std::ranges::any_of(GetEditors(), [&](const ZGraphEditor* editor) {
        return FindColumns(*editor, newPositions) != FindColumns(*editor, positions);
    });
    positions = newPositions;
    if (moved) Invalidate();
}

ZList<int> ZVerticalLineGraph::FindColumns(const ZGraphEditor& editor, const ZList<double>& values) const {
    const ZGraphMapping mapping = GetTransform(editor).x;
    ZList<int> columns;
    for (const double value : values)
        if (mapping.visible.Contains(value)) columns.Add(mapping.ToRounded(value));
    return columns;
}

void ZVerticalLineGraph::Draw(ZGraphEditor& editor, ZDrawer& drawer) {
    const ZRect& area = editor.GetGraphArea();
    const ZColor lineColor = ZFade(GetColor(drawer), 100);
    for (const int column : FindColumns(editor, positions))
        drawer.DrawVerticalLine(column, area.top, area.bottom, lineColor, ZColorOp::Alphablend);
}
