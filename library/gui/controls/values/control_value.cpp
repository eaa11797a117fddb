#include "gui/controls/values/control_value.h"

#include <cmath>

#include "values/create_value.h"

namespace {

constexpr uint8_t CentredLine =
    ZTextLayoutBits::SingleLine | ZTextLayoutBits::Centre | ZTextLayoutBits::VerticalCentre;

void LoadValue(const ZValueHandle& value, const ZXMLItem& item) {
    if (!value) return;
    value->Load(item);
    value->Clamp();
}

}  // namespace

ZControlValue::ZControlValue(ZControl* parentControl, const ZString& controlId, ZValueHandle shownValue,
                             ZValueHandle upperValue)
    : ZControlContent(parentControl, controlId),
      value(std::move(shownValue)),
      maxValue(std::move(upperValue)) {
    ZControlValue::Refresh();
}

void ZControlValue::SetValue(ZValueHandle newValue) {
    value = std::move(newValue);
    Refresh();
}

bool ZControlValue::HasValueList() const {
    // Every whole number of a range is a choice, and a menu of millions would never open.
    constexpr int longestList = 10'000;
    const int count = value && !maxValue ? value->GetValueCount() : 0;
    return 0 < count && count <= longestList;
}

ZControlValue::Limit ZControlValue::StepValue(int steps, Limit limit) {
    const ZValueHandle& edited = GetHandle(limit);
    return value && edited && steps != 0 && edited->Step(steps) ? OnEdited(limit) : limit;
}

ZControlValue::Limit ZControlValue::SetValueNormalized(double position, Limit limit) {
    const ZValueHandle& edited = GetHandle(limit);
    if (!value || !edited || std::isnan(position)) return limit;
    return edited->SetNormalized(std::clamp(position, 0.0, 1.0)) ? OnEdited(limit) : limit;
}

void ZControlValue::ResetValues() {
    const bool lowerChanged = value && value->ResetToDefault();
    const bool upperChanged = maxValue && maxValue->ResetToDefault();
    if (lowerChanged || upperChanged) OnEdited();
}

ZControlValue::Limit ZControlValue::OnEdited(Limit limit) {
    if (OrderLimits()) limit = limit == Limit::Lower ? Limit::Upper : Limit::Lower;
    Refresh();
    PostNotify();
    return limit;
}

bool ZControlValue::OrderLimits() {
    if (!value || !maxValue) return false;
    const double lower = value->GetNormalized();
    const double upper = maxValue->GetNormalized();
    if (upper >= lower) return false;
    value->SetNormalized(upper);
    maxValue->SetNormalized(lower);
    return true;
}

void ZControlValue::Refresh() {
    if (!value) {
        SetContent("");
        return;
    }
    ZString text = value->GetDisplayText();
    if (maxValue) text += " .. " + maxValue->GetDisplayText();
    SetContent(ZContent(text, CentredLine));
}

void ZControlValue::UpdatePlacement() {
    ZControlContent::UpdatePlacement();
    Refresh();
}

void ZControlValue::LoadFromXml(const ZXMLItem& item) {
    ZControlContent::LoadFromXml(item);
    if (ZXMLItem* element = item.FindSubItem("value")) value = ZCreateValue(*element);
    if (ZXMLItem* element = item.FindSubItem("maxvalue")) maxValue = ZCreateValue(*element);
    Refresh();
}

bool ZControlValue::SaveState(ZXMLItem& item) {
    const bool hasState = ZControlContent::SaveState(item);
    if (value) value->Store(item);
    if (maxValue) maxValue->Store(*item.GetOrAddSubItem("MaxValue"));
    return hasState || value || maxValue;
}

void ZControlValue::LoadState(const ZXMLItem& item) {
    ZControlContent::LoadState(item);
    const ZXMLItem none;
    const ZXMLItem* upper = item.FindSubItem("MaxValue");
    LoadValue(value, item);
    LoadValue(maxValue, upper ? *upper : none);
    OrderLimits();
    Refresh();
    notifyCallback.Fire({nullptr, this});
}
