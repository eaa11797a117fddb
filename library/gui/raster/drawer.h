#pragma once

#include "core/content/color.h"
#include "core/content/rect.h"
#include "core/list.h"
#include "core/object.h"
#include "core/text/string.h"
#include "gui/raster/bitmap_fill.h"
#include "gui/raster/color_op.h"

class ZAlphaMask;
class ZBitmap;
class ZFont;

enum class ZStdBitmap;
enum class ZStdColor;
enum class ZStdIcon;
enum class ZStdMetric;

// The surface that every control, graph and style draws on. It also answers what the style says about the
// control being drawn: fonts, icons, colours, sizes. Rectangles include their edges; empty ones and
// ZColorOp::None draw nothing.
//
// A ZDrawer itself is a part of another one with coordinates of its own:
//
//     ZDrawer area(drawer, x, y, width, height);
//     area.FillRectangle({0, 0, 9, 9}, color, ZColorOp::Alphablend);
//
// ZDrawerToZBitmap is the one that draws into pixels.
class ZDrawer : public ZObject {
public:
    using Point = ZVector2DT<int>;
    using PointF = ZVector2DT<double>;
    using Points = ZList<Point, 2>;

    // How DrawBitmapFitted places a bitmap. Without these bits, the bitmap is centred.
    enum Placement { Left = 1, Right = 2, FullWidth = 4, Top = 8, Bottom = 0x10, FullHeight = 0x20 };

    // A size of 0 reaches to the target's right or lower edge.
    ZDrawer(ZDrawer& wholeSurface, int x, int y, int width = 0, int height = 0)
        : target(&wholeSurface), offsetX(x), offsetY(y), fixedWidth(width), fixedHeight(height) {}

    virtual int GetWidth() const;
    virtual int GetHeight() const;

    virtual ZBitmap* GetIcon(ZStdIcon icon);
    virtual ZBitmap* GetBitmap(ZStdBitmap bitmap);
    // A ZStdFont; -1 = the control's own.
    virtual ZFont* GetFont(int font);
    // The style's colour for the control in its present state.
    virtual ZColor GetStateColor(ZStdColor color);
    virtual int GetMetric(ZStdMetric metric);
    // 0 to 255, less when the control is disabled.
    virtual int GetOpacity();
    virtual int ScaleX(int size);
    virtual int ScaleY(int size);
    // Bits: 1 enabled, 2 focused, 4 hot, 8 pressed.
    virtual uint8_t GetState();
    virtual void SetState(uint8_t state);

    virtual ZRect GetClipRect() const;
    virtual void SetClipRect(const ZRect& rect);

    // ZColorOp::Copy ignores the opacity in BitBlt.
    virtual void BitBlt(const ZRect& rect, const ZBitmap& source, int sourceX, int sourceY, uint8_t opacity,
                        ZColorOp op);
    virtual void BitBltMask(const ZRect& rect, const ZAlphaMask& mask, int maskX, int maskY, ZColor color,
                            ZColorOp op);
    // Tiles in both directions.
    virtual void PatBlt(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect, uint8_t opacity,
                        ZColorOp op);
    virtual void StretchBlt(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect,
                            uint8_t opacity, ZColorOp op);
    // Stretches across, tiles down.
    virtual void StretchBltH(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect,
                             uint8_t opacity, ZColorOp op);
    // Stretches down, tiles across.
    virtual void StretchBltV(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect,
                             uint8_t opacity, ZColorOp op);
    // Keeps the proportions and never enlarges, except for a full width or height. Both rectangles are
    // measured from edge to edge here: {0, 0, 10, 10} is 10 pixels wide.
    virtual void DrawBitmapFitted(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect,
                                  int placement, uint8_t opacity, ZColorOp op);
    void DrawBitmapCentered(Point centre, const ZBitmap& source, uint8_t opacity, ZColorOp op);
    void DrawBitmapArea(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect, ZBitmapFill fill,
                        uint8_t opacity, ZColorOp op);
    void DrawBitmapFrame(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect,
                         const ZBitmapFrame& frame, uint8_t opacity, ZColorOp op);

