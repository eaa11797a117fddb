#pragma once

#include <algorithm>

#include "core/content/color.h"

// Colours by hue, saturation and value. In bytes the hue is a circle with red at 0, green at 85 and blue at
// 170.
struct ZHSV {
    uint8_t hue = 0;
    uint8_t saturation = 0;
    uint8_t value = 0;
    constexpr bool operator==(const ZHSV&) const = default;
};

constexpr ZHSV ZGetHSV(ZColor color) {
    const int red = color.red, green = color.green, blue = color.blue;
    const int value = std::max({red, green, blue});
    const int delta = value - std::min({red, green, blue});
    if (delta == 0) return {0, 0, static_cast<uint8_t>(value)};
    int hue = 0;
    if (red == value)
        hue = (green - blue) * 255 / (6 * delta);
    else if (green == value)
        hue = 85 + (blue - red) * 255 / (6 * delta);
    else
        hue = 170 + (red - green) * 255 / (6 * delta);
    return {static_cast<uint8_t>(hue), static_cast<uint8_t>(delta * 255 / value),
            static_cast<uint8_t>(value)};
}

// In each sixth of the hue circle one channel is the largest, one the smallest, and the third rises or falls.
constexpr ZColor ZFromSector(int sector, int value, int low, int rising, int falling, int alpha) {
    switch (sector) {
        case 0:
            return ZColor(value, rising, low, alpha);
        case 1:
            return ZColor(falling, value, low, alpha);
        case 2:
            return ZColor(low, value, rising, alpha);
        case 3:
            return ZColor(low, falling, value, alpha);
        case 4:
            return ZColor(rising, low, value, alpha);
        default:
            return ZColor(value, low, falling, alpha);
    }
}

// The colour with another hue, saturation and value; it keeps its alpha.
constexpr ZColor ZSetHSV(ZColor color, ZHSV hsv) {
    const int saturation = hsv.saturation, value = hsv.value;
    if (saturation == 0) return ZColor(value, value, value, color.alpha);
    const int position = 6 * hsv.hue & 255;
    const auto scaled = [&](int distance) {
        return ((255 - (distance * (saturation + 1) >> 8)) * (value + 1)) >> 8;
    };
    const int low = ((255 - saturation) * (value + 1)) >> 8;
    return ZFromSector(6 * hsv.hue >> 8, value, low, scaled(255 - position), scaled(position), color.alpha);
}

// Gives a colour another hue, saturation and value, as fractions 0 to 1. A hue of 1 or more names no colour
// and changes nothing.
ZColor ZSetHSVf(ZColor color, float hue, float saturation, float value);

// Black on light colours, white on dark ones.
constexpr ZColor ZGetContrastColor(ZColor color) {
    const int light = 19595 * color.red + 38469 * color.green + 7471 * color.blue;
    return light & 1 << 23 ? ZColor(0, 0, 0) : ZColor(255, 255, 255);
}

// Multiplies the colour's alpha by the opacity; 255 keeps it.
constexpr ZColor ZFade(ZColor color, int opacity) {
    return ZColor(color.red, color.green, color.blue, opacity * (color.alpha + 1) >> 8);
}

constexpr ZColor ZComplement(ZColor color) {
    return ZColor(255 - color.red, 255 - color.green, 255 - color.blue, color.alpha);
}

// Takes on the hue of a tint, or its hue and saturation, as far as the tint is opaque.
ZColor ZColorize(ZColor color, ZColor tint, bool withSaturation = false);

// Dark for light and light for dark, in the same hue.
constexpr ZColor ZInvertBrightness(ZColor color) {
    ZHSV hsv = ZGetHSV(color);
    hsv.value = static_cast<uint8_t>(255 - hsv.value);
    return ZSetHSV(color, hsv);
}

// The middle of a shaded fill: a light colour darker by the amount, a dark one lighter.
constexpr ZColor ZShade(ZColor color, uint8_t amount) {
    const int value = std::max({color.red, color.green, color.blue});
    const int shaded = (value >= 128 ? value - amount : value + amount) & 255;
    if (value == 0) return ZColor(shaded, shaded, shaded, color.alpha);
    return ZColor(color.red * shaded / value, color.green * shaded / value, color.blue * shaded / value,
                  color.alpha);
}
