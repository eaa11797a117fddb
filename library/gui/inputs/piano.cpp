#include "gui/inputs/piano.h"

#include <cmath>

#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/scrolling/scroll_bar.h"
#include "gui/controls/usage.h"
#include "gui/controls/widgets/button.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"

namespace {

// All sizes are pixels before the style scales them.
constexpr int OctaveWidth = 110;
constexpr int KeyboardHeight = 56;
constexpr int LabelHeight = 14;
constexpr int BarStep = 16;
constexpr int WheelStep = 22;
constexpr int ButtonStep = 55;

constexpr ZColor Light(240, 240, 240);
constexpr ZColor Dark(20, 20, 20);

// The right edges of a key. In the lower part, a black key is only the line between two white ones.
struct KeyShape {
    int upper;
    int lower;
    bool isBlack = false;
};
constexpr KeyShape Keys[ZPiano::KeysPerOctave] = {
    {9, 13},        {19, 15, true}, {28, 29},       {38, 31, true}, {46, 46},        {55, 61},
    {65, 63, true}, {73, 77},       {83, 79, true}, {91, 92},       {101, 94, true}, {109, 109},
};

// Keeps hue and saturation. A negative amount darkens.
ZColor Brighten(ZColor color, int amount) {
    const int peak = std::max({color.red, color.green, color.blue});
    const int wanted = std::clamp(peak + amount, 0, 255);
    const auto scale = [&](int channel) { return peak ? channel * wanted / peak : wanted; };
    return ZColor(scale(color.red), scale(color.green), scale(color.blue), color.alpha);
}

}  // namespace

ZPiano::ZPiano(ZControl* parentControl, const ZString& controlId, bool withBorderButtons)
    : ZControl(parentControl, controlId) {
    controlType = ZControlType::NoBackground;
    if (withBorderButtons) {
        AddBorderButton(AddLayout<ZLayoutLeft>(), "Left", ZStdIcon::Left, -ButtonStep);
        AddBorderButton(AddLayout<ZLayoutRight>(), "Right", ZStdIcon::Right, ButtonStep);
        return;
    }
    scrollBar = &AddLayout<ZLayoutBottom>().Add<ZScrollBar>("ScrollBar", Horizontal);
    scrollBar->increase = BarStep;
    scrollBar->notifyEvent.AddHandler(this, &ZPiano::OnScrolled);
    scrollControls.Add(scrollBar);
}

void ZPiano::AddBorderButton(ZLayout& side, const ZString& buttonId, ZStdIcon icon, int step) {
    auto& button = side.Add<ZRepeaterButton>(buttonId, icon);
    button.clickEvent.AddHandler(this, [this, step] { ScrollTo(GetScrollOffset() + ScaleX(step)); });
    scrollControls.Add(&button);
}

void ZPiano::SetValue(const ZValueRef<int>& source) {
    if (!value.Adopt(source)) return;
    Invalidate();
    ScrollToKey(value.Get());
}

ZPiano::Rows ZPiano::GetRows() const {
    const int lastLower = clientRect.bottom - ScaleY(LabelHeight) + 1;
    return {clientRect.top + 2 * (lastLower - clientRect.top) / 3, lastLower};
}

int ZPiano::GetKeyboardWidth() const {
    return ScaleX(OctaveWidth) * octaveCount;
}

int ZPiano::GetColumn(int octave, int column) const {
    return clientRect.left - GetScrollOffset() + ScaleX(OctaveWidth) * octave + ScaleX(column);
}

int ZPiano::GetKeyAt(Point point) const {
    const Rows rows = GetRows();
    if (point.y < clientRect.top || point.y > rows.lastLower) return -1;
    for (int key = 0; key < octaveCount * KeysPerOctave; ++key) {
        const KeyShape& shape = Keys[key % KeysPerOctave];
        const int edge = point.y <= rows.lastUpper ? shape.upper : shape.lower;
        if (point.x < GetColumn(key / KeysPerOctave, edge)) return key;
    }
    return -1;
}

void ZPiano::SetScrollable(bool isScrollable) {
    scrollable = isScrollable;
    for (ZControl* control : scrollControls) control->SetVisible(isScrollable);
}

int ZPiano::GetScrollOffset() const {
    return scrollBar ? scrollBar->GetPosition() : scrollOffset;
}

void ZPiano::ScrollTo(int offset) {
    SetScrollOffset(offset);
    OnScrolled();
}

void ZPiano::OnScrolled() {
    leftEdge = static_cast<double>(GetScrollOffset()) / ScaleX(OctaveWidth);
    Invalidate();
}

void ZPiano::SetScrollOffset(int offset) {
    if (scrollBar)
        scrollBar->SetRange(0, GetKeyboardWidth() - 1, offset, clientRect.Width());
    else
        scrollOffset = std::max(std::min(offset, GetKeyboardWidth() - clientRect.Width()), 0);
    Invalidate();
}

void ZPiano::ScrollToKey(int key) {
    if (!placed || clientRect.IsEmpty()) return;
    const int page = clientRect.Width();
    const int position =
        std::clamp(key, 0, octaveCount * KeysPerOctave) * ScaleX(OctaveWidth) / KeysPerOctave;
    if (position < GetScrollOffset() || position >= GetScrollOffset() + page) ScrollTo(position - page / 2);
}

