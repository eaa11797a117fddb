#include "values/value.h"

#include "values/rounding.h"

void ZValue::Store(ZXMLItem& item) {
    item.SetAttribute(name, ToString());
}

void ZValue::Load(const ZXMLItem& item) {
    if (const ZString* text = item.FindAttribute(name))
        FromString(*text);
    else
        ResetToDefault();
}

void ZValue::LoadDefinition(ZXMLItem& element) {
    name = element.GetAttribute("id", name);
}

ZString ZValue::GetDisplayText() {
    return textHandler ? textHandler(*this, {}) : FormatValue();
}

bool ZValue::SetFromDisplayText(const ZString& text) {
    if (!textHandler) return ParseDisplayText(text);
    textHandler(*this, text);
    Clamp();
    return true;
}

ZContent ZValue::GetIndexText(int index) {
    return GetDisplayTextFrom01(GetIndexPosition(index));
}

bool ZValue::SetIndex(int index) {
    return SetNormalized(GetIndexPosition(index));
}

int ZValue::GetStepIndex() {
    const int count = GetValueCount();
    return count > 1 ? ZTruncate<int>(ZRoundHalfUp(GetNormalized() * (count - 1))) : 0;
}

double ZValue::GetIndexPosition(int index) {
    const int count = GetValueCount();
    return count > 1 ? static_cast<double>(index) / (count - 1) : 0;
}
