#include "gui/inputs/tab_set.h"

#include "core/scoped_value.h"
#include "gui/controls/content/content_drawing.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/markup/attributes.h"
#include "gui/controls/style.h"
#include "gui/controls/usage.h"
#include "gui/controls/widgets/button.h"
#include "gui/lists/menu/menu.h"
#include "gui/raster/color_model.h"

ZTabSet::ZTabSet(ZControl* parentControl, const ZString& controlId, bool fitAll)
    : ZItemPicker(parentControl, controlId),
      fitAllButtons(fitAll),
      backButton(AddLayout<ZLayoutLeft>().Add<ZRepeaterButton>("Down", ZStdIcon::Left)),
      forwardButton(AddLayout<ZLayoutRight>().Add<ZRepeaterButton>("Up", ZStdIcon::Right)) {
    controlType = ZControlType::TabSet;
    layoutRatioY = 0;
    ApplyDefaultSize();
    for (ZButton* button : {&backButton, &forwardButton}) {
        button->ComputeRequiredSize();
        button->useParentHelp = true;
        button->tabStop = false;
    }
    backButton.clickEvent.AddHandler(this, &ZTabSet::ScrollBack);
    forwardButton.clickEvent.AddHandler(this, &ZTabSet::ScrollForward);
    UpdateScrollButtons();
}

ZTabSet::~ZTabSet() = default;

void ZTabSet::AddTab(const ZContent& content, ZControl* page, int contentWidth) {
    tabs.Add({content, page, contentWidth, contentWidth != 0});
    MeasureTabs();
    Refresh();
}

void ZTabSet::SetFitAllButtons(bool fitAll) {
    if (std::exchange(fitAllButtons, fitAll) != fitAll) Refresh();
}

void ZTabSet::LoadFromXml(const ZXMLItem& item) {
    ZItemPicker::LoadFromXml(item);
    SetFitAllButtons(ZFindAttribute<bool>(item, "fitallbuttons").value_or(fitAllButtons));
    const ZXMLItem* list = item.FindSubItem("items");
    if (!list) return;
    for (ZXmlChildIterator elements(*list, "item"); const ZXMLItem* element = elements.Next();) {
        ZContent content;
        ZLoadContent(content, *element);
        AddTab(content, nullptr, ZFindAttribute<int16_t>(*element, "size").value_or(0));
    }
}

// Measured at every placement, since the font or the style's size may have changed.
void ZTabSet::MeasureTabs() {
    const ZControlDrawerGuard drawer(*this);
    for (Tab& tab : tabs)
        if (!tab.hasOwnWidth) tab.contentWidth = ZComputeContentSize(tab.content, *drawer).x;
}

ZTabSet::Spacing ZTabSet::GetSpacing() const {
    const ZStyle& tabStyle = GetStyle();
    return {tabStyle.GetMetric(ZStdMetric::TabSetLeftSize), tabStyle.GetMetric(ZStdMetric::TabSetRightSize),
            tabStyle.GetMetric(ZStdMetric::TabSetOverlapSize)};
}

// The total width of the contents of the first `count` tabs, each with its share of the spare width.
int ZTabSet::GetContentsWidth(int count, const Spacing& spacing) const {
    const int all = tabs.Count();
    if (fitAllButtons && equalWidths)
        return count * (bounds.Width() - 1 - (all - 1) * spacing.Advance() - spacing.Padding()) / all;

    int spare = bounds.Width() - all;
    for (const Tab& tab : tabs) spare -= tab.contentWidth + spacing.Advance();
    int sum = 0;
    for (int index = 0; index < count; ++index) {
        const int share = fitAllButtons ? spare / (all - index) : 0;
        sum += tabs[index].contentWidth + share;
        spare -= share;
    }
    return sum;
}

ZRect ZTabSet::GetItemRect(int index) const {
    if (tabs.IsEmpty()) return bounds;
    if (index < 0 || index >= tabs.Count()) return {};
    const Spacing spacing = GetSpacing();
    const int start = bounds.left + index * spacing.Advance() - (fitAllButtons ? 0 : scrollOffset);
    const int end = start + GetContentsWidth(index + 1, spacing) + spacing.Padding();
    return {start + GetContentsWidth(index, spacing), bounds.top, fitAllButtons ? end : end - 1,
            bounds.bottom};
}

