#include "gui/graphs/spectrum/spectrum_marks.h"

#include <cmath>

#include "gui/graphs/graph_editor.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"
#include "gui/raster/pixel_operations.h"
#include "gui/raster/text_measuring.h"
#include "values/format.h"

struct ZSpectrumMarks::Label {
    Point tip;
    ZRect box;
    ZString text;
    ZColor paint;
    ZColor lineColor;
};

namespace {

constexpr int StripHeight = 10;
constexpr int LabelLift = 20;  // above its peak
constexpr int LabelMargin = 2;
constexpr int FadePerRank = 31;

// The nearest place above or below where the box overlaps none of the others.
template <typename Label>
ZRect MakeWay(const ZRect& box, const ZList<Label>& others, const ZRect& area) {
    const auto isFree = [&](const ZRect& place) {
        return place.top > area.top && place.bottom < area.bottom &&
               std::ranges::all_of(
                   others, [&](const Label& other) { return ZRect().Intersect(place, other.box).IsEmpty(); });
    };
    for (int distance = 0; distance < area.Height(); distance += LabelMargin)
        for (const int direction : {1, -1})
            if (const ZRect place = box.Moved(0, direction * distance); isFree(place)) return place;
    return box;
}

}  // namespace

void ZSpectrumMarks::Draw(ZGraphEditor& editor, ZDrawer& drawer) {
    const ZDrawerClipGuard clip(drawer, editor.GetGraphArea());
    ZList<Label> labels;
    for (const ZSpectrumGraph* curve : curves) {
        if (!curve->visible) continue;
        if (curve->stripRow) DrawStrip(*curve, editor, drawer);
        if (curve->labelPeaks) AddLabels(labels, *curve, editor, drawer);
    }
    DrawLabels(labels, drawer);
}

void ZSpectrumMarks::DrawStrip(const ZSpectrumGraph& curve, const ZGraphEditor& editor, ZDrawer& drawer) {
    const ZRect& area = editor.GetGraphArea();
    const ZGraphMapping columns = curve.GetTransform(editor).x;
    const int height = drawer.ScaleY(StripHeight);
    const int bottom = area.bottom - height * *curve.stripRow;
    const int alpha = curve.GetColor(drawer).alpha;
    for (int x = area.left; x <= area.right; ++x) {
        const ZColor shade = curve.stripColors.GetColor(curve.GetLevels().Read(columns.ToValue(x), columns));
        drawer.DrawVerticalLine(x, bottom - height + 1, bottom, ZFade(shade, alpha), ZColorOp::Alphablend);
    }
}

void ZSpectrumMarks::AddLabels(ZList<Label>& labels, const ZSpectrumGraph& curve, const ZGraphEditor& editor,
                               ZDrawer& drawer) {
    ZFont& font = *drawer.GetFont(static_cast<int>(ZStdFont::Small));
    const ZColor lineColor = curve.GetLineColor(drawer);
    int opacity = 255;
    for (const ZSpectrumLevels::Peak& peak : curve.GetLevels().FindPeaks()) {
        const double x = ZAxisRendererFrequencyLog::Audible.Normalize(std::log10(peak.frequency));
        const Point tip = curve.GetTransform(editor).ToRounded({x, peak.level});
        if (!editor.GetGraphArea().Contains(tip)) continue;
        const ZString text = ZFormatFrequency(peak.frequency) + "\n" + ZFormatNoteName(peak.frequency);
        const Point extent = ZGetTextExtent(font, text);
        const ZRect box = editor.PlaceHint({extent.x + 4 * LabelMargin, extent.y + 2 * LabelMargin},
                                           {tip.x, tip.y - LabelLift});
        labels.Add({tip, MakeWay(box, labels, editor.GetGraphArea()), text,
                    ZFade(curve.GetColor(drawer), opacity), lineColor});
        opacity -= FadePerRank;
    }
}

void ZSpectrumMarks::DrawLabels(const ZList<Label>& labels, ZDrawer& drawer) {
    for (const auto& [tip, box, text, paint, lineColor] : labels) {
        drawer.FillCircle(tip, 2, lineColor, ZColorOp::Alphablend);
        drawer.MoveTo(tip);
        drawer.LineTo({box.left > tip.x ? box.left : box.right, (box.top + box.bottom) / 2}, lineColor,
                      ZColorOp::Alphablend);
    }
    ZFont& font = *drawer.GetFont(static_cast<int>(ZStdFont::Small));
    // The background shows through faint labels, so the text must contrast with the mixture of both.
    const ZColor ground = ZComplement(drawer.GetStateColor(ZStdColor::Shape));
    for (const auto& [tip, box, text, paint, lineColor] : labels) {
        using namespace ZTextLayoutBits;
        drawer.FillRectangle(box, paint, ZColorOp::Alphablend);
        drawer.AlignedTextOut(font, box, text, Centre | VerticalCentre,
                              ZGetContrastColor(ZMix(paint, ground, paint.alpha)), ZColorOp::Alphablend);
    }
}
