#pragma once

#include "gui/raster/bitmap.h"
#include "gui/raster/drawer.h"

// Draws into a bitmap, which it only refers to. Each operation picks the bitmap's primitive for its ZColorOp.
// Nothing is thrown: a drawing that fails is left out.
class ZDrawerToZBitmap : public ZDrawer {
public:
    explicit ZDrawerToZBitmap(ZBitmap& targetBitmap) : bitmap(&targetBitmap) {}

    int GetWidth() const override { return bitmap->Width(); }
    int GetHeight() const override { return bitmap->Height(); }
    ZRect GetClipRect() const override { return bitmap->GetClipRect(); }
    void SetClipRect(const ZRect& rect) override { bitmap->SetClipRect(rect); }

    void BitBlt(const ZRect& rect, const ZBitmap& source, int sourceX, int sourceY, uint8_t opacity,
                ZColorOp op) override;
    void BitBltMask(const ZRect& rect, const ZAlphaMask& mask, int maskX, int maskY, ZColor color,
                    ZColorOp op) override;
    void PatBlt(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect, uint8_t opacity,
                ZColorOp op) override;
    void StretchBlt(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect, uint8_t opacity,
                    ZColorOp op) override;
    void StretchBltH(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect, uint8_t opacity,
                     ZColorOp op) override;
    void StretchBltV(const ZRect& rect, const ZBitmap& source, const ZRect& sourceRect, uint8_t opacity,
                     ZColorOp op) override;
    void AlignedTextOut(ZFont& font, const ZRect& rect, const ZString& text, int layout, ZColor color,
                        ZColorOp op) override;

    void MoveTo(Point point) override { bitmap->MoveTo(point); }
    void LineTo(Point point, ZColor color, ZColorOp op) override;
    void MoveToF(PointF point) override { bitmap->MoveTo(point); }
    void LineToF(PointF point, ZColor color, ZColorOp op) override;
    void PolyLine(const Points& points, ZColor color, ZColorOp op) override;
    void DrawDottedLine(Point from, Point to, ZColor even, ZColor odd) override {
        bitmap->DrawLine(from, to, even, odd);
    }

    void Rectangle(const ZRect& rect, ZColor color, ZColorOp op) override;
    // An opaque colour is written as it is, alpha included.
    void FillRectangle(const ZRect& rect, ZColor color, ZColorOp op) override;
    void FillRectangleGradient(const ZRect& rect, ZColor from, ZColor to, int direction,
                               ZColorOp op) override;
    void RoundRectangle(const ZRect& rect, int radius, ZColor color, ZColorOp op) override;
    void FillRoundRectangle(const ZRect& rect, int radius, ZColor color, ZColorOp op) override;
    void Circle(Point centre, int radius, ZColor color, ZColorOp op) override;
    void FillCircle(Point centre, int radius, ZColor color, ZColorOp op) override;
    void FillPolygon(const Points& points, ZColor color, ZColorOp op) override;

    ZColor GetPixel(Point point) const override;
    void SetPixel(Point point, ZColor color) override;

protected:
    ZBitmap* bitmap;
};
