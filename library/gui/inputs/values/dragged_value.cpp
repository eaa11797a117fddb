#include "gui/inputs/values/dragged_value.h"

#include "gui/controls/usage.h"
#include "gui/inputs/boxes/ask_for_text.h"

bool ZDraggedValue::OnEvent(const ZSystemEvent& event) {
    // During a drag, MouseLeave means that the capture was lost: no button release will follow.
    if (event.type == ZSystemEvent::MouseLeave) EndStepping();
    return OnValueKey(event) || ZControlValue::OnEvent(event);
}

bool ZDraggedValue::OnValueKey(const ZSystemEvent& event) {
    const bool isDown = event.type == ZSystemEvent::KeyDown;
    if (!isDown && event.type != ZSystemEvent::KeyUp) return false;
    switch (event.keyCode) {
        case ZKey::Home:
        case ZKey::End:
            if (isDown) SetValueNormalized(event.keyCode == ZKey::End ? 1 : 0, GetLimit(event));
            return true;
        case ZKey::Up:
        case ZKey::Right:
            if (isDown) StepValue(1, GetLimit(event));
            return true;
        case ZKey::Down:
        case ZKey::Left:
            if (isDown) StepValue(-1, GetLimit(event));
            return true;
        default:
            return false;
    }
}

ZStdCursor ZDraggedValue::GetCursor(int localX, int localY, ZCursor*& own) {
    if (AsksForText(GetKeyModifiers())) return ZStdCursor::Link;
    return IsStepping() ? ZStdCursor::Hollow : ZControlValue::GetCursor(localX, localY, own);
}

ZControlValue::Limit ZDraggedValue::GetLimit(const ZSystemEvent& event) const {
    return maxValue && (event.modifiers & ZModifier::Alt) ? Limit::Upper : Limit::Lower;
}

void ZDraggedValue::AskForText(Limit limit) {
    const ZValueHandle& asked = GetHandle(limit);
    if (!asked) return;
    const std::weak_ptr<ZValue> watched = asked.Watch();
    const ZString shown = asked->GetDisplayText();
    ZString text = shown;
    if (!ZAskForText(ZTranslate("Enter new value"), text, true, this) || watched.expired()) return;
    // The text is rounded, so setting it unchanged would alter the value.
    if (text != shown && asked->SetFromDisplayText(text)) OnEdited();
}

void ZDraggedValue::ContinueStepping(const ZSystemEvent& event, int stepsPerPixel) {
    const Point point = ToLocal(event);
    if (point == *anchor) return;
    steppedLimit = StepValue(stepsPerPixel * (anchor->y - point.y), steppedLimit);
    if (!SetCursorPosition(anchor->x, anchor->y)) anchor = point;
}

void ZDraggedValue::DescribeSingleValue(ZXMLItem& item) const {
    ZAddUsageLines(
        item, {"<control>Click/drag using left mouse button</control> to change the value.",
               "<control>Right mouse button</control> selects default value.",
               "<control>Mouse wheel</control>, <control>arrow keys</control> and vertical drag using "
               "<control>middle mouse button</control> or using <control>left mouse button while holding "
               "Ctrl</control> modify the value more accurately.",
               "<control>Home key</control> configures minimal possible value, conversely <control>end "
               "key</control> sets the maximal one."});
    if (textEditEnabled)
        ZAddUsageLines(item,
                       {"<control>Shift + left mouse button</control> lets you edit the value as text."});
}
