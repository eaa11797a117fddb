#include "core/color.h"

ZColor ZColor::ParseHex(const ZString& text) {
    const auto value = static_cast<uint32_t>(text.ToInt64(16));
    const bool hasAlpha = text.Length() == 8;
    const uint32_t rgb = hasAlpha ? value >> 8 : value;
    return ZColor(rgb >> 16 & 0xFF, rgb >> 8 & 0xFF, rgb & 0xFF, hasAlpha ? value & 0xFF : 255);
}

ZString ZColor::ToHexText() const {
    const uint32_t rgb = static_cast<uint32_t>(red) << 16 | green << 8 | blue;
    if (alpha == 255) return ZString::FromUnsigned(rgb, 16, 6, '0');
    return ZString::FromUnsigned(static_cast<uint64_t>(rgb) << 8 | alpha, 16, 8, '0');
}
