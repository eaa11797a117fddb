#pragma once

#include "core/threads/synchronizer.h"
#include "gui/graphs/graph.h"

// Points that the user drags, such as the bands of an equalizer. A point may have a width, shown as a bar to
// both sides, and a vertical value, shown as a handle above or below. The owner keeps the points, and derives
// from this class to give access to them.
class ZPullPointGraph : public ZGraphWithRanges {
public:
    struct PullPoint {
        double x = 0;
        double y = 0;
        bool enabled = true;
        std::optional<double> width = {};     // 0 … 1
        std::optional<double> vertical = {};  // in VerticalRange
    };
    static constexpr ZGraphRange VerticalRange = {-24, 24};

    void Draw(ZGraphEditor& editor, ZDrawer& drawer) override;
    bool OnEvent(ZGraphEditor& editor, const ZSystemEvent& event) override;
    std::optional<ZStdCursor> GetCursor(ZGraphEditor& editor, Point mouse, uint8_t modifiers) override;
    void DescribeUsage(ZXMLItem& usage) override;

    ZSynchronizer* lock = nullptr;             // guards the points and the selection
    int* selection = nullptr;                  // gets the index of the point that is held, −1 afterwards
    double defaultWidth = 0.8746168546108518;  // after a double click or a right click on the bar
    bool liveChanges = true;                   // when off, a drag is reported only at its end
    bool verticalHandles = false;
    bool handleAbove = true;
    bool handleBelow = true;
    // The events are posted with the index of the point.
    ZEvent<ZOnItemParams<int>> changeEvent;
    ZEvent<ZOnItemParams<int>> rightClickEvent;

protected:
    // Access to the points. These functions are called under the lock.
    virtual int GetPointCount() const = 0;
    virtual PullPoint GetPoint(int index) const = 0;
    // The new point is clamped to the ranges, and has a width or vertical value only if the old one had.
    virtual void SetPoint(int index, const PullPoint& point) = 0;
    // Resets a point to its defaults, before a double click into the empty area enables it again.
    virtual void ResetPoint(int /*index*/) {}

    // Without a picture, a point is a numbered disc. A colour with alpha 0 means the default colour.
    virtual const ZBitmap* GetPointImage(int /*index*/) const { return nullptr; }
    virtual ZColor GetPointColor(int /*index*/) const { return {0, 0, 0, 0}; }
    // The texts of the hints beside the mouse while a point or a handle is dragged.
    virtual ZString GetPointText(const ZGraphEditor& editor, const PullPoint& point) const;
    virtual ZString GetWidthText(double width) const;
    virtual ZString GetVerticalText(double vertical) const;

private:
    enum class Part { None, Centre, Width, Vertical };
    struct Hit {
        Part part = Part::None;
        int index = -1;
    };

    ZList<PullPoint> CopyPoints() const;
    const ZBitmap* FindImage(int index) const;
    int GetRadius(int index) const;
    Hit HitTest(const ZGraphEditor& editor, Point mouse) const;
    Hit FindDragged(const ZGraphEditor& editor, Point mouse) const;
    bool IsOnHandle(Part part, const PullPoint& point, Point offset, int radius) const;
    template <typename Change>
    void ChangePoint(int index, Change change);
    void Select(int index);
    void ReportChange(int index);

    bool BeginDrag(const ZGraphEditor& editor, Point mouse);
    bool Drag(ZGraphEditor& editor, Point mouse, uint8_t modifiers);
    bool EndDrag();
    bool OnRightClick(const ZGraphEditor& editor, Point mouse);
    bool OnDoubleClick(const ZGraphEditor& editor, Point mouse);
    bool OnWheel(const ZGraphEditor& editor, const ZSystemEvent& event);
    void ResetHandle(Hit hit);
    bool BringBackNearest(PointF place, Point mouse);

    void DrawPoint(ZDrawer& drawer, int index, const PullPoint& point, Point centre, const ZRect& plot) const;
    void DrawVerticalHandles(ZDrawer& drawer, double vertical, Point centre, int radius, ZColor paint) const;

    Hit dragged;
    bool grabbedLeft = false;  // the width bar is dragged by its left end
    Point lastMouse;
    int rightPressed = -1;
    int unreported = -1;  // the point that has changed while liveChanges is off
};
