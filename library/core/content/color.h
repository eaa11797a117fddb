#pragma once

#include <cstdint>

#include "core/text/string.h"

// A colour with straight alpha, in the byte order of the bitmaps.
struct ZColor {
    uint8_t blue = 0;
    uint8_t green = 0;
    uint8_t red = 0;
    uint8_t alpha = 255;

    constexpr ZColor() = default;
    constexpr ZColor(int r, int g, int b, int a = 255)
        : blue(static_cast<uint8_t>(b)),
          green(static_cast<uint8_t>(g)),
          red(static_cast<uint8_t>(r)),
          alpha(static_cast<uint8_t>(a)) {}
    constexpr bool operator==(const ZColor&) const = default;

    // "RRGGBB", or "RRGGBBAA" when the text is exactly eight characters long. It may begin with "#", as on
    // web pages.
    static ZColor ParseHex(const ZString& text);
    // "RRGGBBAA"
    ZString ToHexText() const;
};