    // The layout is made of ZTextLayoutBits. In a part of another drawer, the operation is always Alphablend.
    virtual void AlignedTextOut(ZFont& font, const ZRect& rect, const ZString& text, int layout, ZColor color,
                                ZColorOp op);

    // LineTo starts at the current point. MoveToF and LineToF take fractions of a pixel and have their own.
    virtual void MoveTo(Point point);
    virtual void LineTo(Point point, ZColor color, ZColorOp op);
    virtual void MoveToF(PointF point);
    virtual void LineToF(PointF point, ZColor color, ZColorOp op);
    virtual void PolyLine(const Points& points, ZColor color, ZColorOp op);
    // Two colours in turn, pixel by pixel.
    virtual void DrawDottedLine(Point from, Point to, ZColor even, ZColor odd);
    void DrawHorizontalLine(int x1, int y, int x2, ZColor color, ZColorOp op);
    void DrawVerticalLine(int x, int y1, int y2, ZColor color, ZColorOp op);

    virtual void Rectangle(const ZRect& rect, ZColor color, ZColorOp op);
    virtual void FillRectangle(const ZRect& rect, ZColor color, ZColorOp op);
    // Direction 1 runs from left to right, any other from top to bottom.
    virtual void FillRectangleGradient(const ZRect& rect, ZColor from, ZColor to, int direction, ZColorOp op);
    // From both edges to the middle. Direction 1 runs from left to right, 2 from top to bottom.
    void FillRectangleGradientMirrored(const ZRect& rect, ZColor edge, ZColor middle, int direction,
                                       ZColorOp op);
    // A faint fill in a solid outline. The corners may come in either order.
    void DrawSelectionRectangle(const ZRect& rect, ZStdColor color);
    virtual void RoundRectangle(const ZRect& rect, int radius, ZColor color, ZColorOp op);
    virtual void FillRoundRectangle(const ZRect& rect, int radius, ZColor color, ZColorOp op);
    virtual void Circle(Point centre, int radius, ZColor color, ZColorOp op);
    virtual void FillCircle(Point centre, int radius, ZColor color, ZColorOp op);
    virtual void FillPolygon(const Points& points, ZColor color, ZColorOp op);

    // Opaque black outside the clip rectangle.
    virtual ZColor GetPixel(Point point) const;
    virtual void SetPixel(Point point, ZColor color);

    uint8_t reliefAlpha = 0;  // opacity of the relief under large text, 0 = none

protected:
    // For surfaces that draw themselves. They must override every function that is called on them.
    ZDrawer() = default;

private:
    ZRect Moved(const ZRect& rect) const;
    Point Moved(Point point) const { return {point.x + offsetX, point.y + offsetY}; }
    PointF Moved(PointF point) const { return {point.x + offsetX, point.y + offsetY}; }
    Points Moved(const Points& points) const;

    ZDrawer* target = nullptr;
    int offsetX = 0;
    int offsetY = 0;
    int fixedWidth = 0;
    int fixedHeight = 0;
};

// Keeps drawing inside a rectangle until the end of the scope.
class ZDrawerClipGuard {
public:
    // Without `intersect`, the rectangle replaces the present clip rectangle instead of reducing it.
    ZDrawerClipGuard(ZDrawer& clippedDrawer, const ZRect& rect, bool intersect = true)
        : drawer(clippedDrawer), saved(drawer.GetClipRect()) {
        drawer.SetClipRect(intersect ? ZRect().Intersect(rect, saved) : rect);
    }
    ~ZDrawerClipGuard() { drawer.SetClipRect(saved); }
    ZDrawerClipGuard(const ZDrawerClipGuard&) = delete;
    ZDrawerClipGuard& operator=(const ZDrawerClipGuard&) = delete;

private:
    ZDrawer& drawer;
    const ZRect saved;
};
