#include "gui/lists/tree/tree_control_base.h"

#include "gui/controls/content/content_drawing.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/markup/attributes.h"
#include "gui/controls/scrolling/scroll_bar.h"
#include "gui/lists/row_drawing.h"

namespace {

// In pixels, before the style scales them.
constexpr int LeftMargin = 2;
constexpr int Indent = 14;     // of each level
constexpr int LineOffset = 5;  // of the vertical line in its level
constexpr int Gap = 4;         // behind a line and behind a check box
constexpr int ExpandButtonSize = 11;

}  // namespace

ZTreeControlBase::ZTreeControlBase(ZControl* parentControl, const ZString& controlId)
    : ZControl(parentControl, controlId),
      scrollBar(AddLayout<ZLayoutRight>().Add<ZScrollBar>("VScrollBar")),
      itemHeight(GetStyle().GetMetric(ZStdMetric::DefaultTreeItemHeight)) {
    controlType = ZControlType::TreeControl;
    showPressed = false;
    scrollBar.notifyEvent.AddHandler(
        this, [this] { SetFirstVisibleItem(GetVisibleItem(scrollBar.GetPosition())); });
    changed.AddHandler(this, &ZTreeControlBase::OnChanged);
    ApplyDefaultSize();
}

void ZTreeControlBase::LoadFromXml(const ZXMLItem& element) {
    ZControl::LoadFromXml(element);
    ZReadAttribute(element, "showroot", showRoot);
    ZReadAttribute(element, "itemchecks", itemChecks);
    if (const auto number = ZFindAttribute<int>(element, "itemheight")) SetItemHeight(*number);
    if (ZReadAttribute(element, "minvisiblerows", minVisibleRows))
        minVisibleRows = ZLimitRowCount(minVisibleRows);
}

// ---- Items

void ZTreeControlBase::ReplaceRoot(std::unique_ptr<ZTreeItem> newRoot) {
    selected = firstVisible = nullptr;
    changed.CancelPosted();
    root = std::move(newRoot);
    if (root) root->tree = this;
    Refresh();
}

void ZTreeControlBase::Forget(ZTreeItem& item) {
    ZTreeItem* const heir = IsHiddenRoot(item.parent) ? nullptr : item.parent;
    for (ZTreeItem** pointer : {&selected, &firstVisible})
        if (*pointer && (*pointer)->IsWithin(item)) *pointer = heir;
    Invalidate();
}

// Compares addresses only, since the item may be gone.
bool ZTreeControlBase::Holds(const ZTreeItem& top, const ZTreeItem* item) {
    return &top == item ||
           std::ranges::any_of(top.children, [item](const auto& child) { return Holds(*child, item); });
}

void ZTreeControlBase::OnChanged(ChangeParams& params) {
    if (root && Holds(*root, params.item)) FireChange(params.change, *params.item);
}

void ZTreeControlBase::SetSelectedItem(ZTreeItem* item, bool notify) {
    if (item == selected) return;
    RedrawItem(std::exchange(selected, item));
    RedrawItem(selected);
    if (notify) Post(onSelect);
}

void ZTreeControlBase::ToggleCheck(ZTreeItem& item) {
    if (!item.enabled) return;
    item.check = item.GetToggledCheck();
    RedrawItem(&item);
    Post(changed, Change::Check, &item);
}

void ZTreeControlBase::ToggleOpen(ZTreeItem& item) {
    if (!item.HasChildren() || IsHiddenRoot(&item)) return;
    item.open = !item.open;
    if (item.open) {
        MakeItemVisible(item.GetChild(item.GetChildCount() - 1));
        MakeItemVisible(&item);
    } else {
        if (selected && selected->IsWithin(item)) selected = &item;
        if (item.isLazy) item.DeleteChildren();
    }
    Refresh();
    Post(changed, Change::Open, &item);
}

void ZTreeControlBase::OpenParents(ZTreeItem* item) {
    if (!item) return;
    for (ZTreeItem* above = item->parent; above; above = above->parent) above->open = true;
    Refresh();
}

void ZTreeControlBase::ResetItemStates(ZTreeItem& item) {
    item.check = ZItem::Unchecked;
    item.open = false;
    if (item.isLazy) item.DeleteChildren();
    for (const auto& child : item.children) ResetItemStates(*child);
}

