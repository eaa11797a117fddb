#include "gui/lists/menu/menu.h"

#include "gui/controls/content/content_drawing.h"
#include "gui/controls/markup/attributes.h"
#include "gui/controls/scrolling/scroll_bar.h"
#include "gui/lists/row_drawing.h"
#include "gui/raster/bitmap.h"
#include "gui/richtext/stml.h"

ZMenu::ZMenu(ZControl* ownerControl, const ZString& controlId) : ZListBoxT(nullptr, controlId) {
    InitWindow(ownerControl, {}, false);
    controlType = ZControlType::Menu;
    SetCaptionType(ZCaptionType::None);
    SetCaptionButtons(CloseButton);
    autodetectMinimalSize = false;
    shrinkToMinimal = true;
    resizableX = resizableY = false;
    resizeBorder = 0;
    moveToScreenCenter = false;
    autoSaveState = false;
    activateOnMouseMove = true;
    closeOnDeactivate = true;

    skipDisabled = true;
    selectOnMove = true;
    scrollBar.SetVisible(false);
    onSelect.AddHandler(this, &ZMenu::OpenSubMenuOfCurrent);
    // The menu may also be closed as any window is, for example together with its owner.
    closeEvent.AddHandler(this, &ZMenu::Leave);
}

// Hides the sub-menus while the items still exist, because hiding a sub-menu activates this menu.
ZMenu::~ZMenu() {
    HideChain();
}

void ZMenu::AddSeparator() {
    ZContent line = ZStmlContent("<hline>");
    line.Edit().alignment = static_cast<uint8_t>(ZAlignment::Left);
    auto item = std::make_unique<ZMenuItem>(line, 0);
    item->enabled = false;
    item->hasCheckBox = false;
    AddItem(std::move(item));
}

void ZMenu::LoadItems(const ZXMLItem& element) {
    for (ZXmlChildIterator walk(element, "item"); const ZXMLItem* markup = walk.Next();) {
        ZMenuItem& item = NewItem(markup->GetAttribute("text"), ZFindAttribute<ZStdIcon>(*markup, "icon"),
                                  ZFindAttribute<int>(*markup, "id").value_or(0));
        if (markup->FindSubItem("item")) item.CreateSubMenu().LoadFromXml(*markup);
    }
}

void ZMenu::LoadState(const ZXMLItem& element) {
    ZControl::LoadState(element);
    ClearItemStates();
}

// ---- Opening and ending

void ZMenu::Prepare(ZControl* ownerControl, Point position) {
    CloseSubMenu();
    SetOwner(ownerControl);
    if (ownerControl) InheritStyle(*ownerControl);
    // Moved first, because the size is limited by the work area of the monitor on which the menu lies.
    MoveWindowTo(position);
    ComputeRequiredSize();
    MoveWindowTo(position);
    chosenItem = nullptr;
    chosenValue = -1;
    modalResult = 0;
    parentMenu = nullptr;
    resultTarget = nullptr;
    isOpen = true;
}

void ZMenu::Show(ZControl* ownerControl) {
    Prepare(ownerControl, GetScreenCursorPosition());
    ZControl::Show(ownerControl);
}

int ZMenu::ShowModal(ZControl* ownerControl) {
    const ZControlPointer alive(this);
    Prepare(ownerControl, GetScreenCursorPosition());
    ZControl::ShowModal(ownerControl);
    if (alive) Leave();
    return static_cast<int>(alive && chosenValue != -1 ? ZModalValue::OK : ZModalValue::Cancel);
}

ZMenuItem* ZMenu::Choose(ZControl* ownerControl) {
    return ShowModal(ownerControl) == static_cast<int>(ZModalValue::OK) ? chosenItem : nullptr;
}

void ZMenu::ShowAt(Point position, ZControl& target) {
    Prepare(&target, position);
    resultTarget = &target;
    ShowWindow();
    ActivateWindow();
    UpdateWindow();
}

void ZMenu::Leave() {
    isOpen = false;
    CloseSubMenu();
}

void ZMenu::HideChain() {
    Leave();
    showWithOwner = false;
    if (IsSystemWindowVisible()) HideWindow();
}

void ZMenu::End(ZModalValue result) {
    Leave();
    if (!resultTarget) return EndModal(result);
    resultTarget->DispatchEvent(
        {.type = ZSystemEvent::MenuClosed, .menu = this, .menuResult = static_cast<int>(result)});
}

