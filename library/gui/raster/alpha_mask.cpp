#include "gui/raster/alpha_mask.h"

#include "gui/raster/color_model.h"

#include <algorithm>

void ZAlphaMask::SetSize(int newWidth, int newHeight) {
    const bool empty = newWidth <= 0 || newHeight <= 0;
    values.assign(empty ? 0 : static_cast<size_t>(newWidth) * newHeight, 0);
    width = empty ? 0 : newWidth;
    height = empty ? 0 : newHeight;
    spans.clear();
    hasSpans = false;
    ResetClipRect();
}

void ZAlphaMask::SetValue(int x, int y, uint8_t value) {
    if (x >= clip.left && x <= clip.right && y >= clip.top && y <= clip.bottom) Row(y)[x] = value;
}

void ZAlphaMask::BuildSpans() {
    spans.clear();
    const auto covered = [](uint8_t value) { return value != 0; };
    for (int y = 0; y < height; ++y) {
        const uint8_t* const row = Row(y);
        const uint8_t* const end = row + width;
        for (const uint8_t* first = std::find_if(row, end, covered); first != end;) {
            const uint8_t* const last = std::find_if_not(first, end, covered);
            spans.push_back({y, static_cast<int>(first - row), static_cast<int>(last - row) - 1});
            first = std::find_if(last, end, covered);
        }
    }
    hasSpans = true;
}

void ZAlphaMask::ToColoredBitmap(ZBitmap& bitmap, ZColor color) const {
    bitmap.SetSize(width, height);
    std::ranges::transform(values, bitmap.Colors().begin(),
                           [color](uint8_t coverage) { return ZFade(color, coverage); });
}
