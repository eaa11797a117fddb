#pragma once

#include <gtest/gtest.h>

#include <ostream>
#include <string>

#include "gui/raster/bitmap.h"

inline void PrintTo(ZColor color, std::ostream* out) {
    *out << "{r " << int{color.red} << ", g " << int{color.green} << ", b " << int{color.blue} << ", a "
         << int{color.alpha} << "}";
}

// Shows what a primitive does to each pixel: drawn with Copy in the colour `ink`, a pixel's alpha is its
// coverage. Rows read like "- 64 255", where - was not touched.
class CoverageSheet : public ZBitmap {
public:
    static constexpr ZColor ink{0, 0, 0};

    CoverageSheet(int width, int height) : ZBitmap(width, height) { Fill(paper); }

    std::string Show(int y) const {
        std::string text;
        for (int x = 0; x < Width(); ++x) {
            const ZColor pixel = Row(y)[x];
            text += (x ? " " : "") + (pixel == paper ? "-" : std::to_string(pixel.alpha));
        }
        return text;
    }

private:
    static constexpr ZColor paper{1, 1, 1, 1};
};

// Counts how often each pixel is drawn: drawn with AddAndOverflow in the colour `one`. Rows read like "0121".
class CountSheet : public ZBitmap {
public:
    static constexpr ZColor one{1, 1, 1};

    using ZBitmap::ZBitmap;

    std::string Show(int y) const {
        std::string text;
        for (int x = 0; x < Width(); ++x) text += std::to_string(Row(y)[x].blue);
        return text;
    }
};
