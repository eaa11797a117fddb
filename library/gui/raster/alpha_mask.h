#pragma once

#include <vector>

#include "gui/raster/bitmap.h"

// How much of each pixel a shape covers, 0 to 255: the image of a glyph, or the outline of a window. Drawn in
// one colour with ZDrawer::BitBltMask.
class ZAlphaMask : public ZBaseBitmap {
public:
    // A run of covered pixels of one row, both columns included.
    struct Span {
        int row;
        int first;
        int last;
        bool operator==(const Span&) const = default;
    };

    // Nothing is covered at first.
    void SetSize(int newWidth, int newHeight);
    void Free() { SetSize(0, 0); }

    uint8_t* Row(int y) { return values.data() + static_cast<size_t>(y) * width; }
    const uint8_t* Row(int y) const { return values.data() + static_cast<size_t>(y) * width; }

    // Changes nothing outside the clip rectangle.
    void SetValue(int x, int y, uint8_t value);

    // A picture of the mask's size in one colour.
    void ToColoredBitmap(ZBitmap& bitmap, ZColor color) const;

    // Lists the covered pixels, so that drawing skips all others. Call it again after changing the mask.
    void BuildSpans();
    const std::vector<Span>& Spans() const { return spans; }
    bool HasSpans() const { return hasSpans; }

private:
    std::vector<uint8_t> values;
    std::vector<Span> spans;  // from the top down, in each row from the left
    bool hasSpans = false;
};
