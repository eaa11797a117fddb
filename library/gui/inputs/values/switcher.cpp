#include "gui/inputs/values/switcher.h"

#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/usage.h"
#include "gui/controls/widgets/button.h"
#include "gui/lists/menu/menu.h"

ZSwitcher::ZSwitcher(ZControl* parentControl, const ZString& controlId, ZValueHandle shownValue)
    : ZControlValue(parentControl, controlId, std::move(shownValue)) {
    controlType = ZControlType::Switcher;
    layoutRatioY = 0;
    AddStepButton("Up", ZStdIcon::Right, 1);
    AddStepButton("Down", ZStdIcon::Left, -1);
    ApplyDefaultSize();
}

ZSwitcher::~ZSwitcher() = default;

void ZSwitcher::AddStepButton(const ZString& buttonId, ZStdIcon icon, int steps) {
    auto& button = AddLayout<ZLayoutRight>().Add<ZRepeaterButton>(buttonId, icon);
    button.controlType = ZControlType::NoBackground;
    button.useParentHelp = true;
    button.clickEvent.AddHandler(this, [this, steps] { StepBy(steps); });
}

void ZSwitcher::StepBy(int steps) {
    if (value && value->StepBy(steps, 0)) OnEdited();
}

void ZSwitcher::ShowValueMenu() {
    if (!HasValueList() || !valueMenuEnabled) return;
    valueMenu = std::make_unique<ZMenu>();
    listedValue = value.Watch();
    for (int index = 0; index < value->GetValueCount(); ++index)
        valueMenu->NewItem(value->GetIndexText(index), index);
    if (const int columns = value->GetMenuColumnCount(); columns > 0) valueMenu->SetColumnCount(columns);
    valueMenu->closeEvent.AddHandler(this, &ZSwitcher::OnMenuChoice);
    valueMenu->Show(this);
    valueMenu->SetSelectedIndex(value->GetStepIndex());
}

// While the menu was open, the value may have been replaced, or its list shortened.
void ZSwitcher::OnMenuChoice() {
    const int index = valueMenu->chosenValue;
    if (index < 0 || listedValue.expired() || index >= value->GetValueCount()) return;
    value->SetIndex(index);
    OnEdited();
}

bool ZSwitcher::OnEvent(const ZSystemEvent& event) {
    switch (event.type) {
        case ZSystemEvent::LeftUp:
            if (!HasValueList() || !bounds.Contains(ToLocal(event))) break;
            ShowValueMenu();
            return true;
        case ZSystemEvent::MouseWheel:
            StepValue(event.GetWheelNotches());
            return true;
        case ZSystemEvent::KeyDown:
        case ZSystemEvent::KeyUp:
            if (OnValueKey(event)) return true;
            break;
        default:
            break;
    }
    return ZControlValue::OnEvent(event);
}

bool ZSwitcher::OnValueKey(const ZSystemEvent& event) {
    const bool isDown = event.type == ZSystemEvent::KeyDown;
    if (event.keyCode == ZKey::Enter && HasValueList()) {
        if (isDown) ShowValueMenu();
        return true;
    }
    if (event.keyCode != ZKey::Up && event.keyCode != ZKey::Down) return false;
    if (isDown) StepBy(event.keyCode == ZKey::Up ? 1 : -1);
    return true;
}

ZStdCursor ZSwitcher::GetCursor(int localX, int localY, ZCursor*& own) {
    return HasValueList() ? ZStdCursor::Link : ZControlValue::GetCursor(localX, localY, own);
}

void ZSwitcher::DescribeUsage(ZXMLItem& item) {
    ZControlValue::DescribeUsage(item);
    ZDescribeControl(
        item, "Switcher",
        "Switcher is an alternative to tracker or knob controls, but it has only a limited set of values.");
    ZAddUsageLines(
        item,
        {"<control>Left mouse button</control> shows a menu with a list of all possible values. This "
         "function might be unavailable in certain cases when the number of possible values is too high.",
         "<control>Up</control> and <control>down</control> arrow keys, <control>buttons</control> in the "
         "control and <control>mouse-wheel</control> increase or decrease the value."});
}
