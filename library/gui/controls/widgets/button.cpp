#include "gui/controls/widgets/button.h"

#include "gui/controls/markup/attributes.h"
#include "gui/controls/style.h"
#include "gui/raster/color_model.h"
#include "gui/richtext/stml.h"

namespace {

struct StandardFace {
    const char* caption;
    ZStdIcon icon;
    ZModalValue modalValue;
};

// Indexed by ZButton::Standard.
constexpr StandardFace StandardFaces[] = {
    {"Ok", ZStdIcon::Ok, ZModalValue::OK},
    {"Cancel", ZStdIcon::Cancel, ZModalValue::Cancel},
    {"Close", ZStdIcon::Cancel, ZModalValue::Cancel},
    {"Yes", ZStdIcon::Ok, ZModalValue::Yes},
    {"No", ZStdIcon::Cancel, ZModalValue::No},
    {"Process", ZStdIcon::Process, ZModalValue::None},
};

constexpr int PressedTintOpacity = 230;
constexpr int HotTintOpacity = 30;

bool IsEnterKey(const ZSystemEvent& event) {
    return (event.type == ZSystemEvent::KeyDown || event.type == ZSystemEvent::KeyUp) &&
           event.keyCode == ZKey::Enter;
}

}  // namespace

ZButton::ZButton(ZControl* parentControl, const ZString& controlId, const ZContent& face)
    : ZControlContent(parentControl, controlId) {
    hoverHighlight = true;
    controlType = ZControlType::Button;
    ReplaceContent(face);
}

ZButton::ZButton(ZControl* parentControl, const ZString& controlId, Standard kind)
    : ZButton(parentControl, controlId) {
    const StandardFace& face = StandardFaces[static_cast<int>(kind)];
    ReplaceContent(ZContent(ZTranslate(face.caption), face.icon));
    modalValue = face.modalValue;
}

ZButton::~ZButton() {
    LeaveGroup();
}

void ZButton::Click(int windowX, int windowY) {
    if (switchable) {
        SetSwitched(!IsSwitched());
        PostNotify();
    }
    Post(clickEvent, windowX, windowY);
    if (modalValue != ZModalValue::None) EndModal(modalValue);
}

void ZButton::SetDefault() {
    AddWindowEventHandler();
    defaultButton = true;
    SetFont(ZStdFont::Bold);
}

void ZButton::SetButtonBackground(bool on) {
    if (on) selectedDrawing = false;
    SetControlType(on ? ZControlType::Button : ZControlType::NoBackground);
}

bool ZButton::IsSwitched() const {
    return groupValue.IsOutside() ? groupValue.Get() == switchedValue : switchedState.Get();
}

void ZButton::SetSwitched(bool on) {
    if (on == IsSwitched()) return;
    if (!groupValue.IsOutside()) {
        switchedState.Set(on);
    } else if (on || unswitchable) {
        for (ZButton* other = nextInGroup; other != this; other = other->nextInGroup)
            if (other->IsSwitched()) other->Invalidate();
        groupValue.Set(on ? switchedValue : unswitchedValue);
    }
    Invalidate();
}

void ZButton::SetSwitchedSource(const ZValueRef<bool>& source) {
    if (switchedState.Adopt(source)) Invalidate();
}

void ZButton::SetSwitchedContent(const ZContent& face) {
    switchedContent = face;
    OnContentChanged(switchedContent);
    showSwitchedContent = true;
    Invalidate();
}

void ZButton::HideSwitchedContent() {
    showSwitchedContent = false;
    Invalidate();
}

void ZButton::SetGroupValue(const ZValueRef<int>& variable, int value, ZButton* groupMember) {
    LeaveGroup();
    if (groupMember) nextInGroup = std::exchange(groupMember->nextInGroup, this);
    groupValue = variable;
    switchable = true;
    SetSwitchedValue(value);
}

void ZButton::LeaveGroup() {
    ZButton* previous = this;
    while (previous->nextInGroup != this) previous = previous->nextInGroup;
    previous->nextInGroup = nextInGroup;
    nextInGroup = this;
}

void ZButton::SetSwitchedValue(int value) {
    switchedValue = value;
    Invalidate();
}

void ZButton::SetUnswitchedValue(int value) {
    unswitchedValue = value;
    Invalidate();
}

ZContent ZButton::GetShownContent() {
    return showSwitchedContent && switchedState.Get() ? switchedContent : content;
}

void ZButton::OnContentChanged(ZContent& installed) {
    installed.Edit().alignment = static_cast<uint8_t>(ZAlignment::Center);
}

void ZButton::LoadFromXml(const ZXMLItem& item) {
    ZControlContent::LoadFromXml(item);
    ZReadAttribute(item, "switchable", switchable);
    ZReadAttribute(item, "unswitchable", unswitchable);
    if (const auto on = ZFindAttribute<bool>(item, "switched")) SetSwitched(*on);
    if (const auto value = ZFindAttribute<int>(item, "switchedvalue")) SetSwitchedValue(*value);
    if (const auto value = ZFindAttribute<int>(item, "unswitchedvalue")) SetUnswitchedValue(*value);
    ZReadAttribute(item, "modalvalue", modalValue);
    if (const auto on = ZFindAttribute<bool>(item, "showbackground")) SetButtonBackground(*on);
    if (ZFindAttribute<bool>(item, "default").value_or(false)) SetDefault();
}

