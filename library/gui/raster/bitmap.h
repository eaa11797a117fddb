#pragma once

#include <array>
#include <vector>

#include "core/content/color.h"
#include "core/content/rect.h"
#include "core/list.h"
#include "core/object.h"
#include "core/tag_table.h"
#include "gui/raster/color_op.h"

class ZAlphaMask;
class ZResourceEntry;
class ZStream;

// What pictures and masks share. Width and height are both positive, or both 0.
class ZBaseBitmap : public ZObject {
public:
    int Width() const { return width; }
    int Height() const { return height; }
    bool IsEmpty() const { return width == 0; }
    ZRect GetArea() const { return {0, 0, width - 1, height - 1}; }

    // Drawing touches nothing outside this rectangle, which is cut to the size. A new size resets it.
    const ZRect& GetClipRect() const { return clip; }
    virtual void SetClipRect(const ZRect& rect) { clip = ZRect().Intersect(rect, GetArea()); }
    void ResetClipRect() { SetClipRect(GetArea()); }

    // Data that other code attaches to this object. They are not copied with it.
    ZTagTable tags;

protected:
    ZBaseBitmap() = default;
    ZBaseBitmap(const ZBaseBitmap& other) noexcept { *this = other; }
    ZBaseBitmap& operator=(const ZBaseBitmap& other) noexcept {
        width = other.width;
        height = other.height;
        clip = other.clip;
        return *this;
    }

    int width = 0;
    int height = 0;
    ZRect clip;
};

// A picture in memory and everything that can be drawn into it. Pixels are ZColor values with straight alpha,
// row after row from the top, without gaps. Controls draw through a ZDrawer, which calls the primitives here.
//
// An indexed picture has one byte per pixel and 256 colours. It can be drawn into others, but nothing is
// drawn into it: its clip rectangle is always empty.
class ZBitmap : public ZBaseBitmap {
public:
    using Point = ZVector2DT<int>;
    using PointF = ZVector2DT<double>;
    using Points = ZList<Point, 2>;
    using Palette = std::array<ZColor, 256>;

    ZBitmap() = default;
    ZBitmap(int newWidth, int newHeight) { SetSize(newWidth, newHeight); }
    ZBitmap(const ZBitmap& other) : ZBaseBitmap() { CopyFrom(other); }
    ZBitmap& operator=(const ZBitmap& other) {
        CopyFrom(other);
        return *this;
    }

    // New pixels are transparent. A bitmap that has this size already keeps its picture.
    void SetSize(int newWidth, int newHeight);
    void SetSizeIndexed(int newWidth, int newHeight, const Palette& palette);
    void Free();
    void CopyFrom(const ZBitmap& source);
    // Moves the source's picture here and leaves the source empty.
    void ShareFrom(ZBitmap& source);
    void ScaledCopyFrom(const ZBitmap& source, int newWidth, int newHeight);
    // Scales the picture.
    void Resize(int newWidth, int newHeight);

    // Replace the picture. Palette pictures and grey PNGs come out indexed. A failure may leave a part of it.
    void LoadPNG(ZStream& stream);
    void LoadPNGFile(const ZString& fileName);
    void LoadTGA(ZStream& stream);
    void LoadFromResource(ZResourceEntry& resource);
    void SavePNG(ZStream& stream) const;
    void SavePNGFile(const ZString& fileName) const;

    bool IsIndexed() const { return !indices.empty(); }
    ZColor* Row(int y) { return colors.data() + static_cast<size_t>(y) * width; }
    const ZColor* Row(int y) const { return colors.data() + static_cast<size_t>(y) * width; }
    uint8_t* IndexRow(int y) { return indices.data() + static_cast<size_t>(y) * width; }
    const uint8_t* IndexRow(int y) const { return indices.data() + static_cast<size_t>(y) * width; }
    // All pixels, or the 256 colours of an indexed picture.
    std::vector<ZColor>& Colors() { return colors; }
    const std::vector<ZColor>& Colors() const { return colors; }

    void SetClipRect(const ZRect& rect) override;

