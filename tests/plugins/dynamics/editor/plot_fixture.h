#pragma once

#include "tests/gui/graphs/graph_fixture.h"
#include "tests/support/editor_fixture.h"

// The output for a constant input after half a second.
inline double PlayLevel(OpenedEditor& editor, float left, float right) {
    const Audio output = editor.Process({Samples(24000, left), Samples(24000, right)});
    editor.Tick();
    return output[0].back();
}

inline double PlayLevel(OpenedEditor& editor, float level) {
    return PlayLevel(editor, level, level);
}

// The functions below read the picture of a plot. They take and answer fractions of its axes.

// How high the curve is filled.
inline double SeeCurve(ZGraphEditor& plot, double x) {
    const ZBitmap picture = Photograph(plot);
    const int column = plot.originX + InGraph(plot, x, 0).local.x;
    const ZRect& area = plot.GetGraphArea();
    const int ground = picture.Row(plot.originY + area.top - 2)[column].blue;
    int row = area.top;
    while (row < area.bottom && picture.Row(plot.originY + row)[column].blue < ground + 40) ++row;
    return plot.PixelToY(row);
}

// Where vertical lines reach the top. Leaves out the axis and the end of the curve.
inline std::vector<double> SeeLevelLines(ZGraphEditor& plot) {
    const ZBitmap picture = Photograph(plot);
    const ZRect& area = plot.GetGraphArea();
    const ZColor* const row = picture.Row(plot.originY + area.top + 1) + plot.originX;
    std::vector<double> lines;
    for (int x = area.left + 2; x < InGraph(plot, 0.85, 0).local.x; ++x)
        if (row[x].blue > row[area.left - 2].blue + 40) lines.push_back(plot.PixelToX(x));
    return lines;
}
