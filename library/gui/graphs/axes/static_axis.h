#pragma once

#include <memory>

#include "gui/controls/control.h"
#include "gui/graphs/axes/axis_renderer.h"

// The scale beside a meter. It lies down when it is wider than high.
class ZStaticAxis : public ZControl {
public:
    ZStaticAxis(ZControl* parentControl, const ZString& controlId, std::shared_ptr<ZAxisRenderer> marks);

    void Draw(ZDrawer& drawer) override;

    std::shared_ptr<ZAxisRenderer> renderer;
    int labelGap = 10;
    int tickLength = 2;
    bool drawTicks = true;
    bool flipSide = false;  // the meter is not below it or to its right, but above or to its left
};
