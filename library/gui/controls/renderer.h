#pragma once

#include <memory>

#include "core/content/rect.h"
#include "gui/raster/drawer.h"

class ZControl;

// How the controls of a style get onto their window: it notes what must be painted, paints it, and lends
// drawers to those who only want to measure. Rectangles are in the control's coordinates.
class ZRenderer : public ZObject {
public:
    // False when the area was waiting already.
    virtual bool Invalidate(ZControl& control, const ZRect& rect) = 0;
    // The control alone, after its ancestors and before its children, onto the surface of its window.
    virtual void PaintControl(ZControl& control, const ZRect& rect, ZDrawer& windowSurface) = 0;
    // Answers what the style says about the control, and draws nothing.
    virtual std::unique_ptr<ZDrawer> CreateDrawer(const ZControl& control) = 0;
    // Frees what was kept for painting the control.
    virtual void ReleaseControlBitmap(ZControl& control) = 0;
};

// The loan of a drawer for measuring outside of a paint:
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
