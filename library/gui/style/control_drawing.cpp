// The textured style's pictures: which texture goes where.

#include "gui/controls/scrolling/scroll_bar.h"
#include "gui/controls/values/control_value.h"
#include "gui/controls/values/progress_bar.h"
#include "gui/controls/widgets/check_box.h"
#include "gui/raster/color_model.h"
#include "gui/style/textured_style.h"
#include "values/rounding.h"

// Markup may give any control any type, so the class of a control is checked by dynamic_cast.

namespace {

constexpr ZColorOp Blend = ZColorOp::Alphablend;

ZRect GetArea(const ZControl& control) {
    return ZRect::At({}, control.GetSize());
}

uint8_t WithBit(uint8_t state, uint8_t bit, bool isSet) {
    return static_cast<uint8_t>(isSet ? state | bit : state & ~bit);
}

double GetPosition(ZValue* value) {
    return value ? value->GetNormalized() : 0;
}

void DrawGrip(const ZControl& window, ZDrawer& drawer) {
    if (!window.resizableX && !window.resizableY) return;
    const int x = window.GetWidth() - 3, y = window.GetHeight() - 3;
    drawer.FillPolygon({{x - 4, y}, {x, y}, {x, y - 4}}, ZFade(drawer.GetStateColor(ZStdColor::Shape), 180),
                       Blend);
}

// Keeps the proportions and never enlarges.
ZVector2DT<int> ShrinkInto(ZVector2DT<int> size, ZVector2DT<int> room) {
    if (room.x < size.x) size = {room.x, room.x * size.y / size.x};
    if (room.y < size.y) size = {size.x * room.y / size.y, room.y};
    return size;
}

}  // namespace

void ZTexturedStyle::DrawBackground(ZControl& control, ZDrawer& drawer) {
    switch (control.controlType) {
        case ZControlType::Window:
            DrawFrame(control, drawer);
            return DrawGrip(control, drawer);
        case ZControlType::CheckBox:
            return DrawCheckBox(control, drawer);
        case ZControlType::Tracker:
            return DrawTracker(control, drawer);
        case ZControlType::ProgressBar: {
            const auto* bar = dynamic_cast<ZProgressBar*>(&control);
            return DrawBar(elements.progressBar, control, drawer, 0, bar ? bar->GetProgress() : 0);
        }
        case ZControlType::Rotator:
            return DrawRotator(control, drawer);
        case ZControlType::HScrollBar:
        case ZControlType::VScrollBar:
            return DrawScrollBar(control, drawer);
        default:
            return DrawFrame(control, drawer);
    }
}

// The image of the control's type, with a caption where there is one.
void ZTexturedStyle::DrawFrame(ZControl& control, ZDrawer& drawer) {
    const ZTexture* image = elements.GetImage(control.controlType);
    if (!image) return;
    const ZStyleElements::Caption* caption = GetCaption(control);
    const uint8_t state = control.GetDrawState();
    ZRect rect = GetArea(control);
    if (caption && caption->backgroundBelow) rect.top = caption->imageHeight;
    image->Draw(drawer, rect, state);
    if (!caption) return;
    caption->texture.DrawClipped(drawer, {0, 0, rect.right, caption->imageHeight - 1}, state);
    DrawCaption(control, *caption, drawer);
}

void ZTexturedStyle::DrawCheckBox(ZControl& control, ZDrawer& drawer) const {
    const auto* box = dynamic_cast<ZCheckBox*>(&control);
    const ZStyleElements::Check& look = box && box->GetGroup() ? elements.radioButton : elements.checkBox;
    const uint8_t state = control.GetDrawState();
    look.image.Draw(drawer, GetArea(control), state);
    if (!box) return;

    // Leaves a margin between the mark and its text.
    const int width = GetMetric(ZStdMetric::CheckBoxIconSize), margin = width * 3 / 20;
    const ZRect column{margin, 0, width - margin, control.GetHeight() - 1};
    const ZCheckBoxState check = box->GetState();
    if (const auto& [own, opacity] = box->GetStateImage(check); own)
        return drawer.DrawBitmapFitted(column, *own, own->GetArea(), 0, opacity, Blend);
    const ZTexture& mark = check == ZCheckBoxState::Off      ? look.off
                           : check == ZCheckBoxState::Grayed ? look.grayed
                                                             : look.on;
    mark.DrawFitted(drawer, column, state);
}

