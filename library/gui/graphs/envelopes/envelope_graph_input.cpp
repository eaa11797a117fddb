#include "gui/graphs/envelopes/envelope_edits.h"
#include "gui/graphs/envelopes/envelope_graph.h"
#include "gui/graphs/envelopes/envelope_menu.h"
#include "gui/graphs/envelopes/envelope_picture.h"

namespace {

using Flag = ZEnvelope::Point::Flag;

constexpr double SmoothingPerNotch = 0.05;

bool IsUnlocked(const ZEnvelope& envelope, int index) {
    return index >= 0 && !envelope.points[index].Has(Flag::Locked);
}

bool IsMovable(const ZEnvelope& envelope, int index) {
    return IsUnlocked(envelope, index) &&
           !(envelope.points[index].Has(Flag::FixedX) && envelope.points[index].Has(Flag::FixedY));
}

bool IsOneOfSelection(const ZEnvelope& envelope, int index) {
    return envelope.points[index].Has(Flag::Selected) && envelope.CountSelected() > 1;
}

// Answers all points when none is selected.
ZList<int> GetSelectedPoints(const ZEnvelope& envelope) {
    const bool all = envelope.CountSelected() == 0;
    ZList<int> indices;
    for (int i = 0; i < envelope.points.Count(); ++i)
        if (all || envelope.points[i].Has(Flag::Selected)) indices.Add(i);
    return indices;
}

ZEnvelopeGraphMenu::Subject FindMenuSubject(ZEnvelopePicture& picture, ZVector2DT<int> mouse) {
    const ZEnvelope& envelope = picture.envelope;
    if (envelope.DrawingMode) return {GetSelectedPoints(envelope)};
    if (const int i = picture.HitTestPoint(mouse); i >= 0)
        return {.points = IsOneOfSelection(envelope, i) ? GetSelectedPoints(envelope) : ZList<int>{i},
                .general = false};
    if (const int i = picture.HitTestHandle(mouse); i >= 0) return {{i}};
    if (const int i = picture.HitTestSmoothing(mouse); i >= 0) return {{i}};
    if (const int i = picture.HitTestSegment(mouse); i >= 0) return {{i, i + 1}};
    return {GetSelectedPoints(envelope)};
}

}  // namespace

bool ZEnvelopeGraph::OnEvent(ZGraphEditor& editor, const ZSystemEvent& event) {
    const Point mouse = {event.x, event.y};
    switch (event.type) {
        case ZSystemEvent::LeftDown:
            return OnLeftDown(editor, mouse, event.modifiers);
        case ZSystemEvent::MouseMove:
            return OnMouseMove(editor, mouse, event.modifiers);
        case ZSystemEvent::LeftUp: {
            const bool wasDragging = EndDrag(event.modifiers);
            return ReportPendingChange() || wasDragging;
        }
        case ZSystemEvent::LeftDoubleClick:
            if (!editor.clientRect.Contains(mouse)) return false;
            OnDoubleClick(editor, mouse);
            return true;
        case ZSystemEvent::RightDown:
            if (!(event.modifiers & ZModifier::Control)) return false;
            EraseAt(editor, mouse, mouse);
            return true;
        case ZSystemEvent::RightUp:
            if (event.modifiers & (ZModifier::Shift | ZModifier::Control)) return ReportPendingChange();
            OpenMenu(editor, mouse);
            return true;
        case ZSystemEvent::MiddleDown:
            DrawAt(editor, mouse, mouse);
            return true;
        case ZSystemEvent::MiddleUp:
            return ReportPendingChange();
        case ZSystemEvent::MouseWheel:
            return OnWheel(editor, event);
        case ZSystemEvent::KeyDown:
        case ZSystemEvent::KeyUp:
            return OnKey(event);
        default:
            return false;
    }
}

std::optional<ZEnvelopeGraph::Drag> ZEnvelopeGraph::FindDrag(ZEnvelopePicture& picture, Point mouse) const {
    const ZEnvelope& shown = picture.envelope;
    const int64_t generation = GetGeneration(shown);
    if (const int i = picture.HitTestPoint(mouse); IsMovable(shown, i))
        return Drag{IsOneOfSelection(shown, i) ? DragMode::Selection : DragMode::OnePoint, i, generation};
    if (const int i = picture.HitTestHandle(mouse); IsUnlocked(shown, i))
        return Drag{DragMode::Curvature, i, generation};
    if (const int i = picture.HitTestSmoothing(mouse); IsUnlocked(shown, i)) {
        const bool leftSide = mouse.x < picture.transform.x.ToTruncated(shown.points[i].x);
        return Drag{leftSide ? DragMode::LeftSmoothing : DragMode::RightSmoothing, i, generation};
    }
    if (const int i = picture.HitTestSegment(mouse); IsUnlocked(shown, i) && IsUnlocked(shown, i + 1))
        return Drag{DragMode::Segment, i, generation};
    return {};
}

