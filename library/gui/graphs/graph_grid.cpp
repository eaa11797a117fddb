#include "gui/graphs/graph_grid.h"

#include "gui/controls/content/content_drawing.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"
#include "gui/raster/text_measuring.h"

namespace {

constexpr double NarrowestRenderedView = 0.1;

// Labels grow with the style's scale, and so does their spacing.
int GetLabelSpacing(const ZGraphEditor& editor, const ZGraphEditor::Axis& axis) {
    return std::max(
        &axis == &editor.xAxis ? editor.ScaleX(axis.labelSpacing) : editor.ScaleY(axis.labelSpacing), 1);
}

int CountLabelSpaces(const ZGraphEditor& editor, const ZGraphEditor::Axis& axis,
                     const ZGraphMapping& mapping) {
    const int most = std::abs(mapping.length) / GetLabelSpacing(editor, axis);
    const auto [minimum, maximum] = axis.range;
    if (maximum != 1 || (minimum != 0 && minimum != -1)) return most;

    // An axis from 0 or -1 to 1 shows percentages: its labels are whole numbers, and one of them is 0.
    const int units = minimum == 0 ? 1 : 2;
    int perUnit = most / units;
    while (perUnit > 0 && 100 % perUnit != 0) --perUnit;
    return perUnit * units;
}

// "+1.50 dB" as "+1.5 dB", and "+3.00 dB" as "+3 dB".
ZString WithoutTrailingZeros(const ZString& text) {
    const auto isDigit = [&](int i) { return i < text.Length() && text[i] >= u'0' && text[i] <= u'9'; };
    const int point = text.FindChar(u'.');
    if (point < 0) return text;
    int end = point + 1;
    while (isDigit(end)) ++end;
    int last = end - 1;
    while (text[last] == u'0') --last;
    return text.SubString(0, last == point ? point : last + 1) + text.SubString(end);
}

// "-17.59 dB" as "-17.59".
ZString WithoutUnit(const ZString& text) {
    const int blank = text.FindChar(u' ');
    return blank < 0 ? text : text.SubString(0, blank);
}

// Keeps the cells of the grid about square.
int CountLinesPerLabel(const ZGraphEditor::Axis& axis, const ZGraphEditor::Axis& other) {
    return std::max(1, axis.labelSpacing / std::max(other.labelSpacing, 1)) * axis.subdivisions;
}

}  // namespace

ZGraphGrid::ZGraphGrid(ZGraphEditor& graphEditor, ZDrawer& surface)
    : editor(graphEditor), drawer(surface), area(editor.GetGraphArea()), client(editor.clientRect) {
    const ZColor shape = graphEditor.GetStateColor(ZStdColor::Shape);
    labelColor = ZFade(shape, 150);
    majorColor = ZFade(shape, 30);
    minorColor = ZFade(shape, 12);
}

void ZGraphGrid::DrawAxisLines() {
    drawer.DrawVerticalLine(area.left, area.top, area.bottom, labelColor, ZColorOp::Alphablend);
    drawer.DrawHorizontalLine(area.left, area.bottom, area.right, labelColor, ZColorOp::Alphablend);
}

ZList<double> ZGraphGrid::DrawXAxis() {
    const ZRect strip = {area.left, area.bottom + 1, area.right, client.bottom};
    return Draw({editor.xAxis, editor.GetTransform().x, true, strip, ZAlignment::Center}, editor.xAxis.labels,
                CountLinesPerLabel(editor.xAxis, editor.yAxis));
}

ZList<double> ZGraphGrid::DrawYAxis() {
    const ZRect strip = {client.left, area.top, area.left - 4, area.bottom};
    return Draw({editor.yAxis, editor.GetTransform().y, false, strip, ZAlignment::Right}, true,
                CountLinesPerLabel(editor.yAxis, editor.xAxis));
}

void ZGraphGrid::DrawRightYAxis() {
    const ZRect strip = {area.right + 4, area.top, client.right, area.bottom};
    const Side side = {editor.rightYAxis, editor.GetTransform().y, false, strip, ZAlignment::Left};
    if (const std::optional<ZAxisLayout> layout = Render(side))
        DrawRenderedLabels(side, *layout);
    else if (side.axis.labels)
        DrawEvenLabels(side);
}

ZList<double> ZGraphGrid::Draw(const Side& side, bool renderedLabels, int linesPerLabel) {
    if (const std::optional<ZAxisLayout> layout = Render(side)) {
        if (renderedLabels) DrawRenderedLabels(side, *layout);
        return DrawRenderedGrid(side, *layout);
    }
    if (side.axis.labels) DrawEvenLabels(side);
    DrawEvenGrid(side, linesPerLabel);
    return {};
}

std::optional<ZAxisLayout> ZGraphGrid::Render(const Side& side) {
    if (!side.axis.renderer || side.mapping.visible.Width() <= NarrowestRenderedView) return {};
    using enum ZAxisRenderer::Orientation;
    const ZAxisLayout layout = side.axis.renderer->Layout(
        drawer, side.strip, side.horizontal ? Horizontal : Vertical, side.mapping.visible);
    const auto isShown = [&](const ZAxisLayout::Mark& mark) { return IsShown(side, mark); };
    return std::ranges::count_if(layout.marks, isShown) < 2 ? std::nullopt : std::optional(layout);
}

