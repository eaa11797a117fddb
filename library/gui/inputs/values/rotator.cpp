#include "gui/inputs/values/rotator.h"

#include "gui/controls/usage.h"

ZRotator::ZRotator(ZControl* parentControl, const ZString& controlId, ZValueHandle shownValue)
    : ZDraggedValue(parentControl, controlId, std::move(shownValue)) {
    controlType = ZControlType::Rotator;
    layoutRatioX = layoutRatioY = 0;
    ApplyDefaultSize();
}

bool ZRotator::OnEvent(const ZSystemEvent& event) {
    switch (event.type) {
        case ZSystemEvent::LeftDown:
            if (!AsksForText(event.modifiers)) BeginStepping(event);
            return true;
        case ZSystemEvent::RightDown:
            ResetValues();
            return true;
        case ZSystemEvent::LeftUp:
            EndStepping();
            if (AsksForText(event.modifiers)) AskForText(Limit::Lower);
            return true;
        case ZSystemEvent::MouseMove: {
            if (!IsStepping()) break;
            const bool isFine = event.modifiers & (ZModifier::Control | ZModifier::MiddleButton);
            ContinueStepping(event, isFine ? 1 : 4);
            return true;
        }
        case ZSystemEvent::MouseWheel:
            StepValue(event.GetWheelNotches());
            return true;
        default:
            break;
    }
    return ZDraggedValue::OnEvent(event);
}

void ZRotator::DescribeUsage(ZXMLItem& item) {
    ZDraggedValue::DescribeUsage(item);
    ZDescribeControl(item, "Knob", "Knob is an alternative to trackers, which simulates physical knobs.");
    DescribeSingleValue(item);
}
