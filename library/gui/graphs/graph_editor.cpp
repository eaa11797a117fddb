#include "gui/graphs/graph_editor.h"

#include <ranges>

#include "core/text/formatter.h"
#include "core/xml/xml_item.h"
#include "gui/controls/layouts/layout_corner.h"
#include "gui/controls/scrolling/zoomer.h"
#include "gui/controls/usage.h"
#include "gui/graphs/graph_grid.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"
#include "gui/raster/text_measuring.h"
#include "values/format.h"

namespace {

constexpr double SmallestView = 1e-8;

ZRect Shrunk(const ZRect& rect, int by) {
    return {rect.left + by, rect.top + by, rect.right - by, rect.bottom - by};
}

ZString GetGraphElementName(int index) {
    return "graph" + ZString::FromInteger(index);
}

}  // namespace

// Lies over the graph area and draws one graph, which can thus be repainted without the others.
class ZGraphEditor::OverlayPainter : public ZControl {
public:
    OverlayPainter(ZControl* graphEditor, ZGraph& painted) : ZControl(graphEditor), graph(painted) {
        controlType = ZControlType::NoBackground;
        overlayControl = passive = true;
        acceptsInput = tabStop = enableSaveState = includeInHelp = false;
    }

    void Draw(ZDrawer& drawer) override {
        auto& editor = static_cast<ZGraphEditor&>(*parent);
        if (!graph.visible || editor.area.IsEmpty()) return;
        ZDrawer editorDrawer(drawer, -x, -y, x + width, y + height);
        graph.Draw(editor, editorDrawer);
    }

private:
    ZGraph& graph;
};

ZGraphEditor::ZGraphEditor(ZControl* parentControl, const ZString& controlId)
    : ZControl(parentControl, controlId) {
    auto& frame = AddLayout<ZLayoutCorner>();
    const auto addZoomer = [this](const ZString& zoomerId, Direction orientation, ZLayout& strip) {
        auto& zoomer = Add<ZZoomer>(zoomerId, orientation, 0, 1, ZZoomer::AllButtons, SmallestView);
        zoomer.notifyEvent.AddHandler(this, &ZGraphEditor::OnZoomChanged);
        strip.AddControl(zoomer);
        return &zoomer;
    };
    xZoomer = addZoomer("ZoomerX", Horizontal, frame.bottomStrip);
    yZoomer = addZoomer("ZoomerY", Vertical, frame.rightStrip);
}

ZGraphEditor::~ZGraphEditor() {
    for (const Entry& entry : graphs) {
        std::erase(entry.graph->editors, this);
        delete entry.painter.Get();
    }
}

void ZGraphEditor::AddGraph(ZGraph& graph, bool takeRanges) {
    if (takeRanges && graphs.IsEmpty()) {
        const ZGraphRanges ranges = graph.GetRanges();
        xAxis.range = ranges.x;
        yAxis.range = ranges.y;
    }
    graphs.Add({&graph, {}});
    graph.editors.Add(this);
    UpdateLayout();
}

void ZGraphEditor::RemoveGraph(ZGraph& graph) {
    for (const Entry& entry : graphs)
        if (entry.graph == &graph) delete entry.painter.Get();
    std::erase_if(graphs, [&](const Entry& entry) { return entry.graph == &graph; });
    Invalidate();
}

bool ZGraphEditor::Contains(const ZGraph* graph) const {
    return std::ranges::find(graphs, graph, &Entry::graph) != graphs.end();
}

void ZGraphEditor::InvalidateGraph(const ZGraph& graph) {
    ZControl* painter = std::ranges::find(graphs, &graph, &Entry::graph)->painter;
    (painter ? painter : this)->Invalidate();
}

ZString ZGraphEditor::FormatPoint(PointF point) const {
    return pointFormatter ? pointFormatter(point) : FormatX(point.x) + "\n" + FormatY(point.y);
}

ZString ZGraphEditor::DefaultFormatter(double value) {
    return ZFormatPercents(value);
}