// When zoomed in, labels may lie wholly or partly beyond the ends of the axis.
bool ZGraphGrid::IsShown(const Side& side, const ZAxisLayout::Mark& mark) {
    return ZRect().Intersect(mark.rect, side.strip) == mark.rect;
}

void ZGraphGrid::DrawRenderedLabels(const Side& side, const ZAxisLayout& layout) {
    for (const ZAxisLayout::Mark& mark : layout.marks) {
        if (!IsShown(side, mark)) continue;
        ZContent label = mark.label;
        ZContentData& data = label.Edit();
        data.textColorIndex = -1;
        data.textColor = labelColor;
        data.alignment = static_cast<uint8_t>(side.alignment);
        // Small fonts shrink less than the strip does, so a label may reach into the editor's border.
        ZRect rect = mark.rect;
        if (side.alignment == ZAlignment::Right) rect.left = 0;
        ZDrawContent(label, drawer, rect);
    }
}

ZList<double> ZGraphGrid::DrawRenderedGrid(const Side& side, const ZAxisLayout& layout) {
    const ZDrawerClipGuard clip(drawer, area);
    ZList<double> values;
    const auto addLine = [&](int pixel, double value, ZColor color) {
        DrawLine(side, pixel, color);
        values.Add(value);
    };

    const ZList<ZAxisLayout::Mark>& marks = layout.marks;
    for (int i = 1; i + 1 < marks.Count(); ++i)
        addLine(ZTruncate<int>(marks[i].pixel), marks[i].value, majorColor);
    for (const ZAxisLayout::Line& line : layout.minorLines)
        addLine(ZTruncate<int>(line.pixel), line.value, minorColor);
    if (layout.hasMinorLines) return values;

    const int parts = side.axis.subdivisions;
    for (int i = 1; i < marks.Count(); ++i) {
        const ZAxisLayout::Mark& from = marks[i - 1];
        const int distance = ZTruncate<int>(marks[i].pixel - from.pixel);
        for (int k = 1; k < parts; ++k)
            addLine(ZTruncate<int>(from.pixel) + k * distance / parts,
                    from.value + k * (marks[i].value - from.value) / parts, minorColor);
    }
    return values;
}

void ZGraphGrid::DrawEvenLabels(const Side& side) {
    using namespace ZTextLayoutBits;
    ZFont& font = *drawer.GetFont(static_cast<int>(ZStdFont::Small));
    const ZRect& strip = side.strip;
    const int count = std::max(CountLabelSpaces(editor, side.axis, side.mapping), 1);
    ZList<ZString> labels;
    for (int k = 0; k <= count; ++k) {
        const double position = side.mapping.visible.At(static_cast<double>(k) / count);
        const ZString text = side.axis.Format(side.axis.range.At(position));
        // If the axis has a renderer, these replace its short labels and need to be short too.
        labels.Add(side.axis.renderer ? WithoutTrailingZeros(text) : text);
    }
    // Labels on the left are right-aligned, so the editor's edge would cut off the sign of a long one.
    const auto isCut = [&](const ZString& label) { return ZGetTextExtent(font, label).x > strip.right + 1; };
    if (side.alignment == ZAlignment::Right && std::ranges::any_of(labels, isCut))
        for (ZString& label : labels) label = WithoutUnit(label);

    const auto write = [&](int k, const ZRect& rect, int layout) {
        drawer.AlignedTextOut(font, rect, labels[k], layout | SingleLine, labelColor, ZColorOp::Alphablend);
    };
    const int across = side.alignment == ZAlignment::Right ? Right : 0;
    write(0, strip, side.horizontal ? VerticalCentre : across | Bottom);
    write(count, strip, side.horizontal ? VerticalCentre | Right : across);

    const int spacing = GetLabelSpacing(editor, side.axis);
    for (int k = 1; k < count; ++k) {
        const int pixel = side.mapping.origin + k * side.mapping.length / count;
        if (side.horizontal)
            write(k, {pixel - spacing, strip.top, pixel + spacing, strip.bottom}, VerticalCentre | Centre);
        else
            write(k, {strip.left, pixel - spacing, strip.right, pixel + spacing}, VerticalCentre | across);
    }
}

void ZGraphGrid::DrawEvenGrid(const Side& side, int linesPerLabel) {
    const int count = CountLabelSpaces(editor, side.axis, side.mapping) * linesPerLabel;
    for (int k = 1; k < count; ++k)
        DrawLine(side, side.mapping.origin + k * side.mapping.length / count,
                 k % side.axis.subdivisions ? minorColor : majorColor);
}

void ZGraphGrid::DrawLine(const Side& side, int pixel, ZColor color) {
    if (side.horizontal)
        drawer.DrawVerticalLine(pixel, area.top, area.bottom, color, ZColorOp::Alphablend);
    else
        drawer.DrawHorizontalLine(area.left, pixel, area.right, color, ZColorOp::Alphablend);
}
