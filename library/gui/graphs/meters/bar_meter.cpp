#include "gui/graphs/meters/bar_meter.h"

#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/widgets/button.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"

namespace {

bool IsHorizontal(const ZRect& rect) {
    return rect.Height() < rect.Width();
}

}  // namespace

ZList<ZBarMeter::Span> ZBarMeter::Range2Colors::GetSpans() const {
    const double start = from.Get(), end = to.Get();
    ZList<Span> spans = {{start, std::min(end, split), lowColor}};
    if (split < end) spans.Add({std::max(split, start), end, highColor});
    return spans;
}

ZBarMeter::ZBarMeter(ZControl* parentControl, const ZString& controlId, TextButton button)
    : ZControl(parentControl, controlId) {
    controlType = ZControlType::NoBackground;
    tabStop = false;
    if (button == TextButton::None) return;

    textButton = &Add<ZButton>("text", "", this, [this] { Post(textClickEvent); });
    textButton->controlType = ZControlType::NoBackground;
    textButton->font = ZStdFont::Small;
    textButton->layoutRatioX = textButton->layoutRatioY = 0;
    if (button == TextButton::Right) {
        textButton->minimalClientWidth = 32;
        AddLayout<ZLayoutRight>().AddControl(textButton);
    } else {
        textButton->minimalClientHeight = 16;
        AddLayout<ZLayoutBottom>().AddControl(textButton);
    }
}

ZBarMeter::Segments ZBarMeter::FindSegments(double from, double to) {
    const double start = scale.Normalize(from), end = scale.Normalize(to);
    if (!(from <= to && start <= 1 && end > 1e-50)) return {};
    const ZRect rect = GetClientRect();
    const int count = (std::max(rect.Width(), rect.Height()) - 1) / pitch;
    const auto find = [&](double fraction) {
        return static_cast<int>(ZRoundHalfUp(ZGraphRange().Clamp(fraction) * count));
    };
    return {find(start), find(end)};
}

ZList<ZBarMeter::Segments> ZBarMeter::FindLitSegments() {
    ZList<Segments> all;
    for (const Range* range : ranges)
        for (const Span& span : range->GetSpans()) all.Add(FindSegments(span.from, span.to));
    return all;
}

void ZBarMeter::Refresh() {
    if (FindLitSegments() != lit) Invalidate();
}

void ZBarMeter::Draw(ZDrawer& drawer) {
    DrawSegments(drawer, FindSegments(scale.minimum, scale.maximum),
                 ZFade(drawer.GetStateColor(ZStdColor::Shape), 32));
    lit.clear();
    for (const Range* range : ranges) {
        for (const Span& span : range->GetSpans()) {
            lit.Add(FindSegments(span.from, span.to));
            DrawSegments(drawer, lit.back(), span.color.Get(drawer));
        }
    }
}

void ZBarMeter::DrawSegments(ZDrawer& drawer, Segments segments, ZColor color) {
    const ZRect rect = GetClientRect();
    const bool horizontal = IsHorizontal(rect);
    const ZColor shade = ZShade(color, 64);
    for (int i = segments.first; i <= segments.last; ++i) {
        const int left = rect.left + i * pitch, bottom = rect.bottom - i * pitch;
        const ZRect segment = horizontal ? ZRect{left, rect.top, left + pitch - 2, rect.bottom}
                                         : ZRect{rect.left, bottom - pitch + 2, rect.right, bottom};
        if (pitch == 2) {
            drawer.FillRectangle(segment, color, ZColorOp::Alphablend);
        } else if (pitch == 4 && !horizontal) {
            for (int row = segment.top; row <= bottom; ++row)
                drawer.DrawHorizontalLine(rect.left, row, rect.right, row == bottom - 1 ? color : shade,
                                          ZColorOp::Alphablend);
        } else {
            drawer.FillRectangleGradient(segment, color, shade, horizontal ? Horizontal : Vertical,
                                         ZColorOp::Alphablend);
        }
    }
}
