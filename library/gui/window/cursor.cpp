#include "gui/window/cursor.h"

#include "gui/window/windows.h"

ZCursor::~ZCursor() {
    ZWindows* const windows = ZWindows::Get();
    if (native && windows) xcb_free_cursor(windows->GetSystem().GetDisplay().connection, native);
}

xcb_cursor_t ZCursor::GetNative(ZDisplay& display) {
    if (native) return native;
    // Drawn, not copied: the image may be an indexed one.
    ZBitmap picture(image.Width(), image.Height());
    picture.BitBlt<ZColorOp::Copy>(picture.GetArea(), image, 0, 0, 255);
    for (ZColor& pixel : picture.Colors())
        pixel = pixel.alpha < minimalAlpha ? ZColor(0, 0, 0, 0) : ZColor(pixel.red, pixel.green, pixel.blue);
    native = display.CreateCursor(picture, hotSpot);
    if (!native) throw ZException(ZTranslate("Could not create system cursor."));
    return native;
}
