#include "gui/controls/widgets/panel.h"

ZPanel::ZPanel(ZControl* parentControl, const ZString& controlId, bool framed)
    : ZControl(parentControl, controlId) {
    tabStop = false;
    passive = true;
    controlType = framed ? ZControlType::Panel : ZControlType::Empty;
    ApplyDefaultSize();
}

ZContainer::ZContainer(ZControl* parentControl, const ZString& controlId)
    : ZPanel(parentControl, controlId, false) {
    collectChildHelp = true;
}

ZSpacer::ZSpacer(ZControl* parentControl, const ZString& controlId, Size size)
    : ZControl(parentControl, controlId) {
    tabStop = false;
    passive = true;
    controlType = ZControlType::Empty;
    minimalClientWidth = size.x;
    minimalClientHeight = size.y;
    layoutRatioX = layoutRatioY = 0;
}