// The content is centred in a tab that is wider than necessary.
ZRect ZTabSet::GetContentRect(int index) const {
    const ZRect tab = GetItemRect(index);
    const Spacing spacing = GetSpacing();
    const int margin = std::max(tab.Width() - spacing.Padding() - tabs[index].contentWidth, 0) / 2;
    return {tab.left + spacing.left + margin, tab.top, tab.right - spacing.right - margin, tab.bottom};
}

ZControl::Size ZTabSet::ComputeContentSize() {
    if (tabs.IsEmpty()) return {};
    const ZControlDrawerGuard drawer(*this);
    Size largest;
    int sum = 0;
    for (const Tab& tab : tabs) {
        const Size size = ZComputeContentSize(tab.content, *drawer);
        largest = {std::max(largest.x, size.x), std::max(largest.y, size.y)};
        sum += size.x;
    }
    const Spacing spacing = GetSpacing();
    if (!fitAllButtons) return {largest.x + spacing.Padding(), largest.y};
    const int contents = equalWidths ? tabs.Count() * largest.x : sum;
    return {contents + tabs.Count() * spacing.Advance() + spacing.overlap, largest.y};
}

void ZTabSet::UpdatePlacement() {
    ZItemPicker::UpdatePlacement();
    MeasureTabs();
    Refresh();
}

void ZTabSet::Refresh() {
    const int selected = GetSelected();
    const bool isOtherPage = ShowPageOf(selected);
    UpdateScrollButtons();
    // Two tab sets that show and hide the same page would otherwise trigger each other's layouts forever.
    if (isOtherPage && !isLayingOut) {
        const ZScopedValue once(isLayingOut, true);
        window->UpdateLayout();
    }
    ScrollToTab(selected);
    Invalidate();
}

// Answers whether any page was shown or hidden. Several tabs may share a page.
bool ZTabSet::ShowPageOf(int index) {
    const ZShownFlagGuard oneLayoutForAll(*this);
    bool hasChanged = false;
    for (const Tab& tab : tabs) {
        const bool isShown = tab.page == tabs[index].page;
        if (!tab.page || tab.page->visible == isShown) continue;
        if (!isShown && tab.page->IsOnFocusPath()) SetFocus();
        tab.page->SetVisible(isShown);
        hasChanged = true;
    }
    return hasChanged;
}

void ZTabSet::ScrollToTab(int index) {
    const int before = scrollOffset;
    if (tabs.Count() <= 1 || fitAllButtons || bounds.IsEmpty()) {
        scrollOffset = 0;
    } else {
        scrollOffset -= std::max(bounds.right - GetItemRect(tabs.Count() - 1).right, 0);
        const ZRect tab = GetItemRect(std::clamp(index, 0, tabs.Count() - 1));
        if (tab.left < bounds.left || tab.right > bounds.right) {
            const bool entersFromRight = tab.left >= bounds.left && tab.Width() < bounds.Width();
            scrollOffset += entersFromRight ? tab.right - bounds.right : tab.left - bounds.left;
        }
        scrollOffset = std::max(scrollOffset, 0);
    }
    if (scrollOffset == before) return;
    Invalidate();
    UpdateScrollButtons();
}

void ZTabSet::UpdateScrollButtons() {
    const bool scrolls = !fitAllButtons && !tabs.IsEmpty();
    backButton.SetVisible(scrolls);
    forwardButton.SetVisible(scrolls);
    if (!scrolls) return;
    const Spacing spacing = GetSpacing();
    const int last = GetItemAt({bounds.right - spacing.left, bounds.bottom});
    backButton.SetEnabled(GetItemAt({bounds.left + spacing.right, bounds.top}) > 0);
    forwardButton.SetEnabled(last >= 0 && last < tabs.Count() - 1);
}

void ZTabSet::ScrollBack() {
    if (scrollOffset > 0) ScrollToTab(GetItemAt({bounds.left, bounds.top}) - 1);
}

void ZTabSet::ScrollForward() {
    ScrollToTab(GetItemAt({bounds.right, bounds.bottom}) + 1);
}

