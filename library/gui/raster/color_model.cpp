#include "gui/raster/color_model.h"

#include <cmath>

#include "gui/raster/pixel_operations.h"

ZColor ZSetHSVf(ZColor color, float hue, float saturation, float value) {
    if (saturation == 0) {
        const int grey = static_cast<int>(value * 255);
        return ZColor(grey, grey, grey, color.alpha);
    }
    const float position = hue * 6;
    if (!(position >= 0 && position < 6)) return color;
    const int sector = static_cast<int>(position);
    const float part = position - static_cast<float>(sector);
    const auto channel = [](float x) { return static_cast<int>(std::floor(x * 255.0 + 0.5)); };
    return ZFromSector(sector, channel(value), channel(value * (1 - saturation)),
                       channel(value * (1 - saturation * (1 - part))),
                       channel(value * (1 - saturation * part)), color.alpha);
}

ZColor ZColorize(ZColor color, ZColor tint, bool withSaturation) {
    const ZHSV own = ZGetHSV(color), wanted = ZGetHSV(tint);
    const uint8_t saturation = withSaturation ? wanted.saturation : own.saturation;
    return ZMix(ZSetHSV(color, {wanted.hue, saturation, own.value}), color, tint.alpha);
}
