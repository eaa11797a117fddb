#pragma once

#include "gui/controls/control.h"

// A square with the corners A to D and a handle that the user drags across it. Every move notifies at once.
class ZMorphPad final : public ZControl {
public:
    // From 0, 0 at A to 1, 1 at D.
    using Position = ZVector2DT<double>;

    ZMorphPad(ZControl* parentControl, const ZString& controlId, Position start);

    Position GetPosition() const { return position; }
    Point GetHandleCentre() const;

    uint8_t GetAdaptDirections() override { return BothDirections; }
    void Draw(ZDrawer& drawer) override;
    bool OnEvent(const ZSystemEvent& event) override;
    ZStdCursor GetCursor(int localX, int localY, ZCursor*& own) override;

private:
    int GetHandleRadius() const { return ScaleX(8); }
    // Where the handle's centre can be.
    ZRect GetArea() const;
    bool IsOnHandle(Point point) const;
    void MoveHandleTo(Point centre);

    void DrawGuides(ZDrawer& drawer) const;
    void DrawCorners(ZDrawer& drawer) const;
    void DrawHandle(ZDrawer& drawer) const;

    Position position;
    std::optional<Point> grab;  // from the handle's centre to the mouse, while it is dragged
};