void ZTabSet::Draw(ZDrawer& drawer) {
    if (tabs.IsEmpty()) return;
    if (controlType != ZControlType::TabSet)
        drawer.FillRectangle(drawer.GetClipRect(), ZFade(drawer.GetStateColor(ZStdColor::Shape), 30),
                             ZColorOp::Alphablend);
    // Tabs overlap, and the selected one lies on top.
    const int selected = GetSelected();
    for (int index = 0; index < tabs.Count(); ++index)
        if (index != selected) DrawTab(drawer, index, false);
    DrawTab(drawer, selected, true);
}

void ZTabSet::DrawTab(ZDrawer& drawer, int index, bool isSelected) {
    const ZRect tab = GetItemRect(index);
    const ZRect shape{tab.left, 0, tab.right, GetHeight() - 1};
    const ZDrawerClipGuard clip(
        drawer, {std::max(tab.left, bounds.left), 0, std::min(tab.right, bounds.right), shape.bottom});
    if (drawer.GetClipRect().IsEmpty()) return;

    const bool isPlain = controlType != ZControlType::TabSet;
    if (!isPlain)
        GetStyle().DrawTabItem(drawer, shape, isSelected);
    else if (isSelected)
        drawer.FillRectangle(shape, drawer.GetStateColor(ZStdColor::Shape), ZColorOp::Alphablend);

    const ZScopedValue inverted(selectedDrawing, isPlain && isSelected);
    const uint8_t savedState = drawer.GetState();
    const int hot = index == GetHovered() ? ZDrawState::Hot : 0;
    drawer.SetState(static_cast<uint8_t>((GetDrawState() & ~ZDrawState::Hot) | hot));
    ZDrawContent(tabs[index].content, drawer, GetContentRect(index));
    drawer.SetState(savedState);
}

// The shortcuts of the selected page also work while the focus is on the tabs.
bool ZTabSet::PreviewEvent(ZControl* child, const ZSystemEvent& event) {
    ZControl* page = tabs.IsEmpty() ? nullptr : tabs[GetSelected()].page.Get();
    const bool isKey = event.type == ZSystemEvent::KeyDown || event.type == ZSystemEvent::KeyUp;
    return (page && isKey && page->OfferShortcut(event, false)) || ZItemPicker::PreviewEvent(child, event);
}

bool ZTabSet::OnEvent(const ZSystemEvent& event) {
    if (event.type == ZSystemEvent::RightDown) return true;
    if (event.type != ZSystemEvent::RightUp) return ZItemPicker::OnEvent(event);
    if (!fitAllButtons) ShowTabsMenu();
    return true;
}

void ZTabSet::ShowTabsMenu() {
    tabsMenu = std::make_unique<ZMenu>(nullptr, "MixerModeMenu");
    for (int index = 0; index < tabs.Count(); ++index) tabsMenu->NewItem(tabs[index].content, index);
    tabsMenu->closeEvent.AddHandler(this, &ZTabSet::OnTabsMenuItem);
    tabsMenu->Show(this);
}

void ZTabSet::OnTabsMenuItem() {
    if (tabsMenu->chosenValue < 0) return;
    SetSelected(tabsMenu->chosenValue);
    PostNotify();
}

ZStdCursor ZTabSet::GetCursor(int localX, int localY, ZCursor*& own) {
    return GetItemAt({localX, localY}) >= 0 ? ZStdCursor::Link : ZItemPicker::GetCursor(localX, localY, own);
}

void ZTabSet::DescribeUsage(ZXMLItem& item) {
    ZItemPicker::DescribeUsage(item);
    ZDescribeControl(item, "Tab-set",
                     "Tab-set is typically used wherever there is too much to edit, but not enough space to "
                     "fit. It can also be used to switch between possible alternatives.");
    ZAddUsageLines(item, {"<control>Left mouse button</control> selects a tab.",
                          "<control>Left and right arrows</control> select the neighboring tab."});
    if (fitAllButtons) return;
    ZAddUsageLines(
        item,
        {"<control>Right mouse button</control> shows a menu containing all of the tabs. This can be useful "
         "when there are too many of them to fit in the control.",
         "Click on one of the buttons on the border to scroll in the control and show currently invisible "
         "tabs."});
}
