#include "gui/graphs/spectrum/spectrum_graph.h"

#include <cmath>

#include "gui/graphs/graph_editor.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"
#include "gui/raster/text_measuring.h"
#include "values/format.h"

namespace {

constexpr int StripHeight = 10;
constexpr int LabelLift = 20;  // above its peak
constexpr int LabelMargin = 2;
constexpr int FadePerRank = 31;

}  // namespace

ZSpectrumGraph::ZSpectrumGraph() : ZFunctionGraph([this](double x) { return levels.Read(x, columns); }) {}

void ZSpectrumGraph::SetLevels(const ZSpectrumLevels& newLevels) {
    if (newLevels == levels) return;
    levels = newLevels;
    Invalidate();
}

void ZSpectrumGraph::Draw(ZGraphEditor& editor, ZDrawer& drawer) {
    const ZDrawerClipGuard clip(drawer, editor.GetGraphArea());
    columns = GetTransform(editor).x;
    ZFunctionGraph::Draw(editor, drawer);
    if (stripRow) DrawStrip(editor.GetGraphArea(), drawer);
    if (!labelPeaks) return;
    const ZList<ZSpectrumLevels::Peak> peaks = levels.FindPeaks();
    for (int rank = peaks.Count() - 1; rank >= 0; --rank) DrawPeak(editor, drawer, peaks[rank], rank);
}

void ZSpectrumGraph::DrawStrip(const ZRect& area, ZDrawer& drawer) const {
    const int height = drawer.ScaleY(StripHeight);
    const int bottom = area.bottom - height * *stripRow;
    const int alpha = GetColor(drawer).alpha;
    for (int x = area.left; x <= area.right; ++x) {
        const ZColor shade = stripColors.GetColor(function(columns.ToValue(x)));
        drawer.DrawVerticalLine(x, bottom - height + 1, bottom, ZFade(shade, alpha), ZColorOp::Alphablend);
    }
}

void ZSpectrumGraph::DrawPeak(ZGraphEditor& editor, ZDrawer& drawer, const ZSpectrumLevels::Peak& peak,
                              int rank) const {
    const double x = ZAxisRendererFrequencyLog::Audible.Normalize(std::log10(peak.frequency));
    const Point tip = GetTransform(editor).ToRounded({x, peak.level});
    if (!editor.GetGraphArea().Contains(tip)) return;

    using namespace ZTextLayoutBits;
    ZFont& font = *drawer.GetFont(static_cast<int>(ZStdFont::Small));
    const ZString text = ZFormatFrequency(peak.frequency) + "\n" + ZFormatNoteName(peak.frequency);
    const Point extent = ZGetTextExtent(font, text);
    const ZRect box = editor.PlaceHint({extent.x + 4 * LabelMargin, extent.y + 2 * LabelMargin},
                                       {tip.x, tip.y - LabelLift});
    const ZColor paint = ZFade(GetColor(drawer), 255 - FadePerRank * rank);

    drawer.FillCircle(tip, 2, paint, ZColorOp::Alphablend);
    drawer.MoveTo(tip);
    drawer.LineTo({box.left > tip.x ? box.left : box.right, (box.top + box.bottom) / 2}, paint,
                  ZColorOp::Alphablend);
    drawer.FillRectangle(box, paint, ZColorOp::Alphablend);
    drawer.AlignedTextOut(font, box, text, Centre | VerticalCentre, ZGetContrastColor(paint),
                          ZColorOp::Alphablend);
}
