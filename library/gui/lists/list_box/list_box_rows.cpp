// The layout of a list box's rows, its scrolling and its drawing.

#include "gui/controls/content/content_drawing.h"
#include "gui/controls/scrolling/scroll_bar.h"
#include "gui/lists/list_box/list_box_base.h"
#include "gui/lists/row_drawing.h"

int ZListItem::MeasureHeight(ZDrawer& drawer, int width) const {
    return width > 0 ? ZComputeContentHeight(GetContent(), drawer, width)
                     : ZComputeContentSize(GetContent(), drawer).y;
}

// ---- Sizes

void ZListBoxBase::SetItemHeight(int newHeight) {
    if (newHeight != 0) newHeight = ZLimitRowHeight(newHeight);
    if (std::exchange(itemHeight, newHeight) != newHeight) RefreshIfShown();
}

int ZListBoxBase::GetItemHeight() const {
    if (fittedItemHeight) return fittedItemHeight;
    return itemHeight ? std::max(ScaleY(itemHeight), 1) : 0;
}

void ZListBoxBase::SetColumnCount(int count) {
    wantedColumnCount = std::max(ZLimitRowCount(count), 1);
    if (std::exchange(columnCount, wantedColumnCount) != wantedColumnCount) RefreshIfShown();
}

void ZListBoxBase::SetComputeColumnCount(bool on) {
    if (std::exchange(computeColumnCount, on) != on) RefreshIfShown();
}

int ZListBoxBase::GetCheckColumnWidth() const {
    return GetStyle().GetMetric(ZStdMetric::ListBoxItemCheckBoxSize) + 2 * itemMargin;
}

ZControl::Size ZListBoxBase::ComputeContentSize() {
    // Not columnCount, which may itself follow from the width: then the list could never get narrower again.
    return {GetCheckColumnWidth() * wantedColumnCount, GetItemHeight() * minVisibleRows};
}

void ZListBoxBase::UpdatePlacement() {
    ZControl::UpdatePlacement();
    Refresh();
}

int ZListBoxBase::MeasureItemHeight(int index) {
    if (!IsValidIndex(index)) return 0;
    const ZRect content = ZInsetRow(GetContentRectInRow({0, 0, columnWidth - 1, 0}, index));
    return std::max(ItemAt(index).MeasureHeight(*ZControlDrawerGuard(*this), content.Width()), 1);
}

// ---- Places

ZListBoxBase::View ZListBoxBase::LayOutMeasuredRows(int first) {
    View view;
    int column = 0;
    int top = bounds.top;
    for (int index = first; index < GetItemCount(); ++index) {
        const int rowHeight = MeasureItemHeight(index);
        const auto fits = [&] { return top + rowHeight - 1 <= bounds.bottom; };
        if (!fits() && top > bounds.top && column < columnCount - 1) {
            ++column;
            top = bounds.top;
        }
        const int left = bounds.left + column * columnWidth;
        view.rects.Add({left, top, left + columnWidth - 1, top + rowHeight - 1});
        if (!fits() && column == columnCount - 1) break;
        ++view.wholeCount;
        top += rowHeight;
    }
    return view;
}

ZRect ZListBoxBase::GetItemRect(int index) {
    const int place = index - firstVisible;
    if (!IsValidIndex(index) || place < 0 || place >= visibleCount || fullyVisibleCount == 0) return {};
    if (!HasFixedRows()) {
        const View view = LayOutMeasuredRows(firstVisible);
        return place < view.rects.Count() ? view.rects[place] : ZRect();
    }
    const int left = bounds.left + place % columnCount * columnWidth;
    const int top = bounds.top + place / columnCount * GetItemHeight();
    return {left, top, left + columnWidth - 1, top + GetItemHeight() - 1};
}

ZRect ZListBoxBase::GetCheckBoxRect(int index) {
    const ZRect row = GetItemRect(index);
    return row.IsEmpty() ? row : GetCheckBoxRectInRow(row);
}

ZRect ZListBoxBase::GetCheckBoxRectInRow(const ZRect& row) const {
    const int size = GetStyle().GetMetric(ZStdMetric::ListBoxItemCheckBoxSize);
    return ZPlaceCheckBox(row, row.left + itemMargin, size);
}

// The part of the row after the check box.
ZRect ZListBoxBase::GetContentRectInRow(ZRect row, int index) const {
    if (ShowsCheckBox(index)) row.left = GetCheckBoxRectInRow(row).right + itemMargin;
    return row;
}

int ZListBoxBase::GetIndexAt(int localX, int localY) {
    if (items->IsEmpty()) return -1;
    const int column = std::clamp((localX - bounds.left) / columnWidth, 0, columnCount - 1);
    const int place = HasFixedRows() ? (localY - bounds.top) / GetItemHeight() * columnCount + column
                                     : GetMeasuredPlaceAt(column, localY);
    return std::clamp(firstVisible + place, 0, GetItemCount() - 1);
}

bool ZListBoxBase::IsOnItem(const ZOnClickParams& click) {
    const Point point{click.x - originX, click.y - originY};
    const int index = GetIndexAt(point.x, point.y);
    // A click on a check box does not select its item.
    return GetItemRect(index).Contains(point) && !IsOnCheckBox(index, point);
}

