#pragma once

#include "gui/display/display.h"
#include "gui/raster/bitmap.h"

// A mouse cursor as the style has drawn it. The display server gets it when it is first shown.
class ZCursor : public ZObject {
public:
    ZCursor(const ZBitmap& cursorImage, ZVector2DT<int> cursorHotSpot, int leastAlpha)
        : image(cursorImage), hotSpot(cursorHotSpot), minimalAlpha(leastAlpha) {}
    ~ZCursor() override;
    ZCursor(const ZCursor&) = delete;
    ZCursor& operator=(const ZCursor&) = delete;

    xcb_cursor_t GetNative(ZDisplay& display);

private:
    ZBitmap image;
    ZVector2DT<int> hotSpot;
    int minimalAlpha;  // pixels with less become transparent, all others opaque
    xcb_cursor_t native = XCB_NONE;
};
