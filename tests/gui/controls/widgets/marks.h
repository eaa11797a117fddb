#pragma once

#include <cstdlib>

#include "gui/raster/bitmap.h"

// The smallest rectangle around all pixels of this colour, which blending may have rounded.
inline ZRect FindColor(const ZBitmap& picture, ZColor color) {
    const auto matches = [color](ZColor pixel) {
        return std::abs(pixel.red - color.red) <= 4 && std::abs(pixel.green - color.green) <= 4 &&
               std::abs(pixel.blue - color.blue) <= 4;
    };
    ZRect found;
    for (int y = 0; y < picture.Height(); ++y)
        for (int x = 0; x < picture.Width(); ++x)
            if (matches(picture.Row(y)[x])) found = found.United({x, y, x, y});
    return found;
}