void ZMenu::ChooseCurrent() {
    ZMenuItem* const item = GetSelectedItem();
    if (!item || !isOpen) return;
    if (item->GetSubMenu()) return OpenSubMenuOfCurrent();
    if (!item->enabled) return;

    ZMenu& root = GetRoot();
    root.chosenItem = item;
    root.chosenValue = item->value;
    ZPostFrom(*item, item->onChoose);
    root.End(ZModalValue::OK);
}

void ZMenu::Cancel() {
    if (isOpen) GetRoot().End(ZModalValue::Cancel);
}

// ---- Sub-menus

ZMenu& ZMenu::GetRoot() {
    return parentMenu ? parentMenu->GetRoot() : *this;
}

bool ZMenu::IsInChain(const ZWindowControl* other) {
    for (const ZMenu* menu = &GetRoot(); menu; menu = menu->openSubMenu)
        if (menu == other) return true;
    return false;
}

void ZMenu::OpenSubMenuOfCurrent() {
    const ZMenuItem* const item = GetSelectedItem();
    ZMenu* const menu = item && item->enabled ? item->GetSubMenu() : nullptr;
    if (!isOpen || menu == openSubMenu) return;
    CloseSubMenu();
    if (!menu || menu->isOpen) return;

    const int top = GetItemRect(GetSelectedIndex()).top;
    const Point right = ToScreen({GetWidth(), top});
    menu->Prepare(this, right);
    // At the right edge of the screen it opens to the left, so as not to cover the row that has opened it.
    const ZRect area = GetWorkAreaAt(&right);
    const Point left = ToScreen({-menu->GetWidth(), top});
    if (right.x + menu->GetWidth() - 1 > area.right && left.x >= area.left) menu->MoveWindowTo(left);
    menu->parentMenu = this;
    openSubMenu = menu;
    menu->ShowWindow();
    ActivateWindow();
}

void ZMenu::CloseSubMenu() {
    ZMenu* const menu = std::exchange(openSubMenu, nullptr);
    if (!menu) return;
    menu->parentMenu = nullptr;
    menu->HideChain();
}

// ---- Input

bool ZMenu::OnEvent(const ZSystemEvent& event) {
    if (event.type == ZSystemEvent::Activation && !event.activated) {
        if (closeOnDeactivate && modalResult == 0 && !IsInChain(event.otherWindow)) Cancel();
        return true;
    }
    return OnMenuKey(event) || ZListBoxT::OnEvent(event);
}

bool ZMenu::OnMenuKey(const ZSystemEvent& event) {
    if (event.type != ZSystemEvent::KeyDown && event.type != ZSystemEvent::KeyUp) return false;
    const bool isDown = event.type == ZSystemEvent::KeyDown;
    switch (event.keyCode) {
        case ZKey::Enter:
        case ZKey::Space:
            if (isDown) ChooseCurrent();
            return true;
        case ZKey::Escape:
            if (isDown) Cancel();
            return true;
        case ZKey::Left:
        case ZKey::Right:
            if (isDown) OnSideKey(event);
            return true;
        default:
            return false;
    }
}

void ZMenu::OnSideKey(const ZSystemEvent& event) {
    const bool isLeft = event.keyCode == ZKey::Left;
    const ZMenuItem* const item = GetSelectedItem();
    const int edgeColumn = isLeft ? 0 : GetColumnCount() - 1;
    if (!isLeft && item && item->GetSubMenu()) {
        OpenSubMenuOfCurrent();
        if (openSubMenu) openSubMenu->ActivateWindow();
    } else if (GetSelectedIndex() % GetColumnCount() != edgeColumn) {
        ZListBoxT::OnEvent(event);
    } else if (ZMenu* const above = parentMenu; above && isLeft) {
        above->ActivateWindow();
        above->CloseSubMenu();
    } else if (resultTarget) {
        ForwardEvent(*resultTarget, event);
    }
}

// Skips disabled items: in the key's direction, and inwards from Home and End.
int ZMenu::FindEnabledItem(const ZSystemEvent& event, int index) const {
    const int distance = index - GetSelectedIndex();
    int step = distance < 0 ? -1 : 1;
    if (event.keyCode == ZKey::Up || event.keyCode == ZKey::Down) step *= GetColumnCount();
    if (event.keyCode == ZKey::Home) step = 1;
    if (event.keyCode == ZKey::End) step = -1;
    while (IsValidIndex(index) && !ItemAt(index).enabled) index += step;
    return index;
}