uint8_t ZButton::GetDrawState() const {
    const uint8_t state = ZControlContent::GetDrawState() & ~ZDrawState::Pressed;
    return IsSwitched() || pressedByMouse || pressedByKey ? state | ZDrawState::Pressed : state;
}

void ZButton::DrawBackground(ZDrawer& drawer) {
    if (controlType != ZControlType::NoBackground) return ZControlContent::DrawBackground(drawer);
    const uint8_t state = GetDrawState();
    selectedDrawing = state & ZDrawState::Pressed;
    const ZColor color = drawer.GetStateColor(backgroundColorIndex);
    if (selectedDrawing)
        Tint(drawer, ZFade(ZComplement(color), PressedTintOpacity));
    else if (state & ZDrawState::Hot)
        Tint(drawer, ZFade(color, HotTintOpacity));
}

bool ZButton::OnEvent(const ZSystemEvent& event) {
    if (IsEnterKey(event)) return OnEnterKey(event);
    switch (event.type) {
        case ZSystemEvent::LeftDown:
            if (SetPressedByMouse(true)) OnPress(event.x, event.y);
            return true;
        case ZSystemEvent::LeftUp:
            if (SetPressedByMouse(false)) OnRelease(event.x, event.y);
            return true;
        case ZSystemEvent::MouseLeave:  // during a press: the capture is lost
            if (SetPressedByMouse(false)) OnPressCancelled();
            break;
        case ZSystemEvent::FocusLost:
            if (SetPressedByKey(false)) OnPressCancelled();
            break;
        case ZSystemEvent::Hidden:
            if (SetPressedByMouse(false)) OnPressCancelled();
            if (SetPressedByKey(false)) OnPressCancelled();
            break;
        default:
            break;
    }
    return ZControlContent::OnEvent(event);
}

bool ZButton::OnWindowEvent(const ZSystemEvent& event) {
    if (IsEnterKey(event) && (pressedByKey || (defaultButton && IsShown()))) return OnEnterKey(event);
    const bool isDeactivation = event.type == ZSystemEvent::Activation && !event.activated;
    if (isDeactivation && SetPressedByKey(false)) OnPressCancelled();
    return ZControlContent::OnWindowEvent(event);
}

bool ZButton::OnEnterKey(const ZSystemEvent& event) {
    if (event.type == ZSystemEvent::KeyDown) {
        if (!IsEnabled()) return false;
        if (SetPressedByKey(true)) OnKeyPress(event.x, event.y);
        return true;
    }
    // The key may have been pressed elsewhere: in a menu that it closed, or on another button.
    if (!SetPressedByKey(false)) return false;
    OnKeyRelease(event.x, event.y);
    return true;
}

void ZButton::OnRelease(int windowX, int windowY) {
    if (HitTest(windowX, windowY) && IsEnabled()) Click(windowX, windowY);
}

bool ZButton::SetPressedByMouse(bool isPressed) {
    if (std::exchange(pressedByMouse, isPressed) == isPressed) return false;
    Invalidate();
    return true;
}

bool ZButton::SetPressedByKey(bool isPressed) {
    if (std::exchange(pressedByKey, isPressed) == isPressed) return false;
    // A deactivated window misses the key's release, and only window event handlers get the deactivation.
    if (!defaultButton) isPressed ? AddWindowEventHandler() : RemoveWindowEventHandler();
    Invalidate();
    return true;
}

bool ZButton::SaveState(ZXMLItem& item) {
    const bool saved = ZControlContent::SaveState(item);
    if (!switchable && !groupValue.IsOutside()) return saved;
    item.SetIntAttribute("switched", IsSwitched());
    return true;
}

void ZButton::LoadState(const ZXMLItem& item) {
    ZControlContent::LoadState(item);
    const std::optional<bool> on = ZFindAttribute<bool>(item, "switched");
    // In a group, only the button that was on sets the variable.
    if (on && (groupValue.IsOutside() ? *on : switchable)) SetSwitched(*on);
}

void ZRepeaterButton::OnPress(int windowX, int windowY) {
    if (pressedByMouse && pressedByKey) return;
    currentInterval = firstDelay;
    SetTimer(currentInterval);
    Click(windowX, windowY);
}

void ZRepeaterButton::OnTimer() {
    if (!IsEnabled()) return KillTimer();
    currentInterval = std::max(currentInterval * 9 / 10, minimumInterval);
    SetTimer(currentInterval);
    const Point mouse = GetCursorPosition();
    Click(mouse.x, mouse.y);
}

ZButtonWithInfo::ZButtonWithInfo(ZControl* parentControl, const ZString& controlId, const ZString& title,
                                 const ZString& description, std::optional<ZStdIcon> icon)
    : ZButton(parentControl, controlId) {
    const ZString image =
        icon ? ZFormat("<img icon={0} align=center valign=center>", ZEnum<ZStdIcon>::GetName(*icon))
             : ZString();
    content = ZStmlContent(ZFormat(
        "<tr padding=0 cellspaces=0 height=100%><td valign=center width=MaxStdIconSizeX padding=3>{0}</td>"
        "<td valign=center autosize=1><p><b>{1}</b><p>{2}</td></tr>",
        image, title, description));
    content.Edit().alignment = static_cast<uint8_t>(ZAlignment::Left);
}
