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
    bool hasMinorLines = false;  // without them, the grid divides the space between marks
};

// Knows the marks of an axis that runs from 0 to 1, and places as many of their labels as there is room for.
class ZAxisRenderer {
public:
    enum class Orientation { Horizontal, Vertical };

    // `gap` is the least distance between two labels, in pixels.
    ZAxisLayout Layout(ZDrawer& drawer, const ZRect& strip, Orientation orientation, ZGraphRange view = {},
                       int gap = 10) const;

protected:
    struct Item {
        double value;
        ZContent label;
        ZList<double> subValues = {};  // of the minor lines up to the next mark
    };
    // With minor lines, a mark whose label does not fit still gets a line.
    explicit ZAxisRenderer(bool withMinorLines) : hasMinorLines(withMinorLines) {}

    ZList<Item> items;  // in ascending order

private:
    bool hasMinorLines;
};

// Marks every 6 dB up to a maximum, on an axis that is linear in the square root of the amplitude.
class ZAxisRendererVolumedB : public ZAxisRenderer {
public:
    explicit ZAxisRendererVolumedB(int maximumdB = 0) : ZAxisRendererVolumedB(maximumdB, 0.5) {}

protected:
    ZAxisRendererVolumedB(int maximumdB, double exponent);
};

// The same marks on an axis that is linear in the amplitude.
class ZAxisRendererVolumedBLinear : public ZAxisRendererVolumedB {
public:
    explicit ZAxisRendererVolumedBLinear(int maximumdB = 0) : ZAxisRendererVolumedB(maximumdB, 1) {}
};

// Marks whole decibels on an axis that is linear in decibels. 0 dB is marked if it lies in the range.
class ZAxisRendererVolumedBValues : public ZAxisRenderer {
public:
    ZAxisRendererVolumedBValues(double minimum, double maximum, int step, bool withUnit = true)
        : ZAxisRenderer(false) {
        Build(minimum, maximum, step, withUnit);
    }
    void Build(double minimum, double maximum, int step, bool withUnit = true);
};

// Marks from 20 Hz to 20 kHz on an axis that is linear in log10 of the frequency.
class ZAxisRendererFrequencyLog : public ZAxisRenderer {
public:
    static constexpr ZGraphRange Audible = {1.3010299956639813, 4.301029995663981};

    explicit ZAxisRendererFrequencyLog(ZGraphRange range = Audible);
};