ZString ZGraphEditor::FormatDecibels(double decibels) {
    return ZFormat("{+0.2} dB", decibels);
}

ZRect ZGraphEditor::GetOverlayRect() const {
    return {area.left - 2, clientRect.top, clientRect.right, area.bottom + 2};
}

ZGraphTransform ZGraphEditor::GetTransform(const ZGraphRanges& ranges) const {
    return {
        {{ranges.x.At(view.x.minimum), ranges.x.At(view.x.maximum)}, area.left, area.right - area.left},
        {{ranges.y.At(view.y.minimum), ranges.y.At(view.y.maximum)}, area.bottom, area.top - area.bottom}};
}

double ZGraphEditor::Snap(const ZList<double>& grid, double fraction) {
    if (grid.IsEmpty()) return fraction;
    double below = 0, above = 1;
    for (const double line : grid) {
        if (line <= fraction) below = std::max(below, line);
        if (line >= fraction) above = std::min(above, line);
    }
    return fraction - below < above - fraction ? below : above;
}

void ZGraphEditor::SetZoomable(bool alongX, bool alongY) {
    xZoomer->SetVisible(alongX);
    yZoomer->SetVisible(alongY);
}

void ZGraphEditor::OnZoomChanged() {
    view.x = {xZoomer->GetPosition(), xZoomer->GetPosition() + xZoomer->GetPage()};
    view.y = {1 - yZoomer->GetPosition() - yZoomer->GetPage(), 1 - yZoomer->GetPosition()};
    Invalidate();
}

// The width of the margin on each side of the graph area.
ZRect ZGraphEditor::GetMargins() const {
    // Font sizes follow the vertical scale, and so do the widths of labels.
    const int labelWidth = std::max(ScaleX(41), ScaleY(41));
    return {yAxis.labels ? labelWidth : 5, 5, rightYAxis.labels ? labelWidth : 5,
            xAxis.labels ? ScaleY(17) : 5};
}

ZControl::Size ZGraphEditor::ComputeContentSize() {
    const ZRect margins = GetMargins();
    return {xAxis.labelSpacing + margins.left + margins.right, 30 + margins.top + margins.bottom};
}

ZControl::Size ZGraphEditor::GetPreferredContentSize() {
    const Size least = ComputeContentSize();
    return {least.x + 96, least.y + 96};
}

void ZGraphEditor::UpdatePlacement() {
    ZControl::UpdatePlacement();
    const ZRect margins = GetMargins();
    area = {clientRect.left + margins.left, clientRect.top + margins.top, clientRect.right - margins.right,
            clientRect.bottom - margins.bottom};

    const ZRect overlay = GetOverlayRect();
    for (Entry& entry : graphs) {
        if (!entry.graph->overlay) continue;
        if (!entry.painter) entry.painter = &Add<OverlayPainter>(*entry.graph);
        entry.painter->x = overlay.left;
        entry.painter->y = overlay.top;
        entry.painter->SetSize({overlay.Width(), overlay.Height()});
    }
}

void ZGraphEditor::Draw(ZDrawer& drawer) {
    if (area.IsEmpty()) return;
    ZGraphGrid grid(*this, drawer);
    if (axisLines) grid.DrawAxisLines();
    xGrid = grid.DrawXAxis();
    yGrid = grid.DrawYAxis();
    grid.DrawRightYAxis();

    hint = {};
    DrawGraphs(drawer);
    if (!hint.IsEmpty()) {
        DrawHint(drawer, hint, hintColor);
    } else if (valueHint && area.Contains(mouse)) {
        const PointF values = GetTransform({xAxis.range, yAxis.range}).ToValue(mouse);
        DrawHint(drawer, FormatPoint(values), drawer.GetStateColor(ZStdColor::Shape));
    }

    if (gesture != Gesture::RectZoom) return;
    const Point from = GetTransform().ToRounded(gestureStart);
    const Point to = GetTransform().ToRounded(gestureEnd);
    drawer.DrawSelectionRectangle({from.x, from.y, to.x, to.y}, ZStdColor::Blue);
}

