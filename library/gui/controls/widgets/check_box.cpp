#include "gui/controls/widgets/check_box.h"

#include "gui/controls/markup/attributes.h"
#include "gui/controls/style.h"
#include "gui/richtext/stml.h"

namespace {

using enum ZCheckBoxState;

// A number that is no valid state counts as On.
ZCheckBoxState ToState(int number) {
    return number >= 0 && number < ZEnum<ZCheckBoxState>::Count ? ZCheckBoxState{number} : On;
}

}  // namespace

ZCheckBox::ZCheckBox(ZControl* parentControl, const ZString& controlId, const ZContent& label,
                     const ZValueRef<bool>& check)
    : ZControlContent(parentControl, controlId, label) {
    hoverHighlight = true;
    controlType = ZControlType::CheckBox;
    layoutRatioY = 0;
    SetCheck(check);
    defaultCheck = GetState();
    ApplyDefaultSize();
}

ZCheckBox::~ZCheckBox() {
    if (group) std::erase(group->members, this);
}

ZCheckBoxState ZCheckBox::GetState() const {
    return ToState(boundSwitch.IsOutside() ? boundSwitch.Get() : static_cast<int>(state.Get()));
}

void ZCheckBox::SetCheck(const ZValueRef<bool>& check) {
    if (check.assigned && !check.IsOutside()) return SetState(ToState(check.own));
    const bool leftVariable = state.Adopt({});
    if (boundSwitch.Adopt(check) || leftVariable) OnStateChanged();
}

void ZCheckBox::SetState(const ZValueRef<ZCheckBoxState>& check) {
    if (check.assigned && !check.IsOutside()) {
        if (Write(check.own)) OnStateChanged();
        return;
    }
    const bool leftVariable = boundSwitch.Adopt({});
    if (state.Adopt(check) || leftVariable) OnStateChanged();
}

void ZCheckBox::Toggle() {
    const int count = threeState ? 3 : 2;
    const int next = static_cast<int>(GetState()) + 1;
    SetState(next < count ? ToState(next) : Off);
    PostNotify();
}

bool ZCheckBox::Write(ZCheckBoxState check) {
    // A bool has no third state, so Grayed switches it off.
    return boundSwitch.IsOutside() ? boundSwitch.Adopt(check == On) : state.Adopt(check);
}

void ZCheckBox::OnStateChanged() {
    Invalidate();
    if (group) group->Select(this);
}

const ZCheckBox::StateImage& ZCheckBox::GetStateImage(ZCheckBoxState check) const {
    const auto index = static_cast<size_t>(check);
    if (index >= stateImages.size()) throw ZException("Invalid checkbox state to get image to.");
    return stateImages[index];
}

void ZCheckBox::SetStateImage(ZCheckBoxState check, const StateImage& image) {
    stateImages.at(static_cast<size_t>(check)) = image;
    Invalidate();
}

void ZCheckBox::LoadFromXml(const ZXMLItem& item) {
    ZControlContent::LoadFromXml(item);
    if (ZReadAttribute(item, "threestate", threeState)) UpdateLayout();
    if (const auto on = ZFindAttribute<bool>(item, "default")) defaultCheck = ToState(*on);
    if (const auto on = ZFindAttribute<bool>(item, "check")) SetCheck(*on);
}

int ZCheckBox::GetMarkWidth() const {
    return GetStyle().GetMetric(ZStdMetric::CheckBoxIconSize);
}

ZControl::Size ZCheckBox::ComputeContentSize() {
    const Size size = ZControlContent::ComputeContentSize();
    return {size.x + GetMarkWidth(), size.y};
}

int ZCheckBox::ComputePlasticSize(bool widthFromHeight, int size) {
    if (widthFromHeight) return ZControlContent::ComputePlasticSize(true, size) + GetMarkWidth();
    return ZControlContent::ComputePlasticSize(false, size - GetMarkWidth());
}

void ZCheckBox::AdjustContentRects(ZRect& ownBounds, ZRect& client) {
    ownBounds.left += GetMarkWidth();
    client.left += GetMarkWidth();
}

bool ZCheckBox::OnEvent(const ZSystemEvent& event) {
    const bool isEnter = event.keyCode == ZKey::Enter;
    if (event.type == ZSystemEvent::LeftDown) {
        if (HitTest(event.x, event.y)) Toggle();
        return true;
    }
    if (event.type == ZSystemEvent::KeyDown && isEnter) {
        Toggle();
        return true;
    }
    return (event.type == ZSystemEvent::KeyUp && isEnter) || ZControlContent::OnEvent(event);
}

bool ZCheckBox::SaveState(ZXMLItem& item) {
    ZControlContent::SaveState(item);
    item.SetIntAttribute("check", static_cast<int>(GetState()));
    return true;
}

// Does not tell the group, since each of its boxes loads its own state.
void ZCheckBox::LoadState(const ZXMLItem& item) {
    ZControlContent::LoadState(item);
    const std::optional<int> saved = ZFindAttribute<int>(item, "check");
    if (Write(saved ? ToState(*saved) : defaultCheck)) Invalidate();
}

ZCheckBoxWithInfo::ZCheckBoxWithInfo(ZControl* parentControl, const ZString& controlId, const ZString& title,
                                     const ZString& description, const ZValueRef<bool>& check)
    : ZCheckBox(parentControl, controlId, ZStmlContent(ZFormat("<b>{0}</b><p>{1}", title, description)),
                check) {
    content.Edit().alignment = static_cast<uint8_t>(ZAlignment::Left);
}

ZCheckBoxGroup::~ZCheckBoxGroup() {
    for (ZCheckBox* box : members) box->group = nullptr;
}

void ZCheckBoxGroup::Add(ZCheckBox& box) {
    if (box.group) std::erase(box.group->members, &box);
    if (GetCurrent()) box.Write(Off);
    members.Add(&box);
    box.group = this;
    box.Invalidate();
}

void ZCheckBoxGroup::Select(ZCheckBox* box) {
    for (ZCheckBox* member : members)
        if (member->Write(member == box ? On : Off)) member->Invalidate();
}

ZCheckBox* ZCheckBoxGroup::GetCurrent() const {
    const int index = GetCurrentIndex();
    return index < 0 ? nullptr : members[index];
}

int ZCheckBoxGroup::GetCurrentIndex() const {
    const auto current = std::ranges::find_if(members, &ZCheckBox::IsChecked);
    return current == members.end() ? -1 : static_cast<int>(current - members.begin());
}