// ---- The order of the rows

ZTreeItem* ZTreeControlBase::GetFirstItem() const {
    return root && !showRoot ? root->GetChild(0) : root.get();
}

ZTreeItem& ZTreeControlBase::GetLastBelow(ZTreeItem& item) const {
    ZTreeItem* const last = ShowsChildren(item) ? item.GetChild(item.GetChildCount() - 1) : nullptr;
    return last ? GetLastBelow(*last) : item;
}

ZTreeItem* ZTreeControlBase::GetLastItem() const {
    return GetFirstItem() ? &GetLastBelow(*root) : nullptr;
}

ZTreeItem* ZTreeControlBase::GetNextVisibleItem(ZTreeItem& item) const {
    if (ShowsChildren(item) && item.GetChildCount() > 0) return item.GetChild(0);
    for (const ZTreeItem* above = &item; above; above = above->parent)
        if (ZTreeItem* const next = above->GetNext()) return next;
    return nullptr;
}

ZTreeItem* ZTreeControlBase::GetPreviousVisibleItem(ZTreeItem& item) const {
    if (ZTreeItem* const previous = item.GetPrevious()) return &GetLastBelow(*previous);
    return IsHiddenRoot(item.parent) ? nullptr : item.parent;
}

ZTreeItem* ZTreeControlBase::Advance(ZTreeItem* item, int count) const {
    for (; item && count > 0; --count) item = GetNextVisibleItem(*item);
    return item;
}

int ZTreeControlBase::GetDistance(ZTreeItem* from, const ZTreeItem* to, int limit) const {
    int distance = 0;
    for (; from && from != to && distance < limit; from = GetNextVisibleItem(*from)) ++distance;
    return from == to ? distance : -1;
}

int ZTreeControlBase::GetItemIndex(const ZTreeItem* item) const {
    return item ? GetDistance(GetFirstItem(), item) : -1;
}

ZTreeItem* ZTreeControlBase::GetFirstVisibleItem() const {
    if (!firstVisible || IsHiddenRoot(firstVisible)) return GetFirstItem();
    // If an ancestor was closed meanwhile, that is the first visible item.
    ZTreeItem* first = firstVisible;
    for (ZTreeItem* above = first->parent; above; above = above->parent)
        if (!ShowsChildren(*above)) first = above;
    return first;
}

// ---- Scrolling

void ZTreeControlBase::SetFirstVisibleItem(ZTreeItem* item) {
    if (!item || IsHiddenRoot(item) || item == GetFirstVisibleItem()) return;
    firstVisible = item;
    OpenParents(item);
    Post(onScroll);
}

void ZTreeControlBase::MakeItemVisible(ZTreeItem* item) {
    if (!item || !placed) return;
    const int rows = std::max(GetVisibleRows(), 1);
    const int row = GetDistance(GetFirstVisibleItem(), item);
    if (row < 0)
        SetFirstVisibleItem(item);
    else if (row >= rows)
        SetFirstVisibleItem(Advance(GetFirstVisibleItem(), row - rows + 1));
}

void ZTreeControlBase::UpdateRows() {
    if (!selected) selected = GetFirstItem();
    const int rows = GetVisibleRows();
    if (rows == 0) return;
    const int count = GetDistance(GetFirstItem(), nullptr);
    // The scroll bar limits its position so that the last page is full.
    scrollBar.SetRange(0, count - 1, GetItemIndex(GetFirstVisibleItem()), rows);
    firstVisible = GetVisibleItem(scrollBar.GetPosition());
}

void ZTreeControlBase::Refresh() {
    if (placed) UpdateRows();
    Invalidate();
}

void ZTreeControlBase::UpdatePlacement() {
    ZControl::UpdatePlacement();
    const bool isFirst = !std::exchange(placed, true);
    UpdateRows();
    if (isFirst) MakeItemVisible(selected);
}

// ---- Places

void ZTreeControlBase::SetItemHeight(int newHeight) {
    itemHeight = ZLimitRowHeight(newHeight);
    Refresh();
}

ZControl::Size ZTreeControlBase::ComputeContentSize() {
    return {0, GetRowHeight() * minVisibleRows};
}

