#include "gui/controls/control.h"
#include "gui/controls/widgets/caption_button.h"
#include "gui/window/window_system.h"

void ZControl::SetVisible(bool isVisible) {
    if (isVisible == visible) return;
    const bool wasShown = IsShown();
    visible = isVisible;
    if (!visible && IsOnCapturePath()) ReleaseMouse();
    if (wasShown) NotifyHidden();
    if (linkedLabel) linkedLabel->SetVisible(visible);
    if (!window->shown) return;

    if (!visible && IsOnFocusPath()) FocusNext();
    if (!parent) return Invalidate();
    if (!parent->IsShown()) return;
    if (layoutPlaced) return parent->UpdateLayout();
    // Hidden controls are left out when their parent is placed.
    if (visible) PlaceRecursive();
    parent->InvalidateRect(GetRectInParent());
}

void ZControl::NotifyHidden() {
    if (stylePrepared) GetStyle().GetRenderer().ReleaseControlBitmap(*this);
    DispatchEvent({.type = ZSystemEvent::Hidden});
    for (int i = 0; i < children.Count(); ++i)
        if (children[i]->visible) children[i]->NotifyHidden();
}

void ZControl::SetEnabled(bool isEnabled) {
    if (isEnabled == enabled) return;
    enabled = isEnabled;
    Invalidate();
    if (linkedLabel) linkedLabel->SetEnabled(enabled);
    if (!enabled && IsOnFocusPath()) FocusNext();
}

void ZControl::SetCollapsed(bool isCollapsed) {
    if (isCollapsed == collapsed) return;
    collapsed = isCollapsed;
    OnCollapsedChanged();
    for (ZControl* const member : GetCollapseGroup()) member->collapsed = collapsed;
    if (!window->shown) return;

    DispatchEvent({.type = ZSystemEvent::Collapsed});
    if (parent) {
        parent->PlaceRecursive();
        parent->Invalidate();
    } else {
        UpdateLayout();
        ResizeSystemWindow();
    }
}

// The other controls that collapse together with this one. They are linked in a ring.
ZList<ZControl*> ZControl::GetCollapseGroup() const {
    ZList<ZControl*> group;
    for (ZControl* next = collapseGroupNext; next && next != this && !std::ranges::count(group, next);
         next = next->collapseGroupNext)
        group.Add(next);
    return group;
}

void ZControl::SetCaption(const ZString& text, ZCaptionType type) {
    captionContent.reset();
    if (type == captionType && text.EqualsNoCase(caption)) return;
    caption = text;
    captionType = type;
    if (ZWindowSystem* const system = FindSystem(); system && IsWindow()) system->SetTitle(*this);
    UpdateLayout();
}

void ZControl::SetCaptionType(ZCaptionType type) {
    captionType = type;
    UpdateLayout();
}

void ZControl::SetCaptionButtons(uint8_t buttons) {
    if (std::exchange(captionButtons, buttons) != buttons) UpdateLayout();
}

ZCaptionButton& ZControl::AddCaptionButton(std::unique_ptr<ZCaptionButton> button) {
    return InsertCaptionButton(captionButtonList.Count(), std::move(button));
}

ZCaptionButton& ZControl::InsertCaptionButton(int index, std::unique_ptr<ZCaptionButton> button) {
    return *captionButtonList[captionButtonList.InsertAt(index, std::move(button))];
}

void ZControl::SetClientControl(ZControl* control) {
    clientControl = control;
    if (control) control->layoutPlaced = true;
}

void ZControl::SetControlType(ZControlType type) {
    controlType = type;
    Invalidate();
}

void ZControl::SetFont(ZStdFont newFont) {
    font = newFont;
    Invalidate();
}

void ZControl::UpdateHelpButton() {
    if (!help.IsEmpty() || HasOwnUsageHelp()) return;
    const auto buttonHasHelp = [](const auto& button) { return button->shown && !button->help.IsEmpty(); };
    const auto childHasHelp = [](const ZControl* child) {
        return child->visible && (child->collectChildHelp || !child->help.IsEmpty());
    };
    const bool partsHaveHelp =
        std::ranges::any_of(captionButtonList, buttonHasHelp) || std::ranges::any_of(children, childHasHelp);
    if (collectChildHelp || !partsHaveHelp) captionButtons &= ~HelpButton;
}

bool ZControl::IsShown() const {
    for (const ZControl* control = this; control; control = control->parent)
        if (!control->visible) return false;
    return GetWidth() > 0 && GetHeight() > 0;
}

bool ZControl::IsEnabled() const {
    if (!enabled) return false;
    return !parent || ((independent || parent->childrenFollowEnabled) && parent->IsEnabled());
}