void ZTexturedStyle::DrawTracker(ZControl& control, ZDrawer& drawer) const {
    const auto* tracker = dynamic_cast<ZControlValue*>(&control);
    const double position = GetPosition(tracker ? tracker->GetValue() : nullptr);
    if (tracker && tracker->GetMaxValue())
        DrawBar(elements.tracker, control, drawer, position, GetPosition(tracker->GetMaxValue()));
    else
        DrawBar(elements.tracker, control, drawer, 0, position);
}

void ZTexturedStyle::DrawBar(const ZStyleElements::Bar& bar, const ZControl& control, ZDrawer& drawer,
                             double start, double end) {
    const uint8_t state = control.GetDrawState();
    ZRect rect = GetArea(control);
    if (const ZTexture* button = GetValueButton(bar, control)) {
        const int left = rect.right - button->GetNormal().GetSize().x;
        button->Draw(drawer, {left, rect.top, rect.right, rect.bottom}, state);
        rect.right = left - 1;
    }

    const auto columnOf = [&](double value) {
        // Anything beyond these bounds lies far outside the bar.
        return ZTruncate<int>((rect.right - 2 * bar.borderSize) * std::clamp(value, -16.0, 16.0)) +
               bar.borderSize;
    };
    // A texture is drawn over the whole bar and clipped to the columns that show it, not squeezed into them.
    const auto show = [&](const ZTexture& texture, int from, int to) {
        const ZDrawerClipGuard clip(drawer, {from, rect.top, to, rect.bottom});
        if (!drawer.GetClipRect().IsEmpty()) texture.Draw(drawer, rect, state);
    };
    const int first = columnOf(start), last = columnOf(end);
    if (bar.selectorOverlay || last < first) {
        show(bar.image, rect.left, rect.right);
    } else {
        show(bar.image, rect.left, first - 1);
        show(bar.image, last + 1, rect.right);
    }
    show(bar.selector, first, last);
}

void ZTexturedStyle::DrawRotator(ZControl& control, ZDrawer& drawer) const {
    const ZStyleElements::Rotator& look = elements.rotator;
    const uint8_t state = control.GetDrawState();
    const Point room = control.GetSize();
    const Point size = ShrinkInto(look.image.GetNormal().GetFirstLayerSize(), room);
    look.image.Draw(drawer, ZRect::At({(room.x - size.x) / 2, (room.y - size.y) / 2}, size), state);

    const auto* rotator = dynamic_cast<ZControlValue*>(&control);
    const auto direction = GetRotatorDirection(control, GetPosition(rotator ? rotator->GetValue() : nullptr));
    const int radius = ZTruncate<int>(std::max(size.x, size.y) / 2 * look.selectorRatio);
    const Point centre = GetRotatorCenter(control), dot = look.selector.GetNormal().GetFirstLayerSize();
    const Point corner{centre.x + ZTruncate<int>(radius * direction.x) - dot.x / 2,
                       centre.y + ZTruncate<int>(radius * direction.y) - dot.y / 2};
    look.selector.Draw(drawer, ZRect::At(corner, dot), state);
}

