#include "gui/raster/bitmap.h"

#include <algorithm>
#include <utility>

#include "gui/raster/alpha_mask.h"
#include "gui/raster/color_model.h"
#include "gui/raster/pixel_operations.h"

void ZBitmap::CheckSize(int newWidth, int newHeight) {
    constexpr int64_t mostPixels = 1 << 26;
    if (int64_t{newWidth} * newHeight > mostPixels)
        throw ZException(ZTranslate("Could not create system bitmap with direct access."));
}

void ZBitmap::Free() {
    colors = {};
    indices = {};
    width = height = 0;
    ResetClipRect();
}

void ZBitmap::SetSize(int newWidth, int newHeight) {
    if (newWidth == width && newHeight == height && !IsIndexed()) return;
    Free();
    if (newWidth <= 0 || newHeight <= 0) return;
    CheckSize(newWidth, newHeight);
    colors.assign(static_cast<size_t>(newWidth) * newHeight, ZColor(0, 0, 0, 0));
    width = newWidth;
    height = newHeight;
    ResetClipRect();
}

void ZBitmap::SetSizeIndexed(int newWidth, int newHeight, const Palette& palette) {
    if (newWidth == width && newHeight == height && IsIndexed()) return;
    Free();
    if (newWidth <= 0 || newHeight <= 0) return;
    CheckSize(newWidth, newHeight);
    colors.assign(palette.begin(), palette.end());
    indices.assign(static_cast<size_t>(newWidth) * newHeight, 0);
    width = newWidth;
    height = newHeight;
}

void ZBitmap::CopyFrom(const ZBitmap& source) {
    colors = source.colors;
    indices = source.indices;
    width = source.width;
    height = source.height;
    ResetClipRect();
}

void ZBitmap::ShareFrom(ZBitmap& source) {
    if (&source == this) return;
    colors = std::move(source.colors);
    indices = std::move(source.indices);
    width = source.width;
    height = source.height;
    ResetClipRect();
    source.Free();
}

void ZBitmap::ScaledCopyFrom(const ZBitmap& source, int newWidth, int newHeight) {
    if (source.width == newWidth && source.height == newHeight) return CopyFrom(source);
    Free();
    SetSize(newWidth, newHeight);
    StretchBlt<ZColorOp::Copy>(clip, source, 0, 0, static_cast<float>(source.width - 1),
                               static_cast<float>(source.height - 1), 255);
}

void ZBitmap::Resize(int newWidth, int newHeight) {
    if (newWidth == width && newHeight == height) return;
    ZBitmap scaled;
    scaled.ScaledCopyFrom(*this, newWidth, newHeight);
    ShareFrom(scaled);
}

void ZBitmap::SetClipRect(const ZRect& rect) {
    if (IsIndexed())
        clip = ZRect();
    else
        ZBaseBitmap::SetClipRect(rect);
}

void ZBitmap::FlipVertical() {
    const auto flip = [this](auto& pixels) {
        for (int top = 0, bottom = height - 1; top < bottom; ++top, --bottom)
            std::swap_ranges(pixels.begin() + static_cast<ptrdiff_t>(top) * width,
                             pixels.begin() + static_cast<ptrdiff_t>(top + 1) * width,
                             pixels.begin() + static_cast<ptrdiff_t>(bottom) * width);
    };
    if (IsIndexed())
        flip(indices);
    else
        flip(colors);
}

void ZBitmap::SetAlpha(uint8_t alpha) {
    for (ZColor& color : colors) color.alpha = alpha;
}

void ZBitmap::Fill(ZColor color) {
    std::fill(colors.begin(), colors.end(), color);
}

void ZBitmap::InvertColors() {
    for (ZColor& color : colors) color = ZComplement(color);
}

void ZBitmap::Colorize(ZColor tint, bool withSaturation) {
    for (ZColor& color : colors) color = ZColorize(color, tint, withSaturation);
}

void ZBitmap::AdjustSaturation(int offset, float factor) {
    for (ZColor& pixel : colors) {
        ZHSV hsv = ZGetHSV(pixel);
        const float scaled = std::clamp(static_cast<float>(hsv.saturation) * factor, -65536.f, 65536.f);
        hsv.saturation =
            static_cast<uint8_t>(std::clamp<int64_t>(int64_t{static_cast<int>(scaled)} + offset, 0, 255));
        pixel = ZSetHSV(pixel, hsv);
    }
}

void ZBitmap::AdjustContrastBrightness(int factor, int offset) {
    std::array<uint8_t, 256> table;
    for (int64_t value = 0; value < 256; ++value)
        table[value] =
            static_cast<uint8_t>(std::clamp<int64_t>(127 + offset + (value - 127) * factor / 255, 0, 255));
    for (int y = clip.top; y <= clip.bottom; ++y) {
        ZColor* const row = Row(y);
        for (int x = clip.left; x <= clip.right; ++x)
            row[x] = ZColor(table[row[x].red], table[row[x].green], table[row[x].blue], row[x].alpha);
    }
}

void ZBitmap::ToAlphaMask(ZAlphaMask& mask) const {
    mask.SetSize(width, height);
    for (int y = 0; y < height; ++y) {
        uint8_t* const row = mask.Row(y);
        if (IsIndexed())
            std::transform(IndexRow(y), IndexRow(y) + width, row,
                           [this](uint8_t index) { return colors[index].alpha; });
        else
            std::transform(Row(y), Row(y) + width, row, [](ZColor pixel) { return pixel.alpha; });
    }
}

ZBitmap ZBitmap::ToTrueColor() const {
    ZBitmap result(width, height);
    std::transform(indices.begin(), indices.end(), result.colors.begin(),
                   [this](uint8_t index) { return colors[index]; });
    return result;
}
