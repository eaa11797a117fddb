#include "gui/controls/layouts/layout_switch.h"

#include "gui/controls/layouts/layout_measures.h"

using namespace ZLayoutMeasures;

void ZLayoutSwitch::Show(ZControl* page, bool layOutAgain) {
    const auto goes = [page](const ZControl* other) { return other != page && other->IsOnFocusPath(); };
    const bool losesFocus = std::ranges::any_of(controls, goes);
    {
        const ZShownFlagGuard noLayoutInBetween(*ownerControl);
        for (ZControl* other : controls) other->SetVisible(other == page);
    }
    if (layOutAgain) ownerControl->UpdateLayout();
    if (losesFocus) (page ? page : ownerControl)->FocusNext();
}

ZRect ZLayoutSwitch::Arrange(ZControl&, const ZRect& rect) {
    const auto shown = std::ranges::find(controls, true, &ZControl::visible);
    if (shown == controls.end()) return rect;

    ZControl& page = **shown;
    ZRect cell = rect, rest = rect;
    if (page.layoutRatioX == 0) {
        const int right = rect.left + page.GetWidth() - 1;
        cell.right = std::min(rect.right, right);
        rest.left = std::min(rect.right, right + GetSpacing());
    }
    if (page.layoutRatioY == 0) {
        const int bottom = rect.top + page.GetHeight() - 1;
        cell.bottom = std::min(rect.bottom, bottom);
        rest.top = std::min(rect.bottom, bottom + GetSpacing());
    }
    page.PlaceClientControl(cell);
    return page.layoutRatioX > 0 && page.layoutRatioY > 0 ? ZRect() : rest;
}

void ZLayoutSwitch::ComputeSize(ZLayoutTotals& totals, SizeComputer computer) {
    int height = 0;
    for (const ZControl* page : controls) height = std::max(height, GetOuterSize(*page, ZAxis::Y, computer));
    for (ZControl* page : controls) {
        const int width =
            page->plastic ? GetPlasticSize(*page, ZAxis::X, height) : GetOuterSize(*page, ZAxis::X, computer);
        totals.inner.x = std::max(totals.inner.x, width);
    }
    totals.inner.y = std::max(totals.inner.y, height);
    totals.ClearGaps();
}

int ZLayoutSwitch::GetAdaptDirections() const {
    int directions = 0;
    for (ZControl* page : controls) directions |= page->GetAdaptDirections();
    return directions;
}
