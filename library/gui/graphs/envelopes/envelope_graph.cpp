#include "gui/graphs/envelopes/envelope_graph.h"

#include "core/text/formatter.h"
#include "gui/controls/usage.h"
#include "gui/graphs/envelopes/envelope_picture.h"
#include "gui/raster/drawer.h"
#include "values/format.h"

ZEnvelopeGraph::ZEnvelopeGraph(ZEnvelope* edited, ZSynchronizer* ownersLock) {
    if (edited) SetEnvelope(*edited, ownersLock);
}

void ZEnvelopeGraph::SetEnvelope(ZEnvelope& edited, ZSynchronizer* ownersLock) {
    if (std::exchange(envelope, &edited) != &edited) ++bindingCount;
    lock = ownersLock;
    Invalidate();
}

ZEnvelope& ZEnvelopeGraph::CreateEnvelope() {
    own = {};
    ++bindingCount;
    SetEnvelope(own);
    return own;
}

ZEnvelope ZEnvelopeGraph::CopyEnvelope() const {
    ZLockGuard guard(lock);
    return *envelope;
}

ZEnvelopePicture ZEnvelopeGraph::GetPicture(const ZGraphEditor& editor) const {
    return {CopyEnvelope(), editor};
}

ZGraphRanges ZEnvelopeGraph::GetRanges() const {
    ZLockGuard guard(lock);
    return GetRangesOf(*envelope);
}

void ZEnvelopeGraph::Edit(const std::function<void(ZEnvelope&)>& change) {
    {
        ZLockGuard guard(lock);
        change(*envelope);
        if (whileLocked) whileLocked();
    }
    Invalidate();
}

void ZEnvelopeGraph::Change(const std::function<void(ZEnvelope&)>& change) {
    Edit(change);
    Post(changeEvent);
}

// Reports a change within a drag: at once, or at the end of the drag if notifyAtOnce is off.
void ZEnvelopeGraph::ReportChange() {
    if (notifyAtOnce)
        Post(changeEvent);
    else
        changePending = true;
}

bool ZEnvelopeGraph::ReportPendingChange() {
    if (!std::exchange(changePending, false)) return false;
    Post(changeEvent);
    return true;
}

std::optional<ZGraphRanges> ZEnvelopeGraph::GetSelectionRectangle() const {
    if (!drag || drag->mode != DragMode::Rectangle) return {};
    const auto [left, right] = std::minmax(drag->start.x, drag->end.x);
    const auto [bottom, top] = std::minmax(drag->start.y, drag->end.y);
    return ZGraphRanges{{left, right}, {bottom, top}};
}

void ZEnvelopeGraph::Draw(ZGraphEditor& editor, ZDrawer& drawer) {
    ZEnvelopePicture picture = GetPicture(editor);
    if (picture.envelope.points.IsEmpty()) return;
    const ZColor paint = GetColor(drawer);
    picture.DrawCurve(drawer, paint, fillArea ? std::optional(baseValue) : std::nullopt, enabled);
    if (!enabled || picture.envelope.DrawingMode) return;

    picture.DrawPoints(drawer, paint, GetSelectionRectangle());
    picture.DrawHandles(drawer, paint);
    if (!drag) return;
    if (drag->mode == DragMode::Rectangle) {
        const ZDrawerClipGuard clip(drawer, editor.GetFrameRect());
        const Point from = picture.transform.ToRounded(drag->start),
                    to = picture.transform.ToRounded(drag->end);
        drawer.DrawSelectionRectangle({from.x, from.y, to.x, to.y}, ZStdColor::Green);
    }
    editor.SetHint(GetHint(editor, picture.envelope));
}

ZString ZEnvelopeGraph::GetHint(const ZGraphEditor& editor, const ZEnvelope& shown) const {
    if (drag->mode == DragMode::Rectangle)
        return ZFormat("{0}, {1}\n{2}, {3}", editor.FormatX(drag->start.x), editor.FormatY(drag->start.y),
                       editor.FormatX(drag->end.x), editor.FormatY(drag->end.y));
    if (!IsDragValid(shown)) return {};

    const auto describe = [&](int index) {
        const PointF place = {shown.points[index].x, shown.points[index].y};
        return pointText ? pointText(place) : editor.FormatPoint(place);
    };
    const ZEnvelope::Point& point = shown.points[drag->index];
    switch (drag->mode) {
        case DragMode::Curvature:
            return point.GetCurvatureText();
        case DragMode::Segment:
            return ZFormat("A = {0}\nB = {1}", describe(drag->index), describe(drag->index + 1));
        case DragMode::LeftSmoothing:
            return ZFormatPercents(point.SmoothX1);
        case DragMode::RightSmoothing:
            return ZFormatPercents(point.SmoothX2);
        default:
            return describe(drag->index);
    }
}

// The owner may have replaced the points since the drag began.
bool ZEnvelopeGraph::IsDragValid(const ZEnvelope& current) const {
    const bool needsNext = drag->mode == DragMode::Curvature || drag->mode == DragMode::Segment;
    return drag->generation == GetGeneration(current) && drag->index + needsNext < current.points.Count();
}

void ZEnvelopeGraph::DescribeUsage(ZXMLItem& usage) {
    ZAddUsageLines(
        usage,
        {"<control>Left mouse button</control> can be used to select points. If there is a <i>point</i>, "
         "you can move it (or the entire selection) by dragging it. If there is a <i>curvature "
         "circle</i>, you can set up tension by dragging it. If there is a <i>line</i>, you can drag both "
         "its end points. If there is a <i>smoothing controller</i>, you can drag its size. Hold "
         "<control>Shift</control> to drag more accurately. Hold <control>Ctrl</control> to create a new "
         "point and remove any points above or below.",
         "<control>Left mouse button double click</control> can be used to create a new point. If there "
         "is a <i>point</i>, it will be removed instead. If there is a <i>curvature circle</i>, zero "
         "tension will be set. If there is a <i>smoothing controller</i>, zero size will be set.",
         "<control>Right mouse button</control> shows a context menu relevant to the object under the cursor "
         "or the entire selection. Hold <control>Ctrl</control> to remove any points above or below.",
         "<control>Middle mouse button</control> drag creates a new point and removes any points above "
         "or below. It is equal to holding Ctrl and dragging using the left mouse button.",
         "<control>Mouse wheel</control> over a point modifies its smoothing controller. If the point is "
         "selected, the entire selection is modified.",
         "<control>Ctrl+A</control> selects all points. <control>Delete</control> deletes all selected "
         "points."});
}
