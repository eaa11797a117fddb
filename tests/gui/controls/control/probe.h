#pragma once

#include <string>
#include <vector>

#include "gui/raster/drawer.h"
#include "tests/support/counter.h"
#include "tests/support/gui_fixture.h"

// A plain block of colour at a place of its own, which notes the events that reach it.
class Probe : public ZControl {
public:
    Probe(ZControl* parentControl, const ZString& controlId, const ZRect& place)
        : ZControl(parentControl, controlId) {
        controlType = ZControlType::NoBackground;
        hoverHighlight = true;
        x = place.left;
        y = place.top;
        width = place.Width();
        height = place.Height();
    }

    bool OnEvent(const ZSystemEvent& event) override {
        events.push_back(event.type);
        if (const auto handler = onEvent; handler && handler(event)) return true;
        return ZControl::OnEvent(event);
    }
    void Draw(ZDrawer& drawer) override {
        ++paints;
        drawer.FillRectangle(ZRect::At({}, GetSize()), color, ZColorOp::Copy);
    }
    void PlaceCaret(Point) override { ++caretsPlaced; }
    uint8_t GetAdaptDirections() override { return BothDirections; }
    int Count(ZSystemEvent::Type type) const { return static_cast<int>(std::ranges::count(events, type)); }

    std::function<bool(const ZSystemEvent&)> onEvent;
    std::vector<ZSystemEvent::Type> events;
    ZColor color{200, 40, 40};
    int paints = 0;
    int caretsPlaced = 0;
};