ZStdCursor ZEnvelopeGraph::GetDragCursor(DragMode mode) {
    using enum ZStdCursor;
    constexpr ZStdCursor byMode[] = {Arrow, Move, Move, Link, ArrowUD, ArrowLR, ArrowLR};
    return byMode[static_cast<int>(mode)];
}

std::optional<ZStdCursor> ZEnvelopeGraph::GetCursor(ZGraphEditor& editor, Point mouse, uint8_t modifiers) {
    if (drag) return GetDragCursor(drag->mode);
    if (modifiers & ZModifier::Alt) return {};
    ZEnvelopePicture picture = GetPicture(editor);
    if (picture.envelope.DrawingMode) return ZStdCursor::Pen;
    if (const std::optional<Drag> possible = FindDrag(picture, mouse)) return GetDragCursor(possible->mode);
    return modifiers & ZModifier::Control ? ZStdCursor::Pen : ZStdCursor::Arrow;
}

bool ZEnvelopeGraph::OnLeftDown(const ZGraphEditor& editor, Point mouse, uint8_t modifiers) {
    changePending = false;
    if (notifyAtOnce) Post(changeEvent);
    drag.reset();
    if (!editor.clientRect.Contains(mouse)) return false;

    ZEnvelopePicture picture = GetPicture(editor);
    if ((modifiers & ZModifier::Control) || picture.envelope.DrawingMode) {
        DrawAt(editor, mouse, mouse);
        return true;
    }
    lastMouse = mouse;
    const PointF place = picture.transform.ToValue(mouse);
    drag = FindDrag(picture, mouse).value_or(Drag{.mode = DragMode::Rectangle, .start = place, .end = place});
    drag->before = picture.envelope.points;
    if (drag->mode == DragMode::Rectangle && !(modifiers & ZModifier::Shift)) Edit(&ZEnvelope::DeselectAll);
    Invalidate();
    return true;
}

bool ZEnvelopeGraph::OnMouseMove(const ZGraphEditor& editor, Point mouse, uint8_t modifiers) {
    const bool control = modifiers & ZModifier::Control;
    const auto isHeld = [&](uint8_t button) { return (editor.pressed & button) != 0; };
    if (drag)
        ContinueDrag(editor, mouse, modifiers);
    else if (isHeld(ZModifier::MiddleButton) ||
             (isHeld(ZModifier::LeftButton) && (control || CopyEnvelope().DrawingMode)))
        DrawAt(editor, mouse, lastMouse);
    else if (isHeld(ZModifier::RightButton) && control)
        EraseAt(editor, mouse, lastMouse);
    lastMouse = mouse;
    return editor.pressed != 0;
}

void ZEnvelopeGraph::ContinueDrag(const ZGraphEditor& editor, Point mouse, uint8_t modifiers) {
    if (drag->mode == DragMode::Rectangle) {
        drag->end = GetTransform(editor).ToValue(mouse);
        return Invalidate();
    }
    Edit([&](ZEnvelope& edited) {
        if (IsDragValid(edited))
            ApplyDrag(edited, {edited, editor, mouse, lastMouse}, modifiers);
        else
            drag->index = -1;
    });
    if (drag->index < 0) drag.reset();
    ReportChange();
}

void ZEnvelopeGraph::ApplyDrag(ZEnvelope& edited, const ZEnvelopePointer& pointer, uint8_t modifiers) {
    const int index = drag->index;
    switch (drag->mode) {
        case DragMode::Curvature:
            return ZDragEnvelopeCurvature(edited, index, pointer);
        case DragMode::Segment:
            edited.points = drag->before;
            if (modifiers & ZModifier::Control) {
                drag->rise += pointer.fine.y;
            } else {
                // With the mouse to the left or right of the segment, the segment's nearer end follows it.
                const double left = edited.points[index].x, right = edited.points[index + 1].x;
                drag->rise = pointer.snapped.y - edited.GetValue(std::clamp(pointer.snapped.x, left, right));
            }
            return ZMoveEnvelopeSegment(edited, index, drag->rise);
        case DragMode::LeftSmoothing:
        case DragMode::RightSmoothing:
            return ZDragEnvelopeSmoothing(edited, index, drag->mode == DragMode::LeftSmoothing,
                                          pointer.exact.x);
        default: {
            const ZEnvelope::Point& point = edited.points[index];
            const PointF nudged = {point.x + pointer.fine.x, point.y + pointer.fine.y};
            edited.points = drag->before;
            drag->index = ZMoveEnvelopePoint(edited, drag->indexBefore,
                                             modifiers & ZModifier::Shift ? nudged : pointer.snapped,
                                             drag->mode == DragMode::Selection);
        }
    }
}

