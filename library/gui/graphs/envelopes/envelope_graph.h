#pragma once

#include <climits>
#include <functional>

#include "core/threads/synchronizer.h"
#include "dsp/curves/envelope.h"
#include "gui/graphs/graph.h"

class ZEnvelopePicture;
struct ZEnvelopePointer;

// Shows an envelope in a ZGraphEditor and lets the user drag its points, curvatures and smoothings, draw it
// freehand and change the rest in a menu. The owner's lock is held only to copy the envelope or to change it.
//
//     auto& graph = editor.CreateGraph<ZEnvelopeGraph>(&effect.shape, effect.lock);
//     graph.whileLocked = [this] { effect.Update(); };
//     graph.changeEvent.AddHandler(this, &Editor::OnShapeChanged);
class ZEnvelopeGraph : public ZGraph {
public:
    explicit ZEnvelopeGraph(ZEnvelope* edited = nullptr, ZSynchronizer* ownersLock = nullptr);

    // The envelope is edited in place. It must outlive the graph, or be replaced before it is destroyed.
    void SetEnvelope(ZEnvelope& edited, ZSynchronizer* ownersLock = nullptr);
    // Switches to an empty envelope of the graph's own, without a lock.
    ZEnvelope& CreateEnvelope();
    ZEnvelope CopyEnvelope() const;
    static ZGraphRanges GetRangesOf(const ZEnvelope& any) {
        return {{any.xmin, any.xmax}, {any.ymin, any.ymax}};
    }

    // For a change by the user: runs it under the lock, repaints the graph and posts changeEvent.
    void Change(const std::function<void(ZEnvelope&)>& change);
    // The same without changeEvent, as for the selection and for modes such as DrawingMode.
    void Edit(const std::function<void(ZEnvelope&)>& change);
    // Changes whenever the points are replaced from outside, which makes indices of points invalid. `current`
    // is the envelope or a copy of it.
    int64_t GetGeneration(const ZEnvelope& current) const {
        return int64_t{bindingCount} << 32 | current.loadCount;
    }

    // Inserts a point at a pixel, unless there are maximumPointCount already.
    void InsertPoint(const ZGraphEditor& editor, Point pixel);

    ZGraphRanges GetRanges() const override;
    void Draw(ZGraphEditor& editor, ZDrawer& drawer) override;
    bool OnEvent(ZGraphEditor& editor, const ZSystemEvent& event) override;
    std::optional<ZStdCursor> GetCursor(ZGraphEditor& editor, Point mouse, uint8_t modifiers) override;
    void DescribeUsage(ZXMLItem& usage) override;

    ZEvent<ZOnNotifyParams> changeEvent;  // posted
    // Runs after each change, still under the lock. If the audio thread builds a curve of the envelope, build
    // it here too: this reserves memory for new points, so that the audio thread allocates none.
    std::function<void()> whileLocked;
    std::function<ZString(PointF point)> pointText;  // the text of a hint; empty = the editor's
    int minimumPointCount = 0;
    int maximumPointCount = INT_MAX;
    double baseValue = 0;  // the y that the fill reaches to
    bool fillArea = true;
    bool notifyAtOnce = true;  // when off, a drag is reported only at its end

    // The last settings of the menu's step sequencer.
    struct Steps {
        int count;
        std::array<float, 32> values;
    };
    std::optional<Steps> steps;

private:
    enum class DragMode { Rectangle, OnePoint, Selection, Curvature, Segment, LeftSmoothing, RightSmoothing };
    struct Drag {
        DragMode mode;
        int index = -1;
        int64_t generation = 0;
        PointF start = {};  // of the rectangle
        PointF end = {};
        // The points as they were at the press. Each movement starts again from these, so that points that
        // were stopped at an edge or pushed along return with the mouse.
        ZList<ZEnvelope::Point> before = {};
        int indexBefore = index;
        double rise = 0;  // of the segment
    };

    void ReportChange();
    bool ReportPendingChange();
    ZEnvelopePicture GetPicture(const ZGraphEditor& editor) const;
    std::optional<Drag> FindDrag(ZEnvelopePicture& picture, Point mouse) const;
    bool IsDragValid(const ZEnvelope& current) const;
    static ZStdCursor GetDragCursor(DragMode mode);

    bool OnLeftDown(const ZGraphEditor& editor, Point mouse, uint8_t modifiers);
    bool OnMouseMove(const ZGraphEditor& editor, Point mouse, uint8_t modifiers);
    void ContinueDrag(const ZGraphEditor& editor, Point mouse, uint8_t modifiers);
    void ApplyDrag(ZEnvelope& edited, const ZEnvelopePointer& pointer, uint8_t modifiers);
    bool EndDrag(uint8_t modifiers);
    void OnDoubleClick(const ZGraphEditor& editor, Point mouse);
    bool OnWheel(const ZGraphEditor& editor, const ZSystemEvent& event);
    bool OnKey(const ZSystemEvent& event);
    int AddPoint(ZEnvelope& edited, const ZGraphEditor& editor, Point pixel) const;
    void DrawAt(const ZGraphEditor& editor, Point mouse, Point from);
    void EraseAt(const ZGraphEditor& editor, Point mouse, Point from);
    void ChangePoint(const ZEnvelope& seen, int index, const std::function<void(ZEnvelope&)>& change);
    void OpenMenu(ZGraphEditor& editor, Point mouse);
    ZString GetHint(const ZGraphEditor& editor, const ZEnvelope& shown) const;
    std::optional<ZGraphRanges> GetSelectionRectangle() const;

    ZEnvelope own;
    ZEnvelope* envelope = &own;
    ZSynchronizer* lock = nullptr;
    int bindingCount = 0;
    std::optional<Drag> drag;
    Point lastMouse;
    bool selectsAll = false;  // Ctrl+A was pressed, and A is not released yet
    bool changePending = false;
};
