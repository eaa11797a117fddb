#pragma once

#include "gui/inputs/values/dragged_value.h"

// A horizontal slider that shows its value as text. With a second value it edits an interval: the left
// button drags the lower limit, the right one the upper.
//
//     auto& depth = panel.Add<ZTracker>("Depth", std::make_unique<ZValuePercents>(&effect.depth, 0, 1));
//     depth.notifyEvent.AddHandler(this, &Editor::OnDepthChanged);
class ZTracker : public ZDraggedValue {
public:
    explicit ZTracker(ZControl* parentControl, const ZString& controlId = {}, ZValueHandle shownValue = {},
                      ZValueHandle upperValue = {});

    void SetSecondaryValue(ZValueHandle upperValue);

    uint8_t GetAdaptDirections() override { return Horizontal; }
    bool OnEvent(const ZSystemEvent& event) override;
    ZStdCursor GetCursor(int localX, int localY, ZCursor*& own) override;
    void DescribeUsage(ZXMLItem& item) override;

protected:
    // The position that the mouse points at during a drag: 0 to 1 on the slider, and beyond that outside it.
    virtual double GetPositionAt(const ZSystemEvent& event);

private:
    bool IsInEditZone(Point point);
    bool IsTextClick(const ZSystemEvent& event);
    void OnPress(const ZSystemEvent& event, Limit limit);
    void OnRelease(const ZSystemEvent& event, Limit limit);
    void OnMove(const ZSystemEvent& event);
    void MoveTo(const ZSystemEvent& event);
    void DescribeInterval(ZXMLItem& item) const;

    std::optional<Limit> followedLimit;  // which value the mouse drags
};