bool ZEnvelopeGraph::EndDrag(uint8_t modifiers) {
    if (!drag) return false;
    if (const std::optional<ZGraphRanges> rectangle = GetSelectionRectangle()) {
        Edit([&](ZEnvelope& edited) {
            if (!(modifiers & ZModifier::Shift)) edited.DeselectAll();
            for (ZEnvelope::Point& point : edited.points)
                if (rectangle->Contains({point.x, point.y})) point.flags |= Flag::Selected;
        });
    }
    drag.reset();
    Invalidate();
    return true;
}

// Changes a point that was found in the copy `seen`, unless the points have been replaced since.
void ZEnvelopeGraph::ChangePoint(const ZEnvelope& seen, int index,
                                 const std::function<void(ZEnvelope&)>& change) {
    Change([&](ZEnvelope& edited) {
        if (edited.loadCount == seen.loadCount && index < edited.points.Count()) change(edited);
    });
}

void ZEnvelopeGraph::OnDoubleClick(const ZGraphEditor& editor, Point mouse) {
    ZEnvelopePicture picture = GetPicture(editor);
    const ZEnvelope& seen = picture.envelope;
    drag.reset();
    lastMouse = mouse;

    if (const int i = picture.HitTestPoint(mouse);
        i >= 0 && ZIsFreePoint(seen.points[i]) && seen.points.Count() > minimumPointCount)
        return ChangePoint(seen, i, [i](ZEnvelope& edited) { edited.points.RemoveAt(i); });
    if (const int i = picture.HitTestHandle(mouse); IsUnlocked(seen, i))
        return ChangePoint(seen, i, [i](ZEnvelope& edited) { edited.points[i].cx = edited.points[i].c = 0; });
    if (const int i = picture.HitTestSmoothing(mouse); IsUnlocked(seen, i))
        return ChangePoint(
            seen, i, [i](ZEnvelope& edited) { edited.points[i].SmoothX1 = edited.points[i].SmoothX2 = 0; });

    Edit([&](ZEnvelope& edited) {
        edited.DeselectAll();
        const int index = AddPoint(edited, editor, mouse);
        if (index < 0) return;
        drag = Drag{DragMode::OnePoint, index, GetGeneration(edited)};
        drag->before = edited.points;
    });
    if (drag) ReportChange();
}

int ZEnvelopeGraph::AddPoint(ZEnvelope& edited, const ZGraphEditor& editor, Point pixel) const {
    if (edited.points.Count() >= maximumPointCount) return -1;
    return ZInsertEnvelopePoint(edited, ZEnvelopePointer(edited, editor, pixel, pixel).snapped);
}

void ZEnvelopeGraph::InsertPoint(const ZGraphEditor& editor, Point pixel) {
    Change([&](ZEnvelope& edited) { AddPoint(edited, editor, pixel); });
}

void ZEnvelopeGraph::DrawAt(const ZGraphEditor& editor, Point mouse, Point from) {
    Edit([&](ZEnvelope& edited) {
        ZDrawOnEnvelope(edited, editor, {edited, editor, mouse, from}, maximumPointCount);
    });
    lastMouse = mouse;
    ReportChange();
}

void ZEnvelopeGraph::EraseAt(const ZGraphEditor& editor, Point mouse, Point from) {
    bool erased = false;
    Edit([&](ZEnvelope& edited) {
        const int count = edited.points.Count();
        ZEraseOnEnvelope(edited, {edited, editor, mouse, from});
        erased = edited.points.Count() < count;
    });
    lastMouse = mouse;
    if (erased) ReportChange();
}

bool ZEnvelopeGraph::OnWheel(const ZGraphEditor& editor, const ZSystemEvent& event) {
    const ZEnvelopePicture picture = GetPicture(editor);
    const int index = picture.HitTestSmoothing({event.x, event.y});
    if (picture.envelope.DrawingMode || index < 0) return false;
    const double amount = SmoothingPerNotch * event.GetWheelNotches();
    ChangePoint(picture.envelope, index,
                [&](ZEnvelope& edited) { ZAddEnvelopeSmoothing(edited, index, amount); });
    return true;
}

// Handles both press and release, as a host that gets either would apply the key to its own selection.
bool ZEnvelopeGraph::OnKey(const ZSystemEvent& event) {
    const bool isDown = event.type == ZSystemEvent::KeyDown;
    if (event.keyCode == ZKey::Delete && CopyEnvelope().CountSelected() > 0) {
        if (isDown) return true;
        drag.reset();
        Change(&ZEnvelope::DeleteSelected);
        return true;
    }
    if (event.keyCode != 'A') return false;
    if (!isDown) return std::exchange(selectsAll, false);
    selectsAll = event.modifiers & ZModifier::Control;
    if (selectsAll) Edit(&ZEnvelope::SelectAll);
    return selectsAll;
}

void ZEnvelopeGraph::OpenMenu(ZGraphEditor& editor, Point mouse) {
    drag.reset();
    ZEnvelopePicture picture = GetPicture(editor);
    ZEnvelopeGraphMenu(editor, *this, picture.envelope, FindMenuSubject(picture, mouse)).ExecuteMenu(mouse);
}
