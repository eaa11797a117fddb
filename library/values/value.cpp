#include "values/value.h"

void ZValue::Store(ZXMLItem& item) {
    item.SetAttribute(name, ToString());
}

void ZValue::Load(ZXMLItem& item) {
    if (item.HasAttribute(name))
        FromString(item.GetCachedAttribute());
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
    bool changed = true;
    if (textHandler)
        textHandler(*this, text);
    else
        changed = ParseDisplayText(text);
    Clamp();
    return changed;
}

ZContent ZValue::GetIndexText(int index) {
    return GetDisplayTextFrom01(GetIndexPosition(index));
}

bool ZValue::SetIndex(int index) {
    return SetNormalized(GetIndexPosition(index));
}

double ZValue::GetIndexPosition(int index) {
    const int count = GetValueCount();
    return count > 1 ? static_cast<double>(index) / (count - 1) : 0;
}
