#include "gui/appearance/color_field.h"

namespace {

constexpr int Steps = 256;
constexpr int Top = Steps - 1;
constexpr int Gap = 16;
constexpr int StripLeft = Steps + Gap;
constexpr int StripWidth = 24;
constexpr int MarkLength = 8;

// Which component of the colour runs in which direction.
struct Directions {
    uint8_t ZHSV::*strip;
    uint8_t ZHSV::*across;
    uint8_t ZHSV::*up;
};

const Directions& GetDirections(ZColorEditorField::Axis axis) {
    static constexpr Directions byAxis[] = {{&ZHSV::hue, &ZHSV::saturation, &ZHSV::value},
                                            {&ZHSV::saturation, &ZHSV::hue, &ZHSV::value},
                                            {&ZHSV::value, &ZHSV::hue, &ZHSV::saturation}};
    return byAxis[static_cast<int>(axis)];
}

uint8_t ToStep(int position) {
    return static_cast<uint8_t>(std::clamp(position, 0, Top));
}

}  // namespace

ZHSV ZFollowColor(ZHSV before, ZColor color) {
    if (ZSetHSV(color, before) == color) return before;
    const ZHSV found = ZGetHSV(color);
    return {found.saturation > 0 ? found.hue : before.hue,
            found.value > 0 ? found.saturation : before.saturation, found.value};
}

ZColorEditorField::ZColorEditorField(ZControl* parentControl, const ZString& controlId)
    : ZControl(parentControl, controlId), field(Steps, Steps), strip(StripWidth, Steps) {
    controlType = ZControlType::NoBackground;
    tabStop = false;
    RebuildField();
    RebuildStrip();
}

void ZColorEditorField::SetHSV(ZHSV newHSV) {
    const auto [along, across, up] = GetDirections(axis);
    const ZHSV before = std::exchange(hsv, newHSV);
    if (hsv.*along != before.*along) RebuildField();
    if (hsv.*across != before.*across || hsv.*up != before.*up) RebuildStrip();
    Invalidate();
}

void ZColorEditorField::SetAxis(Axis newAxis) {
    axis = newAxis;
    RebuildField();
    RebuildStrip();
    Invalidate();
}

void ZColorEditorField::RebuildField() {
    const Directions& directions = GetDirections(axis);
    ZHSV shown = hsv;
    for (int row = 0; row < Steps; ++row) {
        shown.*directions.up = ToStep(Top - row);
        for (int column = 0; column < Steps; ++column) {
            shown.*directions.across = ToStep(column);
            field.Row(row)[column] = ZSetHSV({}, shown);
        }
    }
}

void ZColorEditorField::RebuildStrip() {
    // A strip of hues shows pure colours, which are the easiest to tell apart.
    ZHSV shown = axis == Axis::Hue ? ZHSV{0, Top, Top} : hsv;
    for (int row = 0; row < Steps; ++row) {
        shown.*GetDirections(axis).strip = ToStep(Top - row);
        std::fill_n(strip.Row(row), StripWidth, ZSetHSV({}, shown));
    }
}

ZControl::Size ZColorEditorField::ComputeContentSize() {
    return {StripLeft + StripWidth + Gap, Steps};
}

void ZColorEditorField::Draw(ZDrawer& drawer) {
    const auto [along, across, up] = GetDirections(axis);
    const ZRect client = GetClientRect();
    ZDrawer area(drawer, client.left, client.top);
    area.BitBlt(field.GetArea(), field, 0, 0, 255, ZColorOp::Copy);
    area.Circle({hsv.*across, Top - hsv.*up}, 4, ZGetContrastColor(GetColor()), ZColorOp::Alphablend);

    area.BitBlt(strip.GetArea().Moved(StripLeft, 0), strip, 0, 0, 255, ZColorOp::Copy);
    const ZColor ink = drawer.GetStateColor(ZStdColor::Shape);
    for (const int left : {StripLeft - MarkLength, StripLeft + StripWidth})
        area.DrawHorizontalLine(left, Top - hsv.*along, left + MarkLength - 1, ink, ZColorOp::Alphablend);
}

bool ZColorEditorField::OnEvent(const ZSystemEvent& event) {
    if (event.type != ZSystemEvent::LeftDown && event.type != ZSystemEvent::MouseMove)
        return ZControl::OnEvent(event);
    if (pressed & ZModifier::LeftButton) PickAt(ToLocal(event));
    return true;
}

void ZColorEditorField::PickAt(Point point) {
    const auto [along, across, up] = GetDirections(axis);
    ZHSV picked = hsv;
    if (point.x >= Steps + Gap / 2) {
        picked.*along = ToStep(Top - point.y);
    } else {
        picked.*across = ToStep(point.x);
        picked.*up = ToStep(Top - point.y);
    }
    SetHSV(picked);
    PostNotify();
}
