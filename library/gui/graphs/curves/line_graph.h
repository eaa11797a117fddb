#pragma once

#include "gui/graphs/graph.h"
#include "values/value_ref.h"

// A vertical line that the user drags to set a value in the graph's x range. Without a value there is no
// line.
class ZLineGraphVertical : public ZGraphWithRanges {
public:
    void Draw(ZGraphEditor& editor, ZDrawer& drawer) override;
    bool OnEvent(ZGraphEditor& editor, const ZSystemEvent& event) override;
    std::optional<ZStdCursor> GetCursor(ZGraphEditor& editor, Point mouse, uint8_t modifiers) override;

    std::optional<ZValueRef<double>> value;
    bool wide = false;
    ZEvent<ZOnNotifyParams> changeEvent;

private:
    bool HitTest(const ZGraphEditor& editor, int pixel) const;

    bool dragging = false;
};

// A vertical line at a frequency from 20 Hz to 20 kHz, whose log10 is the value.
class ZLineGraphVerticalLogFrequency : public ZLineGraphVertical {
public:
    ZLineGraphVerticalLogFrequency();
};
