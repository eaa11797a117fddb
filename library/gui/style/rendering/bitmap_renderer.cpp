#include "gui/style/rendering/bitmap_renderer.h"

#include "gui/style/rendering/drawer_using_style.h"

namespace {

constexpr uint32_t BitmapTag = ZMakeTag("ZBCP");
constexpr ZColor Black(0, 0, 0);

// The nearest ancestor that is painted, and where a control lies in it.
struct Ground {
    explicit Ground(const ZControl& child) : control(child.parent), position(child.ComputePosition()) {
        for (; control && control->controlType == ZControlType::Empty; control = control->parent) {
            const auto [x, y] = control->ComputePosition();
            position = {position.x + x, position.y + y};
        }
    }

    ZControl* control;
    ZVector2DT<int> position;
};

bool MergeDirtyRect(ZControl& control, const ZRect& rect) {
    const ZRect merged = control.pendingRect.United(rect);
    return std::exchange(control.pendingRect, merged) != merged;
}

ZBitmap* FindBitmap(const ZControl& control) {
    return static_cast<ZBitmap*>(control.attachments.GetObject(BitmapTag));
}

ZBitmap& EnsureBitmap(ZControl& control) {
    if (!FindBitmap(control)) control.attachments.Add(BitmapTag, std::make_unique<ZBitmap>());
    ZBitmap& bitmap = *FindBitmap(control);
    if (bitmap.Width() != control.GetWidth() || bitmap.Height() != control.GetHeight()) {
        bitmap.SetSize(control.GetWidth(), control.GetHeight());
        bitmap.Fill(Black);
    }
    return bitmap;
}

void DrawGround(const ZControl& control, ZBitmap& bitmap, const ZRect& rect) {
    const Ground ground(control);
    if (const ZBitmap* behind = ground.control ? FindBitmap(*ground.control) : nullptr)
        bitmap.BitBlt<ZColorOp::Copy>(rect, *behind, rect.left + ground.position.x,
                                      rect.top + ground.position.y, 255);
    else if (control.controlType != ZControlType::Window)
        bitmap.FillRectDirect(rect, Black);
}

}  // namespace

bool ZRenderer_ZBitmap::Invalidate(ZControl& control, const ZRect& rect) {
    if (!MergeDirtyRect(control, rect)) return false;
    if (control.controlType != ZControlType::Empty) return true;
    // An Empty control paints nothing itself, so its ancestor must repaint the area.
    if (const Ground ground(control); ground.control)
        MergeDirtyRect(*ground.control, ZRect().Intersect(rect.Moved(ground.position.x, ground.position.y),
                                                          ground.control->visibleRect));
    return true;
}

void ZRenderer_ZBitmap::PaintControl(ZControl& control, const ZRect& rect, ZDrawer& windowSurface) {
    if (control.controlType == ZControlType::Empty) return;
    ZBitmap& bitmap = EnsureBitmap(control);
    bitmap.SetClipRect(rect);
    DrawGround(control, bitmap, rect);
    ZDrawerUsingStyle drawer(control, bitmap);
    control.DrawBackground(drawer);
    if (!control.collapsed) control.Draw(drawer);
    bitmap.ResetClipRect();
    windowSurface.BitBlt(rect.Moved(control.originX, control.originY), bitmap, rect.left, rect.top, 255,
                         ZColorOp::Copy);
}

std::unique_ptr<ZDrawer> ZRenderer_ZBitmap::CreateDrawer(const ZControl& control) {
    return std::make_unique<ZDrawerUsingStyle>(control, noPixels);
}

void ZRenderer_ZBitmap::ReleaseControlBitmap(ZControl& control) {
    control.attachments.Remove(BitmapTag);
}
