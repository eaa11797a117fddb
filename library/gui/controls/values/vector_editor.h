#pragma once

#include "gui/controls/control.h"
#include "values/value_ref.h"

// A circle with a needle that the user turns with the mouse. The value is a vector of length 1, or 0; it
// lives in the control or in a variable that only the GUI thread uses.
class ZVector2DEditor : public ZControl {
public:
    using Vector = ZVector2DT<double>;

    explicit ZVector2DEditor(ZControl* parentControl, const ZString& controlId = {},
                             const ZValueRef<Vector>& source = {});

    Vector GetValue() const { return reference.target ? *reference.target : reference.own; }
    // A vector is copied, the address of one is bound, and {} binds the control's own again. Never notifies.
    void SetValue(const ZValueRef<Vector>& source);
    // Turns the needle to a point of the window, as the user does.
    void SetFromPoint(int windowX, int windowY);

    void LoadFromXml(const ZXMLItem& item) override;
    Size ComputeContentSize() override;
    void Draw(ZDrawer& drawer) override;
    bool OnEvent(const ZSystemEvent& event) override;
    void DescribeUsage(ZXMLItem& item) override;
    bool SaveState(ZXMLItem& item) override;
    void LoadState(const ZXMLItem& item) override;

    bool yUp = false;  // the vector's y grows upwards

private:
    void Write(Vector direction);
    Point GetCentre() const { return {(bounds.left + bounds.right) / 2, (bounds.top + bounds.bottom) / 2}; }

    ZValueRef<Vector> reference;
};

// "x,y" or "x;y". What is missing is 0.
ZVector2DT<double> ParseVector2D(const ZString& text);
