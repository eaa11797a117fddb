#pragma once

#include "gui/controls/renderer.h"
#include "gui/raster/bitmap.h"

// Keeps a bitmap for every control that shows anything. A control is painted over a copy of what its ancestor
// shows there, so it may be translucent and can still be repainted without that ancestor.
class ZRenderer_ZBitmap : public ZRenderer {
public:
    bool Invalidate(ZControl& control, const ZRect& rect) override;
    void PaintControl(ZControl& control, const ZRect& rect, ZDrawer& windowSurface) override;
    std::unique_ptr<ZDrawer> CreateDrawer(const ZControl& control) override;
    void ReleaseControlBitmap(ZControl& control) override;

private:
    ZBitmap noPixels;  // for drawers that only measure
};
