#pragma once

#include <memory>

#include "gui/controls/control.h"
#include "gui/graphs/axes/axis_renderer.h"

// The scale beside a meter. Horizontal when it is wider than high.
class ZStaticAxis : public ZControl {
public:
    ZStaticAxis(ZControl* parentControl, const ZString& controlId, std::shared_ptr<ZAxisRenderer> marks);

    void Draw(ZDrawer& drawer) override;

    std::shared_ptr<ZAxisRenderer> renderer;
    int labelGap = 10;
    int tickLength = 2;
    bool drawTicks = true;
    bool flipSide = false;  // the meter is above or to the left, not below or to the right
};