ZTreeItem* ZTreeControlBase::GetItemAtY(int localY) const {
    return Advance(GetFirstVisibleItem(), (localY - bounds.top) / GetRowHeight());
}

ZRect ZTreeControlBase::GetRowRect(int row) const {
    const int top = bounds.top + row * GetRowHeight();
    return {bounds.left, top, bounds.right, top + GetRowHeight() - 1};
}

ZRect ZTreeControlBase::GetItemRect(const ZTreeItem* item) const {
    const int row = item && placed ? GetDistance(GetFirstVisibleItem(), item, GetVisibleRows()) : -1;
    return row < 0 ? ZRect() : GetRowRect(row);
}

int ZTreeControlBase::GetColumnStart(const ZTreeItem& item) const {
    return bounds.left + ScaleX(LeftMargin) + (item.GetDepth() + (showRoot ? 1 : 0)) * ScaleX(Indent);
}

ZRect ZTreeControlBase::GetCheckBoxRect(const ZTreeItem& item, const ZRect& row) const {
    return ZPlaceCheckBox(row, GetColumnStart(item), GetStyle().GetMetric(ZStdMetric::TreeItemCheckBoxSize));
}

ZTreeControlBase::Zone ZTreeControlBase::GetZoneAt(ZTreeItem& item, int localX) const {
    const int start = GetColumnStart(item);
    const int boxEnd = GetCheckBoxRect(item, GetRowRect(0)).right + 1;
    if (ShowsCheckBox(item) && localX >= start && localX <= boxEnd) return Zone::CheckBox;
    if (localX >= start - ScaleX(Indent) && localX <= start && item.HasChildren()) return Zone::ExpandButton;
    return Zone::Content;
}

// ---- Drawing

void ZTreeControlBase::Draw(ZDrawer& drawer) {
    const ZDrawerClipGuard area(drawer, bounds);
    const int bottom = drawer.GetClipRect().bottom;
    ZTreeItem* item = GetFirstVisibleItem();
    for (int row = 0; item && GetRowRect(row).top <= bottom; ++row, item = GetNextVisibleItem(*item)) {
        const ZDrawerClipGuard clip(drawer, GetRowRect(row));
        if (!drawer.GetClipRect().IsEmpty()) DrawItem(drawer, ZInsetRow(GetRowRect(row)), *item);
    }
}

void ZTreeControlBase::DrawItem(ZDrawer& drawer, const ZRect& rect, ZTreeItem& item) {
    const ZRowPainter painter(*this, drawer, item);
    painter.DrawBackground(rect, &item == selected && item.enabled, &item == selected);
    DrawLines(drawer, rect, item);

    ZRect rest{GetColumnStart(item), rect.top, rect.right, rect.bottom};
    if (ShowsCheckBox(item)) {
        const ZRect box = GetCheckBoxRect(item, rect);
        painter.DrawCheckBox(box);
        rest.left = box.right + ScaleX(Gap);
    }
    ZDrawContent(GetItemContent(item), drawer, rest);
}

void ZTreeControlBase::DrawLines(ZDrawer& drawer, const ZRect& rect, ZTreeItem& item) {
    ZStyle& treeStyle = GetStyle();
    const auto lineOf = [this](const ZTreeItem& branch) {
        return GetColumnStart(branch) - ScaleX(Indent) + ScaleX(LineOffset);
    };
    // The vertical lines of ancestors that have further siblings below this row.
    for (const ZTreeItem* above = item.parent; above; above = above->parent)
        if (above->GetNext())
            treeStyle.DrawTreeLine(drawer, {lineOf(*above), rect.top}, {lineOf(*above), rect.bottom});

    const Point fork{lineOf(item), (rect.top + rect.bottom) / 2};
    treeStyle.DrawTreeLine(drawer, {fork.x, rect.top}, {fork.x, item.GetNext() ? rect.bottom : fork.y});
    treeStyle.DrawTreeLine(drawer, fork, {GetColumnStart(item) - ScaleX(Gap), fork.y});
    if (!item.HasChildren()) return;
    const int size = ScaleX(ExpandButtonSize);
    const Point corner{fork.x - size / 2, fork.y - size / 2};
    const ZRect button{corner.x, corner.y, corner.x + size, corner.y + size};
    treeStyle.DrawTreeExpander(drawer, button, fork, item.open);
}
