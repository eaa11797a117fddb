#include "core/content/color.h"

ZColor ZColor::ParseHex(const ZString& text) {
    const ZString digits = text.FindChar('#') == 0 ? text.SubString(1) : text;
    const auto value = static_cast<uint32_t>(digits.ToInt64(16));
    const bool hasAlpha = digits.Length() == 8;
    const uint32_t rgb = hasAlpha ? value >> 8 : value;
    return ZColor(rgb >> 16 & 0xFF, rgb >> 8 & 0xFF, rgb & 0xFF, hasAlpha ? value & 0xFF : 255);
}

ZString ZColor::ToHexText() const {
    const uint32_t rgba = static_cast<uint32_t>(red) << 24 | green << 16 | blue << 8 | alpha;
    return ZString::FromUnsigned(rgba, 16, 8, '0');
}
