// The textured style's measures: where a control's content lies, and which value the mouse means.

#include <cmath>
#include <numbers>

#include "gui/controls/scrolling/scroll_bar.h"
#include "gui/controls/values/control_value.h"
#include "gui/style/textured_style.h"

using std::numbers::pi;

ZStyle::Point ZTexturedStyle::GetBorderSize(ZControlType type) const {
    const ZTexture* image = elements.GetImage(type);
    return image ? image->border : Point();
}

void ZTexturedStyle::GetFrameRects(const ZControl& control, ZRect& frame, ZRect& content) const {
    ZBaseStyle::GetFrameRects(control, frame, content);
    if (control.controlType == ZControlType::Rotator) frame = ZRect::At({}, control.GetSize());
    if (control.controlType == ZControlType::Tracker) {
        if (const ZRect button = GetTrackerValueButtonRect(control); !button.IsEmpty()) frame = button;
    }
    if (const ZTexture* image = elements.GetImage(control.controlType))
        frame = frame.Moved(image->contentOffset.x, image->contentOffset.y);
    content = frame;
}

void ZTexturedStyle::AdjustClientRect(const ZControl& control, ZRect& rect) const {
    const ZControlType type = control.controlType;
    if (type != ZControlType::Button && type != ZControlType::CaptionButton) return;
    if (!(control.GetDrawState() & ZDrawState::Pressed)) return;
    const auto [x, y] = (type == ZControlType::Button ? elements.button : elements.captionButton).contentMove;
    rect = rect.Moved(x, y);
}

const ZTexture* ZTexturedStyle::GetValueButton(const ZStyleElements::Bar& bar, const ZControl& control) {
    if (!bar.valueButton) return nullptr;
    const auto* value = dynamic_cast<const ZControlValue*>(&control);
    const bool fits = control.GetWidth() >= bar.valueButton->GetNormal().GetSize().x * 1.3;
    return value && value->editZone && fits ? &*bar.valueButton : nullptr;
}

ZRect ZTexturedStyle::GetTrackerValueButtonRect(const ZControl& tracker) const {
    const ZTexture* button = GetValueButton(elements.tracker, tracker);
    if (!button) return {};
    return {tracker.GetWidth() - button->GetNormal().GetSize().x, 0, tracker.GetWidth() - 1,
            tracker.GetHeight() - 1};
}

double ZTexturedStyle::GetTrackerValueAt(const ZControl& tracker, int x) const {
    int length = tracker.GetWidth() - 2 * elements.tracker.borderSize;
    if (const ZTexture* button = GetValueButton(elements.tracker, tracker))
        length -= button->GetNormal().GetSize().x + 1;
    return length > 0 ? static_cast<double>(x - elements.tracker.borderSize) / length : 0;
}

ZStyle::Point ZTexturedStyle::GetRotatorCenter(const ZControl& rotator) const {
    return {rotator.GetWidth() / 2, (rotator.GetHeight() - elements.rotator.valueHeight) / 2};
}

// Angles begin straight below the centre and run clockwise.
double ZTexturedStyle::GetRotatorValueAt(const ZControl& rotator, int x, int y) const {
    const Point centre = GetRotatorCenter(rotator);
    double angle = std::atan2(centre.x - x, y - centre.y);
    if (angle < 0) angle += 2 * pi;
    const double first = elements.rotator.baseAngle, sweep = 2 * (pi - first);
    return sweep > 0 ? std::clamp((angle - first) / sweep, 0.0, 1.0) : 0;
}

ZVector2DT<double> ZTexturedStyle::GetRotatorDirection(const ZControl&, double value) const {
    const double first = elements.rotator.baseAngle, angle = first + 2 * (pi - first) * value;
    return {-std::sin(angle), std::cos(angle)};
}

const ZStyleElements::ScrollBar& ZTexturedStyle::GetScrollBarElement(const ZControl& bar) const {
    return bar.controlType == ZControlType::HScrollBar ? elements.hScrollBar : elements.vScrollBar;
}

void ZTexturedStyle::OnScrollBarEvent(ZScrollBar& bar, const ZSystemEvent& event) {
    bar.TrackMouse(GetScrollBarElement(bar).arrowSize, event);
}

ZStdCursor ZTexturedStyle::GetScrollBarCursor(const ZScrollBar& bar, int x, int y) const {
    return bar.GetCursorAt(GetScrollBarElement(bar).arrowSize, x, y);
}
