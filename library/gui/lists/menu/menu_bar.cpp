#include "gui/lists/menu/menu_bar.h"

#include "core/xml/xml_item.h"
#include "gui/controls/content/content_drawing.h"
#include "gui/controls/style.h"

namespace {

// The space around each caption. Neighbouring items overlap by `overlap` pixels.
struct Margins {
    explicit Margins(const ZStyle& style)
        : left(style.GetMetric(ZStdMetric::MenuBarLeftSize)),
          right(style.GetMetric(ZStdMetric::MenuBarRightSize)),
          overlap(style.GetMetric(ZStdMetric::MenuBarOverlapSize)) {}

    const int left, right, overlap;
};

}  // namespace

ZMenu& ZMenuBar::Item::CreateMenu() {
    ownMenu = std::make_unique<ZMenu>();
    menu = ownMenu.get();
    return *ownMenu;
}

void ZMenuBar::Item::SetMenu(ZMenu* newMenu) {
    if (newMenu != ownMenu.get()) ownMenu.reset();
    menu = newMenu;
}

ZMenuBar::ZMenuBar(ZControl* parentControl, const ZString& controlId) : ZControl(parentControl, controlId) {
    layoutRatioY = 0;
    controlType = ZControlType::MenuBar;
    hoverHighlight = true;
    ApplyDefaultSize();
}

ZMenuBar::~ZMenuBar() {
    HideOpenMenu();
}

ZMenuBar::Item& ZMenuBar::NewItem(const ZContent& itemCaption) {
    items.Add(std::make_unique<Item>(itemCaption));
    UpdateLayout();
    return *items.back();
}

ZMenuBar::Item* ZMenuBar::GetItem(int index) const {
    return index >= 0 && index < items.Count() ? items[index].get() : nullptr;
}

void ZMenuBar::LoadFromXml(const ZXMLItem& element) {
    ZControl::LoadFromXml(element);
    for (ZXmlChildIterator walk(element, "item"); const ZXMLItem* markup = walk.Next();) {
        ZContent itemCaption;
        ZLoadContent(itemCaption, *markup);
        Item& item = NewItem(itemCaption);
        if (markup->FindSubItem("item")) item.CreateMenu().LoadFromXml(*markup);
    }
}

// ---- Places and drawing

void ZMenuBar::MeasureItems(int forHeight) {
    const ZControlDrawerGuard drawer(*this);
    for (const auto& item : items) {
        item->caption.Edit().alignment = static_cast<uint8_t>(ZAlignment::Center);
        Size& size = item->size = ZComputeContentSize(item->caption, *drawer);
        if (size.y < forHeight && ZCanWrapContent(item->caption))
            size = {std::max(size.x, ZComputeContentWidth(item->caption, *drawer, forHeight)), forHeight};
    }
}

ZControl::Size ZMenuBar::ComputeContentSize() {
    if (items.IsEmpty()) return {};
    MeasureItems(0);
    Size size{GetItemRect(items.Count() - 1).right - bounds.left + 1, 0};
    for (const auto& item : items) size.y = std::max(size.y, item->size.y);
    return size;
}

void ZMenuBar::UpdatePlacement() {
    ZControl::UpdatePlacement();
    MeasureItems(bounds.Height());
}

ZRect ZMenuBar::GetItemRect(int index) const {
    if (!GetItem(index)) return bounds;
    const Margins margins(GetStyle());
    const auto widthOf = [&](int i) { return margins.left + items[i]->size.x + margins.right; };
    int left = bounds.left;
    for (int i = 0; i < index; ++i) left += widthOf(i) - margins.overlap;
    return {left, bounds.top, left + widthOf(index) - 1, bounds.bottom};
}

int ZMenuBar::GetItemAt(int localX, int localY) const {
    for (int index = 0; index < items.Count(); ++index)
        if (GetItemRect(index).Contains({localX, localY})) return index;
    return -1;
}

void ZMenuBar::Draw(ZDrawer& drawer) {
    const ZDrawerClipGuard area(drawer, bounds);
    for (int index = 0; index < items.Count(); ++index)
        if (index != activeIndex) DrawItem(drawer, index);
    // Last, so that it lies over its neighbours.
    if (GetItem(activeIndex)) DrawItem(drawer, activeIndex);
}

