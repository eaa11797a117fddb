#pragma once

#include "gui/graphs/graph_editor.h"

// Draws what lies under the graphs of an editor: the lines of the axes, the grid and the labels.
class ZGraphGrid {
public:
    ZGraphGrid(ZGraphEditor& graphEditor, ZDrawer& surface);

    void DrawAxisLines();
    // Answer the positions of the axis renderer's grid lines, from 0 to 1.
    ZList<double> DrawXAxis();
    ZList<double> DrawYAxis();
    void DrawRightYAxis();

private:
    // An axis at its side of the graph area: below, left or right.
    struct Side {
        const ZGraphEditor::Axis& axis;
        ZGraphMapping mapping;
        bool horizontal;
        ZRect strip;  // of the labels
        ZAlignment alignment;
    };

    ZList<double> Draw(const Side& side, bool renderedLabels, int linesPerLabel);
    // Empty when labels must be evenly spaced: no renderer, zoomed in far, or fewer than two marks in view.
    std::optional<ZAxisLayout> Render(const Side& side);
    static bool IsShown(const Side& side, const ZAxisLayout::Mark& mark);
    void DrawRenderedLabels(const Side& side, const ZAxisLayout& layout);
    ZList<double> DrawRenderedGrid(const Side& side, const ZAxisLayout& layout);
    void DrawEvenLabels(const Side& side);
    void DrawEvenGrid(const Side& side, int linesPerLabel);
    void DrawLine(const Side& side, int pixel, ZColor color);

    const ZGraphEditor& editor;
    ZDrawer& drawer;
    const ZRect area;
    const ZRect client;
    ZColor labelColor;
    ZColor majorColor;
    ZColor minorColor;
};
