#pragma once

#include "gui/controls/layouts/layout.h"

// Pages that lie over each other: it places the first visible one, and is large enough for each of them.
class ZLayoutSwitch : public ZLayout {
public:
    explicit ZLayoutSwitch(ZControl* owner) : ZLayout(owner) {}

    // Hides all other pages; null hides all.
    void Show(ZControl* page, bool layOutAgain = true);

    ZRect Arrange(ZControl& owner, const ZRect& rect) override;
    int GetAdaptDirections() const override;

private:
    void ComputeSize(ZLayoutTotals& totals, SizeComputer computer) override;
};
