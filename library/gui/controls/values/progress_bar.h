#pragma once

#include "gui/controls/control.h"

// Shows how far a position has come on its way from a minimum to a maximum. The style draws the bar, the
// control the percentage.
class ZProgressBar : public ZControl {
public:
    explicit ZProgressBar(ZControl* parentControl, const ZString& controlId = {}, double from = 0,
                          double to = 100);

    double GetPosition() const { return position; }
    void SetPosition(double newPosition);
    // 0 at the minimum, 1 at the maximum, and not clamped to that range.
    double ToFraction(double number) const;
    double GetProgress() const { return ToFraction(position); }

    void LoadFromXml(const ZXMLItem& item) override;
    uint8_t GetAdaptDirections() override { return Horizontal; }
    void Draw(ZDrawer& drawer) override;
    void DescribeUsage(ZXMLItem& item) override;
    bool HasOwnUsageHelp() const override { return true; }

    double minimum;
    double maximum;

private:
    double position;
};
