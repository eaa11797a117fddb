#pragma once

#include "gui/graphs/graph.h"
#include "values/value_ref.h"

class ZButton;

// A bar of segments, like an LED meter; `ranges` say which are lit. Horizontal when it is wider than high.
//
//     level.to = std::sqrt(amplitude);  // or bound once: level.to = &effect.level;
//     meter.ranges = {&level};
//     meter.Refresh();                  // repaints only when other segments are lit now
class ZBarMeter : public ZControl {
public:
    // A stretch of the bar in one colour.
    struct Span {
        double from;
        double to;
        ZGraphColor color;
    };
    // With `from` equal to `to` it lights one segment.
    struct Range {
        virtual ~Range() = default;
        virtual ZList<Span> GetSpans() const = 0;

        ZValueRef<double> from;
        ZValueRef<double> to;
    };
    struct RangeColor : Range {
        ZList<Span> GetSpans() const override { return {{from.Get(), to.Get(), color}}; }

        ZGraphColor color;
    };
    struct Range2Colors : Range {
        ZList<Span> GetSpans() const override;

        ZGraphColor lowColor;
        ZGraphColor highColor = {ZStdColor::Red};
        double split = 0.5;
    };

    enum class TextButton { None, Below, Right };

    ZBarMeter(ZControl* parentControl, const ZString& controlId, TextButton button = TextButton::None);

    Size ComputeContentSize() override { return {10, 10}; }
    void Draw(ZDrawer& drawer) override;
    void Refresh() override;

    ZList<const Range*> ranges;  // not owned; later ones are drawn on top
    ZGraphRange scale;
    int pitch = 4;  // from one segment to the next, at 100 %
    ZButton* textButton = nullptr;
    ZEvent<ZOnNotifyParams> textClickEvent;

private:
    struct Segments {
        int first = 0;
        int last = -1;
        bool operator==(const Segments&) const = default;
    };
    int GetStep();
    Segments FindSegments(double from, double to);
    ZList<Segments> FindLitSegments();
    void DrawSegments(ZDrawer& drawer, Segments segments, ZColor color);

    ZList<Segments> lit;
};