void ZMenuBar::DrawItem(ZDrawer& drawer, int index) {
    const ZRect rect = GetItemRect(index);
    const ZDrawerClipGuard clip(drawer, rect);
    if (drawer.GetClipRect().IsEmpty()) return;
    GetStyle().DrawMenuBarItem(drawer, {rect.left, 0, rect.right, rect.bottom}, index == activeIndex,
                               items[index]->enabled);
    const Margins margins(GetStyle());
    DrawItemContent(drawer, {rect.left + margins.left, rect.top, rect.right - margins.right, rect.bottom},
                    index);
}

void ZMenuBar::DrawItemContent(ZDrawer& drawer, const ZRect& rect, int index) {
    ZDrawContent(items[index]->caption, drawer, rect);
}

// ---- Menus

void ZMenuBar::SetActive(int index) {
    const bool isOther = std::exchange(activeIndex, index) != index;
    if (isOther || !openMode) HideOpenMenu();
    if (isOther) {
        Invalidate();
        PostNotify();
    }
    OpenActiveMenu();
}

void ZMenuBar::OpenActiveMenu() {
    const Item* const item = GetItem(activeIndex);
    if (openMenu && openMenu->IsOpen()) return;
    if (!openMode || !item || !item->enabled || !item->menu) return;
    openMenu = item->menu;
    // The mouse must still reach the other captions while the menu is the active window.
    inputWhileInactive = true;
    openMenu->ShowAt(ToScreen({GetItemRect(activeIndex).left, GetHeight()}), *this);
}

void ZMenuBar::HideOpenMenu() {
    inputWhileInactive = false;
    if (ZMenu* const menu = std::exchange(openMenu, nullptr)) menu->HideChain();
}

void ZMenuBar::OnMenuClosed(const ZSystemEvent& event) {
    openMode = false;
    const bool isChosen = event.menuResult != static_cast<int>(ZModalValue::Cancel);
    auto* const menu = static_cast<ZMenu*>(event.menu);
    if (isChosen) Post(onMenu, menu, menu->chosenItem);
    SetActive(isChosen ? -1 : activeIndex);
    ActivateWindow();
}

// ---- Input

bool ZMenuBar::OnEvent(const ZSystemEvent& event) {
    switch (event.type) {
        case ZSystemEvent::LeftDown:
            openMode = !openMode;
            [[fallthrough]];
        case ZSystemEvent::MouseMove:
            OnMouse(event);
            return true;
        case ZSystemEvent::MenuClosed:
            OnMenuClosed(event);
            return true;
        case ZSystemEvent::MouseLeave:
            if (!HasFocus() && !openMode) SetActive(-1);
            break;
        case ZSystemEvent::KeyDown:
        case ZSystemEvent::KeyUp:
            if (OnBarKey(event)) return true;
            [[fallthrough]];
        case ZSystemEvent::FocusGained:
            if (activeIndex < 0) SetActive(0);
            break;
        case ZSystemEvent::FocusLost:
        case ZSystemEvent::Hidden:
            openMode = false;
            SetActive(-1);
            break;
        default:
            break;
    }
    return ZControl::OnEvent(event);
}

void ZMenuBar::OnMouse(const ZSystemEvent& event) {
    const int index = GetItemAt(ToLocal(event).x, (bounds.top + bounds.bottom) / 2);
    Item* const item = GetItem(index);
    if (event.type != ZSystemEvent::LeftDown || !item || item->menu) return SetActive(index);
    ZPostFrom(*item, item->onClick);
    Post(onMenu, nullptr, item);
    openMode = false;
    SetActive(-1);
}

bool ZMenuBar::OnBarKey(const ZSystemEvent& event) {
    const uint32_t key = event.keyCode;
    if (key != ZKey::Enter && key != ZKey::Left && key != ZKey::Right) return false;
    if (event.type == ZSystemEvent::KeyUp) return true;
    if (key == ZKey::Enter) {
        openMode = true;
        OpenActiveMenu();
    } else {
        SetActive(std::max(std::min(activeIndex + (key == ZKey::Left ? -1 : 1), items.Count() - 1), 0));
    }
    return true;
}

ZStdCursor ZMenuBar::GetCursor(int localX, int localY, ZCursor*& own) {
    const Item* const item = GetItem(GetItemAt(localX, localY));
    return item && item->enabled ? ZStdCursor::Link : ZControl::GetCursor(localX, localY, own);
}
