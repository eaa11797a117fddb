#pragma once

#include <functional>
#include <memory>

#include "gui/graphs/axes/axis_renderer.h"
#include "gui/graphs/graph.h"
#include "gui/window/control_invalidator.h"

class ZZoomer;

// The control in which all graphs are shown and edited. It draws grid and labels, lets the user zoom and
// scroll, and hands drawing and input on to its graphs, the first of which lies on top.
//
//     auto& editor = panel.Add<ZGraphEditor>("shapeeditor");
//     editor.CreateGraph<ZFunctionGraph>([this](double x) { return curve.GetValue(x); });
//     editor.xAxis.renderer = editor.yAxis.renderer = std::make_shared<ZAxisRendererVolumedB>();
//     editor.SetXFormatter(ZFormatVolume);
class ZGraphEditor : public ZControl {
public:
    using PointF = ZVector2DT<double>;
    using Formatter = std::function<ZString(double value)>;
    using PointFormatter = std::function<ZString(PointF point)>;

    struct Axis {
        ZGraphRange range;  // the values at its ends when it is not zoomed in
        std::shared_ptr<ZAxisRenderer>
            renderer;  // without one, and when zoomed in far, labels are evenly spaced
        bool labels = true;
        int labelSpacing = 30;  // pixels
        int subdivisions = 4;
        Formatter formatter = {};  // empty = DefaultFormatter
        ZString Format(double value) const { return formatter ? formatter(value) : DefaultFormatter(value); }
    };

    explicit ZGraphEditor(ZControl* parentControl, const ZString& controlId = {});
    ~ZGraphEditor() override;

    // Adds a graph that the caller owns; it may be destroyed before the editor or after it. The ranges of the
    // first graph become those of the axes, unless `takeRanges` is false.
    void AddGraph(ZGraph& graph, bool takeRanges = true);
    // Makes a graph that belongs to the editor, and adds it.
    template <typename Graph, typename... Arguments>
    Graph& CreateGraph(Arguments&&... arguments) {
        ownGraphs.Add(std::make_unique<Graph>(std::forward<Arguments>(arguments)...));
        AddGraph(*ownGraphs.back());
        return static_cast<Graph&>(*ownGraphs.back());
    }

    // Also false for a graph that has been destroyed: only its address is used.
    bool Contains(const ZGraph* graph) const;

    // Texts for labels and hints. An empty function restores the default.
    void SetXFormatter(Formatter formatter) { xAxis.formatter = std::move(formatter); }
    void SetYFormatter(Formatter formatter) { yAxis.formatter = std::move(formatter); }
    void SetRightYFormatter(Formatter formatter) { rightYAxis.formatter = std::move(formatter); }
    void SetPointFormatter(PointFormatter formatter) { pointFormatter = std::move(formatter); }
    ZString FormatX(double value) const { return xAxis.Format(value); }
    ZString FormatY(double value) const { return yAxis.Format(value); }
    ZString FormatRightY(double value) const { return rightYAxis.Format(value); }
    ZString FormatPoint(PointF point) const;
    static ZString DefaultFormatter(double value);
    static ZString FormatDecibels(double decibels);

    // The area of the graphs, and two larger areas that their markers may reach into.
    const ZRect& GetGraphArea() const { return area; }
    ZRect GetFrameRect() const { return {area.left - 1, area.top - 1, area.right + 1, area.bottom + 1}; }
    ZRect GetOverlayRect() const;

    // The visible part of both axes, which run from 0 to 1 here.
    const ZGraphRanges& GetView() const { return view; }
    ZGraphTransform GetTransform(const ZGraphRanges& ranges = {}) const;
    double PixelToX(int pixel) const { return GetTransform().x.ToValue(pixel); }
    double PixelToY(int pixel) const { return GetTransform().y.ToValue(pixel); }
    // The nearest grid line of the axis renderer, or an end of the axis. Evenly spaced grids do not snap.
    double SnapToGridX(double fraction) const { return Snap(xGrid, fraction); }
    double SnapToGridY(double fraction) const { return Snap(yGrid, fraction); }
    // Both axes are zoomable by default. An axis that is not zoomable has no zoomer.
    void SetZoomable(bool alongX, bool alongY);
    void ZoomInAt(Point pixel);
    void ZoomOutAt(Point pixel);

    // Called by a graph while it draws: shows a text beside the mouse, over all graphs. A colour with alpha 0
    // means the default colour.
    void SetHint(const ZString& text, ZColor color = {0, 0, 0, 0});
    void DrawHint(ZDrawer& drawer, const ZString& text, ZColor color = {0, 0, 0, 0});
    // The box for a text beside a pixel: to its right, or to its left near the right edge of the graph area.
    ZRect PlaceHint(Size size, Point pixel) const;

    Size ComputeContentSize() override;
    Size GetPreferredContentSize() override;
    uint8_t GetAdaptDirections() override { return BothDirections; }
    void UpdatePlacement() override;
    void Draw(ZDrawer& drawer) override;
    void Refresh() override { UpdateLayout(); }
    bool OnEvent(const ZSystemEvent& event) override;
    void OnCaptureLost() override;
    ZStdCursor GetCursor(int localX, int localY, ZCursor*& own) override;
    void DescribeUsage(ZXMLItem& item) override;
    bool HasOwnUsageHelp() const override { return true; }
    bool SaveState(ZXMLItem& item) override;
    void LoadState(const ZXMLItem& item) override;

    Axis xAxis{.range = {}, .renderer = {}, .labelSpacing = 60};
    Axis yAxis;
    Axis rightYAxis{.range = {}, .renderer = {}, .labels = false};  // has no grid
    bool axisLines = true;
    bool valueHint = false;                 // the values under the mouse are shown
    ZControlInvalidator invalidator{this};  // for repaints from other threads

private:
    friend class ZGraph;
    class OverlayPainter;
    struct Entry {
        ZGraph* graph;
        ZControlPointer<> painter;
    };
    enum class Gesture { None, RectZoom, Pan, Click };

    static double Snap(const ZList<double>& grid, double fraction);
    void RemoveGraph(ZGraph& graph);
    void InvalidateGraph(const ZGraph& graph);
    ZRect GetMargins() const;
    void DrawGraphs(ZDrawer& drawer);
    void OnZoomChanged();
    bool OnGesture(const ZSystemEvent& event);
    void ZoomToRectangle();
    void Pan();
    bool OfferToGraphs(const ZSystemEvent& event);
    bool OnZoomEvent(const ZSystemEvent& event);
    bool OnArrowKey(const ZSystemEvent& event);
    bool OnDigit(char16_t digit);

    ZList<Entry> graphs;
    ZList<std::unique_ptr<ZGraph>> ownGraphs;
    ZZoomer* xZoomer;
    ZZoomer* yZoomer;  // counts from the top
    ZRect area;
    ZGraphRanges view;
    ZList<double> xGrid;
    ZList<double> yGrid;
    PointFormatter pointFormatter;
    ZString hint;
    ZColor hintColor;
    Point mouse = {-1, -1};
    Gesture gesture = Gesture::None;
    PointF gestureStart;
    PointF gestureEnd;
};
