#pragma once

#include "gui/controls/layouts/layout.h"

// Controls side by side in one row or column. Those with a layout ratio share the length that the others
// leave; hidden ones take no space.
class ZLayoutSideBase : public ZLayout {
public:
    void LoadControlAttributes(ZControl* control, const ZXMLItem& element) override;

protected:
    ZLayoutSideBase(ZControl* owner, ZAxis direction) : ZLayout(owner), along(direction) {}

    struct Lengths {
        int fixed = 0;  // includes the spacing after every control
        int ratios = 0;
        int plasticWithRatio = 0;
    };

    bool HasVisibleControl() const;
    // The thickness of the thickest control.
    int GetThickness(SizeComputer computer) const;
    // Also gives the plastic controls the length that they need at this thickness.
    Lengths Measure(int thickness, SizeComputer computer);
    // The length at which every control gets at least its size.
    int GetExtent(const Lengths& lengths, SizeComputer computer) const;
    void Place(const ZRect& strip);

    const ZAxis along;
};

// Docks its controls at one side, in a strip as thick as the thickest of them.
class ZLayoutSide : public ZLayoutSideBase {
public:
    enum class Side { Left, Top, Right, Bottom };

    ZLayoutSide(ZControl* owner, Side side);

    ZRect Arrange(ZControl& owner, const ZRect& rect) override;
    void ComputeMinimalSize(ZControl& owner, ZLayoutTotals& totals) override;
    int GetAdaptDirections() const override;

private:
    void ComputeSize(ZLayoutTotals& totals, SizeComputer computer) override;
    void FitSinglePlasticControl(int length);

    const bool atFarSide;  // right or bottom
};

class ZLayoutLeft : public ZLayoutSide {
public:
    explicit ZLayoutLeft(ZControl* owner) : ZLayoutSide(owner, Side::Left) {}
};

class ZLayoutTop : public ZLayoutSide {
public:
    explicit ZLayoutTop(ZControl* owner) : ZLayoutSide(owner, Side::Top) {}
};

class ZLayoutRight : public ZLayoutSide {
public:
    explicit ZLayoutRight(ZControl* owner) : ZLayoutSide(owner, Side::Right) {}
};

class ZLayoutBottom : public ZLayoutSide {
public:
    explicit ZLayoutBottom(ZControl* owner) : ZLayoutSide(owner, Side::Bottom) {}
};

// Fills the whole rectangle with its controls. It leaves no space, so it must be its owner's last layout.
class ZLayoutClient : public ZLayoutSideBase {
public:
    ZLayoutClient(ZControl* owner, ZAxis direction) : ZLayoutSideBase(owner, direction) {}

    ZRect Arrange(ZControl& owner, const ZRect& rect) override;
    int GetAdaptDirections() const override;

private:
    void ComputeSize(ZLayoutTotals& totals, SizeComputer computer) override;
};

class ZLayoutHorizontal : public ZLayoutClient {
public:
    explicit ZLayoutHorizontal(ZControl* owner) : ZLayoutClient(owner, ZAxis::X) {}
};

class ZLayoutVertical : public ZLayoutClient {
public:
    explicit ZLayoutVertical(ZControl* owner) : ZLayoutClient(owner, ZAxis::Y) {}
};