    void FlipVertical();
    void SetAlpha(uint8_t alpha);
    void Fill(ZColor color);
    // Complements red, green and blue.
    void InvertColors();
    void Colorize(ZColor tint, bool withSaturation = false);
    void AdjustSaturation(int offset, float factor);
    // A factor of 255 keeps the contrast. Only inside the clip rectangle.
    void AdjustContrastBrightness(int factor, int offset);
    void ToAlphaMask(ZAlphaMask& mask) const;

    template <ZColorOp Op>
    void FillRect(const ZRect& rect, ZColor color);
    // Overwrites the pixels without blending.
    void FillRectDirect(const ZRect& rect, ZColor color);
    // The ends of a line may come in either order.
    template <ZColorOp Op>
    void HLine(int x1, int y, int x2, ZColor color);
    template <ZColorOp Op>
    void VLine(int x, int y1, int y2, ZColor color);
    template <ZColorOp Op>
    void FrameRect(const ZRect& rect, ZColor color);

    // The source position is the pixel that lands on the rectangle's top left corner. Copy takes all four
    // channels as they are and ignores the opacity.
    template <ZColorOp Op>
    void BitBlt(const ZRect& rect, const ZBitmap& source, int sourceX, int sourceY, uint8_t opacity);
    void BlitCopyWithOpacity(const ZRect& rect, const ZBitmap& source, int sourceX, int sourceY,
                             uint8_t opacity);
    // Draws one colour, with the mask or the inverted mask as its coverage.
    template <ZColorOp Op>
    void BitBltOp(const ZRect& rect, const ZAlphaMask& mask, int maskX, int maskY, ZColor color,
                  bool invert = false);
    // Fills the rectangle with copies of `band`, a part of the pattern. One of them begins at the origin.
    template <ZColorOp Op>
    void PatBlt(const ZRect& rect, const ZBitmap& pattern, const ZRect& band, uint8_t opacity, Point origin);

    // The colour between four pixels. The bitmap must not be empty.
    ZColor GetPixelBilinear(float x, float y) const;
    // Scales both directions, or scales across and tiles down (H), or scales down and tiles across (V).
    template <ZColorOp Op>
    void StretchBlt(const ZRect& rect, const ZBitmap& source, float left, float top, float right,
                    float bottom, uint8_t opacity);
    template <ZColorOp Op>
    void StretchBltH(const ZRect& rect, const ZBitmap& source, float left, int top, float right, int bottom,
                     uint8_t opacity);
    template <ZColorOp Op>
    void StretchBltV(const ZRect& rect, const ZBitmap& source, int left, float top, int right, float bottom,
                     uint8_t opacity);

    // Anti-aliased lines between whole pixels. LineTo goes on from the current point, PolyLine begins anew.
    void MoveTo(Point point) { currentPoint = point; }
    template <ZColorOp Op>
    void LineTo(Point point, ZColor color);
    template <ZColorOp Op>
    void PolyLine(const Points& points, ZColor color);
    template <ZColorOp Op>
    void DrawLine(Point from, Point to, ZColor color);
    // Two colours in turn, pixel by pixel.
    void DrawLine(Point from, Point to, ZColor even, ZColor odd);

    // Lines between positions in fractions of a pixel, with a current point of their own.
    void MoveTo(PointF point) { currentPointF = point; }
    template <ZColorOp Op>
    void LineTo(PointF point, ZColor color);
    template <ZColorOp Op>
    void DrawSubpixelLine(PointF from, PointF to, ZColor color);

    template <ZColorOp Op>
    void DrawCircle(Point centre, int radius, ZColor color);
    template <ZColorOp Op>
    void FillCircle(Point centre, int radius, ZColor color);
    // The radius is limited to half the size.
    template <ZColorOp Op>
    void DrawRoundRect(const ZRect& rect, int radius, ZColor color);
    template <ZColorOp Op>
    void FillRoundRect(const ZRect& rect, int radius, ZColor color);
    // The last point joins the first. The edges are not smoothed, and the outline should not cross itself.
    template <ZColorOp Op>
    void FillPolygon(const Points& points, ZColor color);

private:
    // Throws for a size that is far too large, as in the header of a damaged file.
    static void CheckSize(int newWidth, int newHeight);
    ZBitmap ToTrueColor() const;

    std::vector<ZColor> colors;    // pixels or palette
    std::vector<uint8_t> indices;  // of an indexed picture
    Point currentPoint;
    PointF currentPointF;
};