ZControl::Size ZPiano::ComputeContentSize() {
    return {scrollable ? 1 : GetKeyboardWidth(), ScaleY(KeyboardHeight)};
}

void ZPiano::UpdatePlacement() {
    ZControl::UpdatePlacement();
    SetScrollOffset(static_cast<int>(std::lround(leftEdge * ScaleX(OctaveWidth))));
}

bool ZPiano::OnEvent(const ZSystemEvent& event) {
    switch (event.type) {
        case ZSystemEvent::LeftDown:
            Click(ToLocal(event));
            return true;
        case ZSystemEvent::MouseWheel:
            ScrollTo(GetScrollOffset() + event.GetWheelNotches() * ScaleX(WheelStep));
            [[fallthrough]];
        case ZSystemEvent::MouseMove:
            SetHoverKey(GetKeyAt(ToLocal(event)));
            return true;
        case ZSystemEvent::MouseLeave:
            SetHoverKey(-1);
            return true;
        default:
            return ZControl::OnEvent(event);
    }
}

void ZPiano::Click(Point point) {
    const int key = GetKeyAt(point);
    if (key >= 0 && (!marks.empty() || key != value.Get())) {
        if (marks.empty())
            value.Set(key);
        else
            marks[key] = !marks[key];
        PostNotify();
        Invalidate();
    }
    Post(clickEvent);
}

void ZPiano::SetHoverKey(int key) {
    if (std::exchange(hoverKey, key) != key) Invalidate();
}

void ZPiano::Draw(ZDrawer& drawer) {
    const ZDrawerClipGuard clip(drawer, clientRect);
    const uint8_t opacity = ZFade(drawer.GetStateColor(ZStdColor::Shape), drawer.GetOpacity()).alpha;
    for (int octave = 0; octave < octaveCount; ++octave) {
        if (GetColumn(octave + 1, 0) <= clientRect.left || GetColumn(octave, 0) > clientRect.right) continue;
        for (int note = 0; note < KeysPerOctave; ++note)
            DrawKey(drawer, octave * KeysPerOctave + note, opacity);
        DrawLabel(drawer, octave, opacity);
    }
}

void ZPiano::DrawKey(ZDrawer& drawer, int key, uint8_t opacity) const {
    const int octave = key / KeysPerOctave, note = key % KeysPerOctave;
    const KeyShape& shape = Keys[note];
    const bool isMarked = marks.empty() ? key == value.Get() : marks[key].Get();
    const bool isLit = !highlights.empty() && highlights[key];

    ZColor face = ZFade(shape.isBlack ? Dark : Light, opacity);
    if (isMarked || isLit) {
        face = drawer.GetStateColor(isMarked ? ZStdColor::Red : ZStdColor::Blue);
        if (shape.isBlack) face = ZColor(face.red / 2, face.green / 2, face.blue / 2, face.alpha);
    }
    ZColor foot = shape.isBlack && isMarked ? ZFade(Dark, opacity) : face;
    if (key == hoverKey) {
        face = Brighten(face, 20);
        face.alpha = static_cast<uint8_t>(std::min(face.alpha + 20, 255));
        if (!shape.isBlack) foot = face;
    }
    face = ZFade(face, opacity);
    foot = ZFade(foot, opacity);

    // Two white keys without a black one between them leave a gap.
    const int gap = !shape.isBlack && !Keys[(note + 1) % KeysPerOctave].isBlack;
    const auto fill = [&](int KeyShape::*edge, int top, int bottom, ZColor from, ZColor to) {
        const int left = GetColumn(octave, note ? Keys[note - 1].*edge + 1 : 0);
        const int right = GetColumn(octave, shape.*edge + 1) - 1 - gap;
        drawer.FillRectangleGradient({left, top, right, bottom}, from, to, Vertical, ZColorOp::Alphablend);
    };
    const Rows rows = GetRows();
    fill(&KeyShape::upper, clientRect.top, rows.lastUpper, Brighten(face, 20), face);
    fill(&KeyShape::lower, rows.lastUpper + 1, rows.lastLower, face, Brighten(foot, -40));
}

void ZPiano::DrawLabel(ZDrawer& drawer, int octave, uint8_t opacity) const {
    const ZRect strip = {GetColumn(octave, 0), GetRows().lastLower, GetColumn(octave + 1, 0) - 2,
                         clientRect.bottom};
    drawer.FillRectangle(strip, ZFade(Dark, opacity), ZColorOp::Alphablend);
    if (!octaveLabels.IsEmpty() && octave >= octaveLabels.Count()) return;
    const ZString text =
        octaveLabels.IsEmpty() ? ZString::FromInteger(firstOctaveNumber + octave) : octaveLabels[octave];
    drawer.AlignedTextOut(*drawer.GetFont(static_cast<int>(font)), strip, text,
                          ZTextLayoutBits::Centre | ZTextLayoutBits::VerticalCentre, ZFade(Light, opacity),
                          ZColorOp::Alphablend);
}

void ZPiano::DescribeUsage(ZXMLItem& item) {
    ZControl::DescribeUsage(item);
    ZDescribeControl(item, "Piano", "Piano provides an easy way to mark a set of keys for some purpose.");
    ZAddUsageLines(item, {"<control>Left mouse button</control> marks or unmarks a particular key.",
                          "<control>Mouse-wheel</control> or <control>scroll bar</control> scrolls the piano "
                          "if it does not fit."});
}
