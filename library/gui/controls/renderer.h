#pragma once

#include <memory>

#include "core/content/rect.h"
#include "gui/raster/drawer.h"

class ZControl;

// Paints the controls of a style onto their window: it collects the dirty areas, draws them, and makes
// drawers for measuring. Rectangles are in the control's coordinates.
class ZRenderer : public ZObject {
public:
    // Adds to the control's dirty area. False when the rectangle was dirty already.
    virtual bool Invalidate(ZControl& control, const ZRect& rect) = 0;
    // Paints the control without its children, after its ancestors, onto the surface of its window.
    virtual void PaintControl(ZControl& control, const ZRect& rect, ZDrawer& windowSurface) = 0;
    // The drawer answers what the style says about the control, but draws nothing.
    virtual std::unique_ptr<ZDrawer> CreateDrawer(const ZControl& control) = 0;
    // Frees what was kept for painting the control.
    virtual void ReleaseControlBitmap(ZControl& control) = 0;
};

// A drawer for measuring outside of painting:
//
//     ZControlDrawerGuard drawer(*this);
//     const int height = drawer->GetFont(-1)->GetLineHeight();
class ZControlDrawerGuard {
public:
    explicit ZControlDrawerGuard(const ZControl& control);

    ZDrawer& operator*() const { return *drawer; }
    ZDrawer* operator->() const { return drawer.get(); }

private:
    std::unique_ptr<ZDrawer> drawer;
};