int ZListBoxBase::GetMeasuredPlaceAt(int column, int localY) {
    // Above and below the list, where a drag may be, all rows count as high as the first visible one.
    const int rowHeight = std::max(MeasureItemHeight(firstVisible), 1);
    if (localY < bounds.top) return (localY - bounds.top) / rowHeight;
    if (localY > bounds.bottom) return (localY - bounds.bottom) / rowHeight + visibleCount;

    const int left = bounds.left + column * columnWidth;
    const auto isBefore = [&](const ZRect& row) {
        return row.left < left || (row.left == left && row.bottom < localY);
    };
    return static_cast<int>(std::ranges::count_if(LayOutMeasuredRows(firstVisible).rects, isBefore));
}

// ---- Scrolling

void ZListBoxBase::CountFixedRows() {
    const int available = std::max(bounds.Height(), 0);
    fullyVisibleCount = available / GetItemHeight() * columnCount;
    visibleCount = fullyVisibleCount + (available % GetItemHeight() ? columnCount : 0);
}

void ZListBoxBase::CountMeasuredRows() {
    const auto showsAllFrom = [this](int first, const View& view) {
        return first + view.wholeCount == GetItemCount();
    };
    View view = LayOutMeasuredRows(firstVisible);
    // Scrolls back while there is space below the last item.
    while (firstVisible > 0 && showsAllFrom(firstVisible, view)) {
        View earlier = LayOutMeasuredRows(firstVisible - 1);
        if (!showsAllFrom(firstVisible - 1, earlier)) break;
        view = std::move(earlier);
        --firstVisible;
    }
    fullyVisibleCount = std::max(view.wholeCount, 1);
    visibleCount = view.rects.Count();
}

void ZListBoxBase::UpdateScrollRange() {
    const int count = GetItemCount();
    if (count == 0) {
        firstVisible = visibleCount = fullyVisibleCount = 0;
        return scrollBar.SetRange(0, 0, 0, 1);
    }
    firstVisible = std::min(firstVisible, count - 1);
    if (HasFixedRows())
        CountFixedRows();
    else
        CountMeasuredRows();

    // An incomplete last row counts as a full one.
    const int step = GetRowStep();
    const int places = (count + step - 1) / step * step;
    scrollBar.SetRange(0, places - 1, firstVisible / step * step, fullyVisibleCount);
    scrollBar.increase = step;
    firstVisible = scrollBar.GetPosition();
}

void ZListBoxBase::SetFirstVisible(int index) {
    if (items->IsEmpty()) return;
    const int step = GetRowStep();
    const int lastPage = std::min(GetItemCount() - fullyVisibleCount + step - 1, GetItemCount() - 1);
    index = std::max(std::min(index, lastPage), 0) / step * step;
    if (index == firstVisible) return;
    firstVisible = index;
    UpdateScrollRange();
    Invalidate();
    Post(onScroll);
}

void ZListBoxBase::MakeItemVisible(int index) {
    if (items->IsEmpty()) return;
    index = std::clamp(index, 0, GetItemCount() - 1);
    if (index < firstVisible || fullyVisibleCount == 0) return SetFirstVisible(index);

    const auto isBelow = [&] { return index >= firstVisible + fullyVisibleCount; };
    if (isBelow()) SetFirstVisible(index - fullyVisibleCount + 1);
    // The rows that come into view may be taller, so that fewer of them fit.
    for (int before = -1; isBelow() && firstVisible > before;) {
        before = firstVisible;
        SetFirstVisible(firstVisible + GetRowStep());
    }
}

// ---- Drawing

void ZListBoxBase::Draw(ZDrawer& drawer) {
    const ZDrawerClipGuard area(drawer, bounds);
    const View measured = HasFixedRows() ? View() : LayOutMeasuredRows(firstVisible);
    for (int place = 0; place < visibleCount && IsValidIndex(firstVisible + place); ++place) {
        const int index = firstVisible + place;
        const ZRect row = place < measured.rects.Count() ? measured.rects[place] : GetItemRect(index);
        const ZDrawerClipGuard clip(drawer, row);
        if (!drawer.GetClipRect().IsEmpty()) DrawItem(drawer, row, index);
    }
}

void ZListBoxBase::DrawItem(ZDrawer& drawer, const ZRect& rect, int index) {
    const ZListItem& item = ItemAt(index);
    const ZRowPainter painter(*this, drawer, item);
    const bool isCurrent = index == current;
    painter.DrawBackground(rect, item.selected || (isCurrent && !multiSelect), isCurrent);

    if (ShowsCheckBox(index)) painter.DrawCheckBox(GetCheckBoxRectInRow(rect));
    DrawItemContent(drawer, GetContentRectInRow(rect, index), index);
}

void ZListBoxBase::DrawItemContent(ZDrawer& drawer, const ZRect& rect, int index) {
    ZDrawContent(ItemAt(index).GetContent(), drawer, ZInsetRow(rect));
}