void ZTexturedStyle::DrawScrollBar(ZControl& control, ZDrawer& drawer) const {
    const ZStyleElements::ScrollBar& look = GetScrollBarElement(control);
    const uint8_t state = control.GetDrawState();
    const ZRect rect = GetArea(control);
    look.image.Draw(drawer, rect, state);
    auto* bar = dynamic_cast<ZScrollBar*>(&control);
    if (!bar) return;
    bar->ComputeThumb(look.arrowSize, look.locator.GetNormal().GetHeight());
    look.locator.Draw(drawer,
                      bar->IsHorizontal() ? ZRect{bar->thumbStart, 0, bar->thumbEnd, rect.bottom}
                                          : ZRect{0, bar->thumbStart, rect.right, bar->thumbEnd},
                      state);
}

void ZTexturedStyle::DrawCheckIcon(ZDrawer& drawer, int checkState, const ZRect& rect) {
    const ZStyleElements::CheckIcons& icons = elements.checkIcons;
    const ZBitmap& icon = *std::array{&icons.off, &icons.on, &icons.grayed, &icons.on}[checkState & 3];
    drawer.StretchBlt(rect, icon, icon.GetArea(), definition.FadeByState(icons.alpha, drawer.GetState()),
                      Blend);
}

void ZTexturedStyle::DrawListItem(const ZControl& control, ZDrawer& drawer, const ZRect& rect, int itemFlags,
                                  bool selector) {
    constexpr int ItemEnabled = 4, ItemSelected = 8;
    const ZStyleElements::Selection& look =
        control.controlType == ZControlType::Menu ? elements.menuSelection : elements.listSelection;
    uint8_t state = drawer.GetState();
    if (!(itemFlags & ItemEnabled)) state = WithBit(state, ZDrawState::Enabled, false);
    if (itemFlags & ItemSelected) look.selectedItem.Draw(drawer, rect, state);
    if (selector) look.selector.Draw(drawer, rect, state);
}

void ZTexturedStyle::DrawTreeExpander(ZDrawer& drawer, const ZRect& rect, Point cross, bool expanded) {
    const ZStyleElements::Tree& look = elements.tree;
    const ZColor line = definition.FadeByState(look.lineColor, drawer.GetState());
    const Point centre{(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
    const int radius = rect.Width() / 2 - 2;
    drawer.FillCircle(centre, radius, definition.FadeByState(look.fillColor, drawer.GetState()), Blend);
    drawer.Circle(centre, radius, line, Blend);

    drawer.MoveTo({rect.left + look.crossOffset, cross.y});
    drawer.LineTo({rect.right - look.crossOffset - 1, cross.y}, line, Blend);
    if (expanded) return;
    drawer.MoveTo({cross.x, rect.top + look.crossOffset});
    drawer.LineTo({cross.x, rect.bottom - look.crossOffset - 1}, line, Blend);
}

void ZTexturedStyle::DrawTreeLine(ZDrawer& drawer, Point from, Point to) {
    const ZColor color = definition.FadeByState(elements.tree.lineColor, drawer.GetState());
    drawer.DrawDottedLine(from, to, color, ZFade(color, 128));
}

void ZTexturedStyle::DrawTabItem(ZDrawer& drawer, const ZRect& rect, bool selected) {
    (selected ? elements.tabSet.selectedItem : elements.tabSet.item).Draw(drawer, rect, drawer.GetState());
}

void ZTexturedStyle::DrawMenuBarItem(ZDrawer& drawer, const ZRect& rect, bool selected, bool enabled) {
    const uint8_t state =
        enabled ? drawer.GetState() : WithBit(drawer.GetState(), ZDrawState::Enabled, false);
    (selected ? elements.menuBar.selectedItem : elements.menuBar.item).Draw(drawer, rect, state);
}

void ZTexturedStyle::DrawSplitter(ZDrawer& drawer, const ZRect& rect, int orientation, bool pressed) {
    const ZStyleElements::Splitter& look = elements.splitter;
    (orientation == ZControl::Vertical ? look.vertical : look.horizontal)
        .Draw(drawer, rect, WithBit(drawer.GetState(), ZDrawState::Pressed, pressed));
}
