#include "gui/graphs/spectrum/spectrum_graph.h"

#include "gui/graphs/graph_editor.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"

namespace {

bool IsDark(ZColor color) {
    return ZGetContrastColor(color) == ZColor(255, 255, 255);
}

}  // namespace

ZSpectrumGraph::ZSpectrumGraph() : ZFunctionGraph([this](double x) { return levels.Read(x, columns); }) {}

void ZSpectrumGraph::SetLevels(const ZSpectrumLevels& newLevels) {
    if (newLevels == levels) return;
    levels = newLevels;
    // This happens at every tick, so it repaints only the plot, without the labels and buttons around it.
    for (ZGraphEditor* editor : GetEditors()) editor->InvalidateRect(editor->GetGraphArea());
}

void ZSpectrumGraph::Draw(ZGraphEditor& editor, ZDrawer& drawer) {
    columns = GetTransform(editor).x;
    ZFunctionGraph::Draw(editor, drawer);
}

// Lightens a dark colour on a dark background (one with light shapes), where a thin line would be lost.
ZColor ZSpectrumGraph::GetLineColor(ZDrawer& drawer) const {
    const ZColor paint = GetColor(drawer);
    if (!IsDark(paint) || IsDark(drawer.GetStateColor(ZStdColor::Shape))) return paint;
    const ZHSV hsv = ZGetHSV(paint);
    return ZSetHSV(paint, {hsv.hue, static_cast<uint8_t>(hsv.saturation / 2), 255});
}
