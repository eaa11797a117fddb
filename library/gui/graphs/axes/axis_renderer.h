#pragma once

#include "core/content/content.h"
#include "core/list.h"
#include "gui/graphs/graph_transform.h"

class ZDrawer;

// The marks of an axis as they are placed along a strip of pixels.
struct ZAxisLayout {
    struct Line {
        double pixel;
        double value;
    };
    struct Mark : Line {
        ZContent label;
        ZRect rect;
    };

    ZList<Mark> marks;  // in ascending order of their values
    ZList<Line> minorLines;
    bool hasMinorLines = false;  // else the one who draws divides the space between marks
};

// Knows the marks of an axis that runs from 0 to 1, and places as many of their labels as there is room for.
class ZAxisRenderer {
public:
    enum class Orientation { Horizontal, Vertical };

    // Labels keep the gap between them, in pixels.
    ZAxisLayout Layout(ZDrawer& drawer, const ZRect& strip, Orientation orientation, ZGraphRange view = {},
                       int gap = 10) const;

protected:
    struct Item {
        double value;
        ZContent label;
        ZList<double> subValues = {};  // of lines without a label up to the next mark
    };
    // With minor lines, marks whose label finds no room still get a line.
    explicit ZAxisRenderer(bool withMinorLines) : hasMinorLines(withMinorLines) {}

    ZList<Item> items;  // in ascending order

private:
    bool hasMinorLines;
};

// Every 6 dB up to a maximum, on an axis of the amplitude's square root.
class ZAxisRendererVolumedB : public ZAxisRenderer {
public:
    explicit ZAxisRendererVolumedB(int maximumdB = 0) : ZAxisRendererVolumedB(maximumdB, 0.5) {}

protected:
    ZAxisRendererVolumedB(int maximumdB, double exponent);
};

// Decibels on an axis of the amplitude itself.
class ZAxisRendererVolumedBLinear : public ZAxisRendererVolumedB {
public:
    explicit ZAxisRendererVolumedBLinear(int maximumdB = 0) : ZAxisRendererVolumedB(maximumdB, 1) {}
};

// Whole decibels on an axis of decibels. 0 is among them when it lies in the range.
class ZAxisRendererVolumedBValues : public ZAxisRenderer {
public:
    ZAxisRendererVolumedBValues(double minimum, double maximum, int step, bool withUnit = true)
        : ZAxisRenderer(false) {
        Build(minimum, maximum, step, withUnit);
    }
    void Build(double minimum, double maximum, int step, bool withUnit = true);
};

// 20 Hz to 20 kHz on an axis of log10 of the frequency.
class ZAxisRendererFrequencyLog : public ZAxisRenderer {
public:
    static constexpr ZGraphRange Audible = {1.3010299956639813, 4.301029995663981};

    explicit ZAxisRendererFrequencyLog(ZGraphRange range = Audible);
};