void ZGraphEditor::DrawGraphs(ZDrawer& drawer) {
    for (const bool topLayer : {false, true}) {
        for (const Entry& entry : std::views::reverse(graphs)) {
            ZGraph& graph = *entry.graph;
            if (graph.visible && !entry.painter && graph.topLayer == topLayer) graph.Draw(*this, drawer);
        }
    }
}

void ZGraphEditor::SetHint(const ZString& text, ZColor color) {
    hint = text;
    hintColor = color;
}

void ZGraphEditor::DrawHint(ZDrawer& drawer, const ZString& text, ZColor color) {
    ZFont& hintFont = *drawer.GetFont(static_cast<int>(font));
    const Size extent = ZGetTextExtent(hintFont, text);
    const ZRect box = PlaceHint({extent.x + 4, extent.y + 4}, mouse);

    if (!color.alpha) color = ZComplement(drawer.GetStateColor(ZStdColor::Shape));
    const ZColor opposite = ZComplement(color);
    const int grey = (19595 * opposite.red + 38469 * opposite.green + 7471 * opposite.blue) >> 16;
    const ZColor ground(grey, grey, grey, color.alpha);
    drawer.Rectangle(box, ground, ZColorOp::Alphablend);
    // Dense enough for the text to be read over a curve.
    drawer.FillRectangle(Shrunk(box, 1), ZFade(ground, 220), ZColorOp::Alphablend);
    drawer.AlignedTextOut(hintFont, Shrunk(box, 2), text, 0, color, ZColorOp::Alphablend);
}

ZRect ZGraphEditor::PlaceHint(Size size, Point pixel) const {
    constexpr int distance = 20;
    ZRect box;
    box.top = std::max(pixel.y - size.y / 2, area.top + 1);
    box.bottom = box.top + size.y - 1;
    if (box.bottom >= area.bottom) {
        box.bottom = area.bottom - 1;
        box.top = std::max(area.bottom - size.y - 2, area.top + 1);
    }
    box.left = std::max(area.left, pixel.x) + distance;
    box.right = box.left + size.x - 1;
    if (box.right >= area.right) {
        box.right = std::min(pixel.x, area.right) - distance;
        box.left = box.right - size.x - 1;
    }
    return box;
}

void ZGraphEditor::DescribeUsage(ZXMLItem& item) {
    ZControl::DescribeUsage(item);
    ZDescribeControl(item, "Graph editor", "Graph editor will show and edit one or more graphs.");
    if (xZoomer->visible || yZoomer->visible)
        ZAddUsageLines(
            item,
            {"<control>Zoomers</control> below and on the right control zoom and position of the view."});
    if (xZoomer->visible && yZoomer->visible) {
        ZAddUsageLines(
            item,
            {"<control>Mouse wheel</control> zooms in or out. Alternatively you can zoom in using "
             "<control>Alt + right button double click</control> and out using <control>Alt + left button "
             "double click</control>. You can also use keyboard <control>numbers 0 to 9</control> to quickly "
             "set zoom level.",
             "<control>Drag a rectangle using the left mouse button while holding Alt</control> zooms into "
             "the selected rectangle if possible.",
             "<control>Drag using the left mouse button while holding Alt and Ctrl</control> to scroll the "
             "view. This is not possible when zoomed all the way out."});
    }
    for (const Entry& entry : graphs) entry.graph->DescribeUsage(item);
}

bool ZGraphEditor::SaveState(ZXMLItem& item) {
    bool saved = ZControl::SaveState(item);
    for (int i = 0; i < graphs.Count(); ++i)
        saved |= graphs[i].graph->SaveState(*item.GetOrAddSubItem(GetGraphElementName(i)));
    return saved;
}

void ZGraphEditor::LoadState(const ZXMLItem& item) {
    ZControl::LoadState(item);
    for (int i = 0; i < graphs.Count(); ++i)
        if (const ZXMLItem* element = item.FindSubItem(GetGraphElementName(i)))
            graphs[i].graph->LoadState(*element);
    OnZoomChanged();
}
