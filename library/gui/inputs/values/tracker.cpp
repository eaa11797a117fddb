#include "gui/inputs/values/tracker.h"

#include "gui/controls/style.h"
#include "gui/controls/usage.h"

namespace {

constexpr int StepsPerNotch = 4;
constexpr const char* Introduction =
    "Tracker is a slider that does the work of a knob. It takes little room, can be set precisely, and "
    "always shows its value as text.";

}  // namespace

ZTracker::ZTracker(ZControl* parentControl, const ZString& controlId, ZValueHandle shownValue,
                   ZValueHandle upperValue)
    : ZDraggedValue(parentControl, controlId, std::move(shownValue), std::move(upperValue)) {
    controlType = ZControlType::Tracker;
    editZone = true;
    hoverHighlight = true;
    layoutRatioY = 0;
    ApplyDefaultSize();
}

void ZTracker::SetSecondaryValue(ZValueHandle upperValue) {
    maxValue = std::move(upperValue);
    Refresh();
}

bool ZTracker::OnEvent(const ZSystemEvent& event) {
    switch (event.type) {
        case ZSystemEvent::LeftDown:
            OnPress(event, Limit::Lower);
            return true;
        case ZSystemEvent::RightDown:
            OnPress(event, Limit::Upper);
            return true;
        case ZSystemEvent::MiddleDown:
            BeginStepping(event);
            return true;
        case ZSystemEvent::LeftUp:
            OnRelease(event, Limit::Lower);
            return true;
        case ZSystemEvent::RightUp:
            if (!maxValue && !IsStepping()) break;
            OnRelease(event, Limit::Upper);
            return true;
        case ZSystemEvent::MiddleUp:
            EndStepping();
            return true;
        case ZSystemEvent::MouseMove:
            if (!IsStepping() && !followedLimit) break;
            OnMove(event);
            return true;
        case ZSystemEvent::MouseWheel:
            StepValue(event.GetWheelNotches() * StepsPerNotch, GetLimit(event));
            return true;
        case ZSystemEvent::MouseLeave:
            followedLimit.reset();
            break;
        default:
            break;
    }
    return ZDraggedValue::OnEvent(event);
}

void ZTracker::OnPress(const ZSystemEvent& event, Limit limit) {
    if (event.modifiers & ZModifier::Control) return BeginStepping(event);
    if (IsTextClick(event)) return;
    if (limit == Limit::Upper && !maxValue) return ResetValues();
    followedLimit = limit;
    MoveTo(event);
}

void ZTracker::OnMove(const ZSystemEvent& event) {
    if (IsStepping())
        ContinueStepping(event, 1);
    else
        MoveTo(event);
}

void ZTracker::OnRelease(const ZSystemEvent& event, Limit limit) {
    const bool wasStepping = IsStepping();
    EndStepping();
    if (followedLimit) {
        MoveTo(event);
        followedLimit.reset();
    } else if (!wasStepping && IsTextClick(event)) {
        AskForText(limit);
    }
}

void ZTracker::MoveTo(const ZSystemEvent& event) {
    followedLimit = SetValueNormalized(GetPositionAt(event), *followedLimit);
}

double ZTracker::GetPositionAt(const ZSystemEvent& event) {
    return GetStyle().GetTrackerValueAt(*this, ToLocal(event).x);
}

bool ZTracker::IsInEditZone(Point point) {
    return textEditEnabled && GetStyle().GetTrackerValueButtonRect(*this).Contains(point);
}

bool ZTracker::IsTextClick(const ZSystemEvent& event) {
    return AsksForText(event.modifiers) || IsInEditZone(ToLocal(event));
}

ZStdCursor ZTracker::GetCursor(int localX, int localY, ZCursor*& own) {
    if (followedLimit) return ZStdCursor::Arrow;
    if (!IsStepping() && IsInEditZone({localX, localY})) return ZStdCursor::Link;
    return ZDraggedValue::GetCursor(localX, localY, own);
}

void ZTracker::DescribeUsage(ZXMLItem& item) {
    ZDraggedValue::DescribeUsage(item);
    ZDescribeControl(item, maxValue ? "Interval tracker" : "Tracker", Introduction);
    if (maxValue)
        DescribeInterval(item);
    else
        DescribeSingleValue(item);
}

void ZTracker::DescribeInterval(ZXMLItem& item) const {
    ZAddUsageLines(item,
                   {"<control>Click/drag using left mouse button</control> to change the bottom limit."});
    if (textEditEnabled)
        ZAddUsageLines(
            item, {"<control>Shift + left mouse button</control> lets you edit the bottom value as text."});
    ZAddUsageLines(item, {"<control>Click/drag using right mouse button</control> to change the top limit."});
    if (textEditEnabled)
        ZAddUsageLines(
            item, {"<control>Shift + right mouse button</control> lets you edit the top value as text."});
    ZAddUsageLines(
        item, {"<control>Mouse wheel</control>, <control>arrow keys</control> and vertical drag using "
               "<control>middle mouse button</control> or using <control>left mouse button while holding "
               "Ctrl</control> modify the bottom limit more accurately.",
               "<control>Home key</control> configures minimal possible value, conversely <control>End "
               "key</control> sets the maximal one to the bottom limit. Hold <control>Alt key</control> to "
               "apply these keys to the top limit."});
}
