#pragma once

#include "gui/inputs/values/dragged_value.h"

// A knob, which is turned by dragging up and down.
class ZRotator : public ZDraggedValue {
public:
    explicit ZRotator(ZControl* parentControl, const ZString& controlId = {}, ZValueHandle shownValue = {});

    bool OnEvent(const ZSystemEvent& event) override;
    void DescribeUsage(ZXMLItem& item) override;
};
