#include "gui/controls/scrolling/scroll_bar.h"

#include "gui/controls/markup/attributes.h"
#include "gui/controls/style.h"
#include "values/rounding.h"

ZScrollBar::ZScrollBar(ZControl* parentControl, const ZString& controlId, Direction orientation, int first,
                       int last, int start, int page, int step)
    : ZControl(parentControl, controlId),
      increase(step),
      minimum(first),
      maximum(last),
      pageSize(page),
      position(Limit(start)) {
    tabStop = false;
    absoluteInLayout = true;
    hoverHighlight = true;
    useParentHelp = true;
    layoutPlacement = ZAlignment::Center;
    SetOrientation(orientation);
}

void ZScrollBar::SetOrientation(Direction orientation) {
    const bool horizontal = orientation == Horizontal;
    SetControlType(horizontal ? ZControlType::HScrollBar : ZControlType::VScrollBar);
    layoutRatioX = horizontal ? 100 : 0;
    layoutRatioY = horizontal ? 0 : 100;
    ApplyDefaultSize();
}

int ZScrollBar::Limit(int64_t start) const {
    const int64_t last = std::min<int64_t>(int64_t{maximum} - pageSize + 1, INT_MAX);
    return static_cast<int>(std::max<int64_t>(minimum, std::min(start, last)));
}

void ZScrollBar::SetRange(int first, int last, int start, int page, bool notify) {
    minimum = first;
    maximum = last;
    pageSize = static_cast<int>(std::max<int64_t>(0, std::min<int64_t>(page, int64_t{last} - first + 1)));
    position = Limit(start);
    SetEnabled(maximum >= int64_t{minimum} + pageSize);
    Invalidate();
    if (notify) PostNotify();
}

void ZScrollBar::Reset(bool notify) {
    SetRange(0, 100, 0, 100, notify);
    SetEnabled(false);
}

void ZScrollBar::SetPosition(int64_t start, bool notify) {
    const int limited = Limit(start);
    if (limited == position) return;
    position = limited;
    Invalidate();
    if (notify) PostNotify();
}

void ZScrollBar::ComputeThumb(int arrowSize, int minimalLength) {
    minimalThumbLength = minimalLength;
    const double track = std::max(GetLength() - 2 * arrowSize, 0);
    const double last = GetLastOffset();
    const double share = last > 0 ? pageSize / (last + pageSize) : 1;
    const double length = std::min(std::max(share * track, minimalLength - 1.0), track);
    const double offset = static_cast<double>(position) - minimum;
    const double start = last > 0 ? std::clamp(offset / last, 0.0, 1.0) * (track - length) : 0;
    thumbStart = arrowSize + static_cast<int>(ZRoundHalfUp(start));
    thumbEnd = arrowSize + static_cast<int>(ZRoundHalfUp(start + length));
}

void ZScrollBar::TrackMouse(int arrowSize, const ZSystemEvent& event) {
    const Point point = ToLocal(event);
    const int pixel = std::max(0, std::min(IsHorizontal() ? point.x : point.y, GetLength() - 1));
    // The thumb is computed when it is drawn, and several mouse moves may come before that.
    ComputeThumb(arrowSize, minimalThumbLength);
    if (dragOffset) {
        if (event.type == ZSystemEvent::MouseMove) DragThumbTo(pixel - *dragOffset, arrowSize);
        if (event.type == ZSystemEvent::LeftUp) dragOffset.reset();
        return;
    }

    // Only the press scrolls. Otherwise the slightest move, and the release, would scroll by further pages.
    if (event.type != ZSystemEvent::LeftDown) return;
    if (pixel < arrowSize)
        StepBackward(true);
    else if (pixel > GetLength() - arrowSize)
        StepForward(true);
    else if (pixel < thumbStart)
        PageBackward(true);
    else if (pixel > thumbEnd)
        PageForward(true);
    else
        dragOffset = pixel - thumbStart;
}

