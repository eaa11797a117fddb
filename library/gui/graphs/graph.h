#pragma once

#include <optional>

#include "gui/controls/control.h"
#include "gui/graphs/graph_transform.h"

class ZGraphEditor;

// A colour of the style, unless `own` is set.
struct ZGraphColor {
    ZColor Get(ZDrawer& drawer) const;

    ZStdColor standard = ZStdColor::Shape;
    ZColor own = {0, 0, 0, 0};  // alpha 0 = not set
};

// One layer of what a ZGraphEditor shows: a curve, points to drag, a mark. It keeps no pixels, so it can be
// in several editors at once; its destructor removes it from them. All positions, those of events too, are in
// the editor's coordinates.
class ZGraph : public ZEventTarget {
public:
    using Point = ZVector2DT<int>;
    using PointF = ZVector2DT<double>;

    ZGraph() = default;
    ZGraph(const ZGraph&) = delete;
    ZGraph& operator=(const ZGraph&) = delete;
    ~ZGraph() override;

    // Alpha is at least 1, however low the opacity.
    virtual ZColor GetColor(ZDrawer& drawer) const;
    // The values at the editor's edges when it is not zoomed in.
    virtual ZGraphRanges GetRanges() const { return {}; }
    ZGraphTransform GetTransform(const ZGraphEditor& editor) const;

    virtual void Draw(ZGraphEditor& /*editor*/, ZDrawer& /*drawer*/) {}
    // True when the graph has used the event.
    virtual bool OnEvent(ZGraphEditor& /*editor*/, const ZSystemEvent& /*event*/) { return false; }
    virtual std::optional<ZStdCursor> GetCursor(ZGraphEditor& /*editor*/, Point /*mouse*/,
                                                uint8_t /*modifiers*/) {
        return {};
    }
    virtual void DescribeUsage(ZXMLItem& /*usage*/) {}
    // Saves how the graph is shown, never its owner's data. False when there was nothing to save.
    virtual bool SaveState(ZXMLItem& /*item*/) { return false; }
    virtual void LoadState(const ZXMLItem& /*item*/) {}

    // Repaints the graph in all its editors. An overlay is repainted without the graphs under it.
    void Invalidate();

    bool enabled = true;  // takes input
    bool visible = true;
    bool overlay = false;   // painted by a control of its own; set it before the window is shown
    bool topLayer = false;  // drawn over the graphs without this flag
    ZGraphColor color;
    float opacity = 1;

protected:
    const ZList<ZGraphEditor*>& GetEditors() const { return editors; }
    template <typename Params, typename... Rest>
    void Post(ZEvent<Params>& event, Rest... rest) {
        ZEventProcessor& processor = ZControl::GetEventProcessor();
        if (event.Post(processor, {&processor, this, rest...})) processor.SignalPending();
    }

private:
    friend class ZGraphEditor;
    ZList<ZGraphEditor*> editors;
};

// A graph whose owner sets the values at its edges.
class ZGraphWithRanges : public ZGraph {
public:
    ZGraphRanges GetRanges() const override { return ranges; }

    ZGraphRanges ranges;
};
