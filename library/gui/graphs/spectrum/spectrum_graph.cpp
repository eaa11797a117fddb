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

bool IsDark(ZColor color) {
    return ZGetContrastColor(color) == ZColor(255, 255, 255);
}

struct Label {
    ZGraph::Point tip;
    ZRect box;
    ZString text;
    ZColor color;
};

// Downwards, until it hides none of them.
ZRect MakeWay(ZRect box, const ZList<Label>& others) {
    const auto isHidden = [&](const Label& other) { return !ZRect().Intersect(box, other.box).IsEmpty(); };
    while (std::ranges::any_of(others, isHidden)) box = box.Moved(0, LabelMargin);
    return box;
}

}  // namespace

ZSpectrumGraph::ZSpectrumGraph() : ZFunctionGraph([this](double x) { return levels.Read(x, columns); }) {}

void ZSpectrumGraph::SetLevels(const ZSpectrumLevels& newLevels) {
    if (newLevels == levels) return;
    levels = newLevels;
    // This happens at every tick, so the labels and buttons around the plot are spared.
    for (ZGraphEditor* editor : GetEditors()) editor->InvalidateRect(editor->GetGraphArea());
}

void ZSpectrumGraph::Draw(ZGraphEditor& editor, ZDrawer& drawer) {
    const ZDrawerClipGuard clip(drawer, editor.GetGraphArea());
    columns = GetTransform(editor).x;
    ZFunctionGraph::Draw(editor, drawer);
    if (stripRow) DrawStrip(editor.GetGraphArea(), drawer);
    if (labelPeaks) DrawPeaks(editor, drawer);
}

// A thin line of a dark colour would be lost on a dark ground, which is one that has light shapes.
ZColor ZSpectrumGraph::GetLineColor(ZDrawer& drawer) const {
    const ZColor paint = GetColor(drawer);
    if (!IsDark(paint) || IsDark(drawer.GetStateColor(ZStdColor::Shape))) return paint;
    const ZHSV hsv = ZGetHSV(paint);
    return ZSetHSV(paint, {hsv.hue, static_cast<uint8_t>(hsv.saturation / 2), 255});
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

void ZSpectrumGraph::DrawPeaks(const ZGraphEditor& editor, ZDrawer& drawer) const {
    ZFont& font = *drawer.GetFont(static_cast<int>(ZStdFont::Small));
    ZList<Label> labels;
    for (const ZSpectrumLevels::Peak& peak : levels.FindPeaks()) {
        const double x = ZAxisRendererFrequencyLog::Audible.Normalize(std::log10(peak.frequency));
        const Point tip = GetTransform(editor).ToRounded({x, peak.level});
        if (!editor.GetGraphArea().Contains(tip)) continue;
        const ZString text = ZFormatFrequency(peak.frequency) + "\n" + ZFormatNoteName(peak.frequency);
        const Point extent = ZGetTextExtent(font, text);
        const ZRect box = editor.PlaceHint({extent.x + 4 * LabelMargin, extent.y + 2 * LabelMargin},
                                           {tip.x, tip.y - LabelLift});
        const ZColor paint = ZFade(GetColor(drawer), 255 - FadePerRank * labels.Count());
        labels.Add({tip, MakeWay(box, labels), text, paint});
    }

    const ZColor lineColor = GetLineColor(drawer);
    for (const auto& [tip, box, text, paint] : labels) {
        drawer.FillCircle(tip, 2, lineColor, ZColorOp::Alphablend);
        drawer.MoveTo(tip);
        drawer.LineTo({box.left > tip.x ? box.left : box.right, (box.top + box.bottom) / 2}, lineColor,
                      ZColorOp::Alphablend);
    }
    for (const auto& [tip, box, text, paint] : labels) {
        using namespace ZTextLayoutBits;
        drawer.FillRectangle(box, paint, ZColorOp::Alphablend);
        drawer.AlignedTextOut(font, box, text, Centre | VerticalCentre, ZGetContrastColor(paint),
                              ZColorOp::Alphablend);
    }
}