void ZScrollBar::DragThumbTo(int pixel, int arrowSize) {
    const int way = GetLength() - 2 * arrowSize - (thumbEnd - thumbStart);
    // In a long list one pixel covers many positions: if the thumb has not moved, the position must stay.
    if (way <= 0 || pixel == thumbStart) return;
    const double offset = GetLastOffset() * (pixel - arrowSize) / way;
    SetPosition(minimum + static_cast<int64_t>(ZRoundHalfUp(offset)), true);
}

ZStdCursor ZScrollBar::GetCursorAt(int arrowSize, int localX, int localY) const {
    if (dragOffset) return ZStdCursor::Move;
    const int pixel = IsHorizontal() ? localX : localY;
    if (pixel < arrowSize || pixel > GetLength() - arrowSize) return ZStdCursor::Link;
    return pixel < thumbStart || pixel > thumbEnd ? ZStdCursor::Arrow : ZStdCursor::Move;
}

ZStdCursor ZScrollBar::GetCursor(int localX, int localY, ZCursor*&) {
    return GetStyle().GetScrollBarCursor(*this, localX, localY);
}

bool ZScrollBar::OnEvent(const ZSystemEvent& event) {
    switch (event.type) {
        case ZSystemEvent::MouseMove:
            if (!(pressed & ZModifier::LeftButton)) break;
            [[fallthrough]];
        case ZSystemEvent::LeftDown:
        case ZSystemEvent::LeftUp:
            GetStyle().OnScrollBarEvent(*this, event);
            return true;
        case ZSystemEvent::MouseLeave:
            dragOffset.reset();
            break;
        case ZSystemEvent::MouseWheel: {
            const auto distance = static_cast<int64_t>(ZRoundHalfUp(event.wheelDelta / 120.0 * increase));
            SetPosition(IsHorizontal() ? position + distance : position - distance, true);
            return true;
        }
        case ZSystemEvent::KeyDown:
        case ZSystemEvent::KeyUp:
            if (OnScrollKey(event)) return true;
            break;
        default:
            break;
    }
    return ZControl::OnEvent(event);
}

bool ZScrollBar::OnScrollKey(const ZSystemEvent& event) {
    static constexpr std::pair<uint8_t, void (ZScrollBar::*)(bool)> moves[] = {
        {ZKey::PageUp, &ZScrollBar::PageBackward}, {ZKey::PageDown, &ZScrollBar::PageForward},
        {ZKey::Home, &ZScrollBar::MoveToStart},    {ZKey::End, &ZScrollBar::MoveToEnd},
        {ZKey::Up, &ZScrollBar::StepBackward},     {ZKey::Down, &ZScrollBar::StepForward},
        {ZKey::Right, &ZScrollBar::StepBackward},  {ZKey::Left, &ZScrollBar::StepForward},
    };
    for (const auto& [key, move] : moves) {
        if (key != event.keyCode) continue;
        if (event.type == ZSystemEvent::KeyDown) (this->*move)(true);
        return true;
    }
    return false;
}

void ZScrollBar::LoadFromXml(const ZXMLItem& item) {
    ZControl::LoadFromXml(item);
    SetOrientation(ZFindAttribute<bool>(item, "vertical").value_or(true) ? Vertical : Horizontal);
    ZReadAttribute(item, "mmin", minimum);
    ZReadAttribute(item, "mmax", maximum);
    ZReadAttribute(item, "pagesize", pageSize);
    ZReadAttribute(item, "increase", increase);
    ZReadAttribute(item, "position", position);
}

bool ZScrollBar::SaveState(ZXMLItem& item) {
    ZControl::SaveState(item);
    item.SetIntAttribute("mmin", minimum);
    item.SetIntAttribute("mmax", maximum);
    item.SetIntAttribute("pos", position);
    item.SetIntAttribute("pagesize", pageSize);
    return true;
}

void ZScrollBar::LoadState(const ZXMLItem& item) {
    ZControl::LoadState(item);
    const auto read = [&](const char* name, int present) {
        return ZFindAttribute<int>(item, name).value_or(present);
    };
    SetRange(read("mmin", minimum), read("mmax", maximum), read("pos", position), read("pagesize", pageSize));
}
