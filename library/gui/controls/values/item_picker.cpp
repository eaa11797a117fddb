#include "gui/controls/values/item_picker.h"

#include "core/xml/xml_item.h"

ZItemPicker::ZItemPicker(ZControl* parentControl, const ZString& controlId)
    : ZControl(parentControl, controlId) {
    hoverHighlight = true;
}

void ZItemPicker::SetSelected(const ZValueRef<int>& source, bool notify) {
    // Clamped before it is written, since another thread may read the variable.
    ZValueRef<int> limited = source;
    limited.own = Limit(source.own);
    if (!selection.Adopt(limited)) return;
    if (const int stored = selection.Get(); stored != Limit(stored)) selection.Set(Limit(stored));
    OnSelected();
    if (notify) PostNotify();
}

int ZItemPicker::GetItemAt(Point point) const {
    for (int index = 0; index < GetItemCount(); ++index)
        if (GetItemRect(index).Contains(point)) return index;
    return -1;
}

bool ZItemPicker::OnEvent(const ZSystemEvent& event) {
    const Point point = ToLocal(event);
    switch (event.type) {
        case ZSystemEvent::LeftDown:
            if (const int index = GetItemAt(point); index >= 0 && bounds.Contains(point))
                SetSelected(index, true);
            [[fallthrough]];
        case ZSystemEvent::MouseMove:
            SetHovered(GetItemAt(point));
            return true;
        case ZSystemEvent::MouseLeave:
            SetHovered(-1);
            return true;
        case ZSystemEvent::KeyDown:
        case ZSystemEvent::KeyUp:
            return OnArrowKey(event) || ZControl::OnEvent(event);
        default:
            return ZControl::OnEvent(event);
    }
}

bool ZItemPicker::OnArrowKey(const ZSystemEvent& event) {
    if (event.keyCode != ZKey::Left && event.keyCode != ZKey::Right) return false;
    const int neighbour = GetSelected() + (event.keyCode == ZKey::Left ? -1 : 1);
    if (event.type == ZSystemEvent::KeyDown && neighbour == Limit(neighbour)) SetSelected(neighbour, true);
    return true;
}

void ZItemPicker::SetHovered(int index) {
    if (std::exchange(hovered, index) != index) Invalidate();
}

bool ZItemPicker::SaveState(ZXMLItem& item) {
    ZControl::SaveState(item);
    item.SetIntAttribute("selected", GetSelected());
    return true;
}

void ZItemPicker::LoadState(const ZXMLItem& item) {
    ZControl::LoadState(item);
    if (const ZString* text = item.FindAttribute("selected"))
        SetSelected(std::clamp<int64_t>(text->ToInt64(), 0, INT_MAX));
}
