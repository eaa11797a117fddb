#include "gui/graphs/meters/bar_meter.h"

#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/widgets/button.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"

namespace {

bool IsHorizontal(const ZRect& rect) {
    return rect.Height() < rect.Width();
}

// The number of dark pixels between two segments.
int GetGap(int step) {
    return std::max(step / 4, 1);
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

int ZBarMeter::GetStep() {
    return std::max(IsHorizontal(GetClientRect()) ? ScaleX(pitch) : ScaleY(pitch), 2);
}

ZBarMeter::Segments ZBarMeter::FindSegments(double from, double to) {
    const double start = scale.Normalize(from), end = scale.Normalize(to);
    if (!(from <= to && start <= 1 && end > 1e-50)) return {};
    const ZRect rect = GetClientRect();
    const int step = GetStep();
    const int last = (std::max(rect.Width(), rect.Height()) + GetGap(step)) / step - 1;
    const auto find = [&](double fraction) {
        return static_cast<int>(ZRoundHalfUp(ZGraphRange().Clamp(fraction) * last));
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
    const int step = GetStep(), reach = step - GetGap(step) - 1;
    for (int i = segments.first; i <= segments.last; ++i) {
        const int left = rect.left + i * step, bottom = rect.bottom - i * step;
        const ZRect segment = horizontal ? ZRect{left, rect.top, left + reach, rect.bottom}
                                         : ZRect{rect.left, bottom - reach, rect.right, bottom};
        drawer.FillRectangle(segment, color, ZColorOp::Alphablend);
    }
}
