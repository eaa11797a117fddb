#include "gui/graphs/curves/function_graph.h"

#include "gui/graphs/graph_editor.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"

void ZFunctionGraph::Draw(ZGraphEditor& editor, ZDrawer& drawer) {
    const ZDrawerClipGuard clip(drawer, editor.GetGraphArea());
    if (prepare) prepare();

    const ZGraphTransform transform = GetTransform(editor);
    const ZColor lineColor = GetLineColor(drawer);
    const ZColor fillColor = ZFade(GetColor(drawer), 100);
    const int baseRow = transform.y.ToRounded(fillBase);
    const auto join = [&](double fromX, double fromY, double toY) {
        drawer.MoveToF({fromX, fromY});
        drawer.LineToF({fromX + 1, toY}, lineColor, ZColorOp::Alphablend);
    };

    // Lines reach into neighbouring columns, so a partial repaint starts and ends two columns further out.
    const ZRect visibleArea = drawer.GetClipRect();
    const int first = std::max(visibleArea.left - 2, editor.GetGraphArea().left);
    const int last = std::min(visibleArea.right + 2, editor.GetGraphArea().right);
    double previous = 0;
    for (int column = first; column <= last; ++column) {
        const double value = ranges.y.Clamp(function(transform.x.ToValue(column)));
        const double y = ZGraphMapping::Limit(transform.y.ToPixel(value));
        if (fill) {
            const int row = transform.y.ToRounded(value);
            drawer.FillRectangle({column, std::min(row, baseRow), column, std::max(row, baseRow)}, fillColor,
                                 ZColorOp::Alphablend);
        }
        if (drawLine && column > first) {
            join(column - 1, previous, y);
            if (thickLine)
                for (const int offset : {-1, -2, 0}) join(column + offset, previous + 1, y + 1);
        }
        previous = y;
    }
}
