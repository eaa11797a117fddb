#include "values/store_context.h"

void ZStoreContext::WriteValue(const ZString& name, double value) const {
    if (std::isfinite(value))
        item->SetDoubleAttribute(name, value);
    else
        item->RemoveAttribute(name);
}

void ZStoreContext::WriteValue(const ZString& name, float value) const {
    if (std::isfinite(value))
        item->SetAttributeFloat(name, value);
    else
        item->RemoveAttribute(name);
}

void ZStoreContext::ReadValue(const ZString& text, double& value) {
    const double number = text.ToDouble();
    if (std::isfinite(number)) value = number;
}

void ZStoreContext::ReadValue(const ZString& text, float& value) {
    const float number = static_cast<float>(text.ToDouble());
    if (std::isfinite(number)) value = number;
}
