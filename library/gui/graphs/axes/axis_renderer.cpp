#include "gui/graphs/axes/axis_renderer.h"

#include <climits>
#include <cmath>

#include "core/text/formatter.h"
#include "gui/controls/content/content_drawing.h"

namespace {

ZContent MakeLabel(const ZString& text) {
    ZContent label(text, ZTextLayoutBits::VerticalCentre | ZTextLayoutBits::SingleLine);
    label.Edit().font = static_cast<int>(ZStdFont::Small);
    return label;
}

bool IsAt(double value, double end) {
    return std::abs(value - end) < 1e-50;
}

}  // namespace

ZAxisLayout ZAxisRenderer::Layout(ZDrawer& drawer, const ZRect& strip, Orientation orientation,
                                  ZGraphRange view, int gap) const {
    ZAxisLayout layout;
    if (items.IsEmpty()) return layout;
    layout.hasMinorLines = hasMinorLines;

    // Positions in pixels from the start of the axis, to the right or upwards.
    const bool horizontal = orientation == Orientation::Horizontal;
    const ZGraphMapping places{view, 0, (horizontal ? strip.Width() : strip.Height()) - 1};
    const auto getLine = [&](double value) {
        const double distance = ZGraphMapping::Limit(places.ToPixel(value));
        return ZAxisLayout::Line{horizontal ? strip.left + distance : strip.bottom - distance, value};
    };
    const auto measure = [&](const Item& item) {
        const ZVector2DT<int> size = ZComputeContentSize(item.label, drawer);
        return horizontal ? size.x : size.y;
    };
    ZList<ZAxisLayout::Line> subLines;
    const auto addMark = [&](const Item& item, int start, int size) {
        const int end = start + size - 1;
        const ZRect rect = horizontal
                               ? ZRect{strip.left + start, strip.top, strip.left + end, strip.bottom}
                               : ZRect{strip.left, strip.bottom - end, strip.right, strip.bottom - start};
        layout.marks.Add({getLine(item.value), item.label, rect});
        for (const double value : item.subValues) subLines.Add(getLine(value));
    };

    // The labels at both ends come first, inside the strip; the others follow from the highest value down.
    int first = 0, last = items.Count() - 1;
    int lowest = INT_MIN, highest = INT_MAX;
    if (IsAt(items[last].value, 1)) {
        const int size = measure(items[last]);
        const int start = places.ToTruncated(1) - size + 1;
        addMark(items[last--], start, size);
        highest = start - gap - 1;
    }
    if (items.Count() >= 2 && IsAt(items[0].value, 0)) {
        const int size = measure(items[0]);
        addMark(items[first++], places.ToTruncated(0), size);
        lowest = places.ToTruncated(0) + size + gap;
    }
    for (int i = last; i >= first; --i) {
        const Item& item = items[i];
        const int size = measure(item);
        const int start = places.ToTruncated(item.value) - size / 2;
        if (start >= lowest && start + size - 1 <= highest) {
            addMark(item, start, size);
            highest = start - gap - 1;
        } else if (hasMinorLines && view.minimum <= item.value && item.value < view.maximum) {
            layout.minorLines.Add(getLine(item.value));
        }
    }

    std::ranges::sort(layout.marks, {}, &ZAxisLayout::Line::value);
    if (hasMinorLines && layout.minorLines.IsEmpty()) layout.minorLines = subLines;
    return layout;
}

ZAxisRendererVolumedB::ZAxisRendererVolumedB(int maximumdB, double exponent) : ZAxisRenderer(true) {
    items.Add({0, MakeLabel(ZTranslate("silence"))});
    for (int decibels = -120; decibels <= maximumdB; decibels += 6)
        items.Add(
            {std::pow(10, 0.05 * (decibels - maximumdB) * exponent), MakeLabel(ZFormat("{0} dB", decibels))});
}

void ZAxisRendererVolumedBValues::Build(double minimum, double maximum, int step, bool withUnit) {
    items.Clear();
    step = std::max(step, 1);
    int lowest = ZTruncate<int16_t>(ZRoundHalfUp(minimum));
    const int highest = ZTruncate<int16_t>(ZRoundHalfUp(maximum));
    if (lowest < 0 && highest >= 0) lowest = lowest / step * step;
    for (int decibels = lowest; decibels <= highest; decibels += step) {
        const double value = decibels == highest ? 1 : (decibels - minimum) / (maximum - minimum);
        items.Add({value, MakeLabel(ZFormat(withUnit ? "{0} dB" : "{0}", decibels))});
    }
}

ZAxisRendererFrequencyLog::ZAxisRendererFrequencyLog(ZGraphRange range) : ZAxisRenderer(true) {
    static constexpr struct {
        int hertz;
        const char* label;
        int lineStep;  // in hertz, between the minor lines up to the next mark
        int lineCount;
    } marks[] = {{20, "20", 10, 2},    {50, "50", 10, 4},   {100, "100", 0, 0},    {200, "200", 100, 2},
                 {500, "500", 100, 4}, {1000, "1k", 0, 0},  {2000, "2k", 1000, 2}, {5000, "5k", 1000, 4},
                 {10000, "10k", 0, 0}, {20000, "20k", 0, 0}};

    const auto getValue = [&](int hertz) { return range.Normalize(std::log10(hertz)); };
    for (const auto& mark : marks) {
        // A range given as decimal constants may differ from log10 in the last digit.
        const double value = getValue(mark.hertz);
        const double end = std::round(value);
        Item item{std::abs(value - end) < 1e-12 ? end : value, MakeLabel(mark.label)};
        if (!ZGraphRange().Contains(item.value)) continue;
        for (int i = 1; i <= mark.lineCount; ++i)
            item.subValues.Add(getValue(mark.hertz + i * mark.lineStep));
        items.Add(item);
    }
}
