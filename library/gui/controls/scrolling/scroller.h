#pragma once

#include "gui/controls/control.h"

class ZContainer;
class ZLayoutCorner;
class ZScrollBar;

// Shows a part of a container that may be larger than itself. Put the controls into the container. In a
// direction without a bar nothing scrolls, and the scroller needs as much space as the container.
class ZScroller : public ZControl {
public:
    // `bars` is a combination of Directions.
    explicit ZScroller(ZControl* parentControl, const ZString& controlId = {}, uint8_t bars = BothDirections,
                       ZControlType type = ZControlType::Control);

    void LoadFromXml(const ZXMLItem& item) override;
    Size ComputeContentSize() override;
    uint8_t GetAdaptDirections() override { return BothDirections; }
    void UpdatePlacement() override;
    // Call this after the contents of the container have changed.
    void Refresh() override;
    bool OnEvent(const ZSystemEvent& event) override;

    ZScrollBar& horizontalBar;
    ZScrollBar& verticalBar;
    ZContainer& container;

protected:
    // The size that the container needs in a view of this size.
    virtual Size GetScrolledSize(Size view);

private:
    ZLayoutCorner& frame;
};