void ZMenu::SelectByEvent(const ZSystemEvent& event, int index) {
    ZListBoxT::SelectByEvent(event, event.IsKey() ? FindEnabledItem(event, index) : index);
    if (event.type == ZSystemEvent::LeftUp)
        ChooseCurrent();
    else if (event.type == ZSystemEvent::MouseMove)
        OpenSubMenuOfCurrent();  // the first row is current from the start, so it sends no onSelect
}

ZStdCursor ZMenu::GetCursor(int, int, ZCursor*&) {
    return GetItemCount() > 0 ? ZStdCursor::Link : ZStdCursor::No;
}

// ---- Size and drawing

int ZMenu::GetArrowColumnWidth(ZDrawer& drawer) const {
    constexpr int gap = 12;
    if (!hasSubMenuColumn) return 0;
    const ZBitmap* const arrow = drawer.GetIcon(ZStdIcon::Right);
    return gap + (arrow ? arrow->Width() : 0);
}

// The layout counts the gap beside a scroll bar only next to other controls, not next to rows.
int ZMenu::GetGapBesideBar() const {
    return scrollBar.visible ? GetStyle().GetMetric(ZStdMetric::DefLayoutSpace) : 0;
}

// The size that the work area leaves for the rows.
ZControl::Size ZMenu::GetAvailableSize() {
    const ZRect area = GetWindowWorkArea();
    const int barWidth = scrollBar.visible ? scrollBar.GetWidth() + GetGapBesideBar() : 0;
    return {std::max(GetStyle().RemoveFrameSize(*this, false, area.Width() - barWidth), 1),
            std::max(GetStyle().RemoveFrameSize(*this, true, area.Height()), 1)};
}

// The size of a cell that fits every item.
ZControl::Size ZMenu::MeasureCell(int availableWidth) {
    const ZControlDrawerGuard drawer(*this);
    const int extra = GetArrowColumnWidth(*drawer) + (itemChecks ? GetCheckColumnWidth() : 0) + 2 * ZRowInset;
    Size largest{1, 1};
    for (const auto& item : *items) {
        int usedWidth = 0;
        const int usedHeight =
            ZComputeContentHeight(item->GetContent(), *drawer, availableWidth - extra, &usedWidth);
        largest = {std::max(largest.x, usedWidth), std::max(largest.y, usedHeight)};
    }
    return {largest.x + extra, std::max(largest.y + 2, GetItemHeight())};
}

ZControl::Size ZMenu::ComputeContentSize() {
    fittedItemHeight = 0;
    hasSubMenuColumn = std::ranges::any_of(*items, [](const auto& item) {
        return static_cast<const ZMenuItem&>(*item).GetSubMenu() != nullptr;
    });
    const Size least = ZListBoxT::ComputeContentSize();
    const Size available = GetAvailableSize();
    const Size cell = MeasureCell(available.x);
    fittedItemHeight = cell.y;

    const auto divideUp = [](int count, int divisor) { return (count + divisor - 1) / divisor; };
    const int mostRows = std::max(available.y / cell.y, 1);
    const int wanted = std::max(divideUp(GetItemCount(), mostRows), wantedColumnCount);
    columnCount = std::max(std::min(wanted, available.x / cell.x), 1);
    const int rows = divideUp(GetItemCount(), columnCount);
    overflows = rows > mostRows;
    return {std::min(std::max(columnCount * cell.x, least.x), available.x) + GetGapBesideBar(),
            std::min(std::max(std::min(rows, mostRows) * cell.y, least.y), available.y)};
}

void ZMenu::ComputeRequiredSize() {
    ComputeMinimalSizes();
    // Only a menu that is too long for the whole screen scrolls.
    if (scrollBar.visible == overflows) return;
    scrollBar.SetVisible(overflows);
    ComputeMinimalSizes();
}

void ZMenu::DrawItemContent(ZDrawer& drawer, const ZRect& rect, int index) {
    if (!GetItem(index)->GetSubMenu()) return ZListBoxT::DrawItemContent(drawer, rect, index);
    const int textEnd = rect.right - GetArrowColumnWidth(drawer);
    const ZBitmap* const arrow = drawer.GetIcon(ZStdIcon::Right);
    if (arrow && hasSubMenuColumn)
        drawer.DrawBitmapFitted({textEnd + 1, rect.top, rect.right, rect.bottom}, *arrow,
                                {0, 0, arrow->Width() - 1, arrow->Height() - 1}, 0, 255,
                                ZColorOp::Alphablend);
    ZListBoxT::DrawItemContent(drawer, {rect.left, rect.top, textEnd, rect.bottom}, index);
}
