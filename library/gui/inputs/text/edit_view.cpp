#include "gui/controls/scrolling/scroll_bar.h"
#include "gui/controls/style.h"
#include "gui/inputs/text/edit.h"
#include "gui/raster/font.h"

namespace {

// The width as drawn, without control characters.
int MeasureText(ZFont& font, const ZString& text, int start, int end) {
    int width = 0;
    font.FitTextNoWrap(text.SubString(start, end - start), INT_MAX, &width);
    return width;
}

// The first character from which the text up to `end` fits into the width.
int FitBackwards(ZFont& font, const ZString& text, int end, int width) {
    int start = end;
    while (start > 0 && (width -= font.GetAdvance(text[start - 1])) >= 0) --start;
    return start;
}

}  // namespace

ZFont& ZEdit::GetFont() {
    return *GetStyle().GetFont(font);
}

ZControl::Size ZEdit::ComputeContentSize() {
    return {0, GetFont().GetLineHeight()};
}

void ZEdit::SetMultiLine(bool isMultiLine) {
    multiLine = isMultiLine;
    OnModeChanged();
}

void ZEdit::SetWrapLines(bool isWrapped) {
    wrapLines = isWrapped;
    OnModeChanged();
}

void ZEdit::OnModeChanged() {
    horizontalScroll = 0;
    verticalBar.SetVisible(multiLine);
    horizontalBar.SetVisible(multiLine && !wrapLines);
    UpdateLayout();
}

void ZEdit::UpdatePlacement() {
    ZControl::UpdatePlacement();
    WrapLines();
}

void ZEdit::WrapLines() {
    lines.clear();
    const ZRect rect = GetTextRect();
    if (!multiLine || rect.Width() <= 0) return;
    if (wrapLines)
        BreakAtWidth(rect.Width() - 1);
    else
        BreakAtLineFeeds();
    if (text.IsEmpty() || text[text.Length() - 1] == u'\n') lines.Add({text.Length(), 0});
    firstVisibleLine = std::clamp(firstVisibleLine, 0, lines.Count() - 1);
    visibleLineCount = std::max(rect.Height() / std::max(GetFont().GetLineHeight(), 1), 1);
    UpdateScrollBars();
}

void ZEdit::BreakAtWidth(int lineWidth) {
    ZFont& textFont = GetFont();
    for (int start = 0, next; start < text.Length(); start = next) {
        next = start + std::max(textFont.FitText(text, lineWidth, nullptr, start), 1);
        const char16_t last = text[next - 1];
        const bool endsAtBreak = next < text.Length() ? ZCharFilter::IsBlank(last) : last == u'\n';
        lines.Add({start, next - start - (endsAtBreak ? 1 : 0)});
    }
}

void ZEdit::BreakAtLineFeeds() {
    ZFont& textFont = GetFont();
    widestLine = 0;
    for (int start = 0, end; start < text.Length(); start = end + 1) {
        end = text.FindChar(u'\n', start);
        if (end < 0) end = text.Length();
        widestLine = std::max(widestLine, MeasureText(textFont, text, start, end));
        lines.Add({start, end - start});
    }
}

// The scroll bars clamp their positions to the range, so the positions are read back.
void ZEdit::UpdateScrollBars() {
    if (!wrapLines) {
        horizontalBar.SetRange(0, widestLine, horizontalScroll, GetTextRect().Width() - 1);
        horizontalScroll = horizontalBar.GetPosition();
    }
    verticalBar.SetRange(0, lines.Count() - 1, firstVisibleLine, visibleLineCount);
    firstVisibleLine = verticalBar.GetPosition();
}

void ZEdit::OnScrollBarChange() {
    firstVisibleLine = verticalBar.GetPosition();
    if (!wrapLines) horizontalScroll = horizontalBar.GetPosition();
    Invalidate();
}

int ZEdit::GetCursorLine() const {
    const auto line = std::ranges::lower_bound(lines, cursor, {}, &Range::End);
    return std::min(static_cast<int>(line - lines.begin()), lines.Count() - 1);
}

int ZEdit::GetCaretOffset(int line) {
    return MeasureText(GetFont(), text, lines[line].start, cursor);
}

int ZEdit::GetCharIndexInLine(int line, int offset) {
    const Range range = lines[line];
    return range.start + GetFont().FitTextNoWrap(text.SubString(range.start, range.length), offset);
}

void ZEdit::EnsureCaretVisible() {
    const int line = GetCursorLine();
    if (line < 0) return;
    firstVisibleLine = std::clamp(firstVisibleLine, line - visibleLineCount + 1, line);
    if (!wrapLines) {
        const int offset = GetCaretOffset(line);
        horizontalScroll = std::clamp(horizontalScroll, offset + 1 - GetTextRect().Width(), offset);
    }
    UpdateScrollBars();
    Invalidate();
}

int ZEdit::GetCharIndexAt(Point point) {
    if (centerText) return cursor;
    const ZRect rect = GetTextRect();
    const int offset = point.x - rect.left;
    ZFont& textFont = GetFont();
    if (multiLine) {
        if (lines.IsEmpty()) return 0;
        const int lineHeight = std::max(textFont.GetLineHeight(), 1);
        const int line = (firstVisibleLine * lineHeight + point.y - rect.top) / lineHeight;
        return GetCharIndexInLine(std::clamp(line, 0, lines.Count() - 1), offset + horizontalScroll);
    }
    const ZString shownText = GetDisplayText();
    const int first = std::min(firstVisibleCharacter, shownText.Length());
    if (offset < 0) return std::max(FitBackwards(textFont, shownText, first, -offset - 1) - 1, 0);
    return first + textFont.FitTextNoWrap(shownText.SubString(first), offset);
}

void ZEdit::Draw(ZDrawer& drawer) {
    const ZRect rect = GetTextRect();
    const ZDrawerClipGuard clip(drawer, rect);
    if (text.IsEmpty() && !HasFocus())
        DrawHint(drawer, rect);
    else if (multiLine)
        DrawLines(drawer, rect);
    else
        DrawSingleLine(drawer, rect);
}

void ZEdit::DrawHint(ZDrawer& drawer, const ZRect& rect) {
    using namespace ZTextLayoutBits;
    drawer.AlignedTextOut(*GetStyle().GetFont(ZStdFont::Italic), rect, hintText,
                          SingleLine | VerticalCentre | (centerText ? Centre : 0),
                          GetStateColor(ZStdColor::Text), ZColorOp::Alphablend);
}

void ZEdit::DrawLines(ZDrawer& drawer, const ZRect& rect) {
    const int lineHeight = GetFont().GetLineHeight();
    const int caretLine = GetCursorLine();
    for (int line = firstVisibleLine, top = rect.top; line < lines.Count() && top <= rect.bottom; ++line) {
        DrawLine(drawer, {rect.left - horizontalScroll, top, rect.right, top + lineHeight - 1}, text,
                 lines[line], line == caretLine);
        top += lineHeight;
    }
}

// Scrolls no more than needed to keep the caret in view, and back when there is space after the text.
void ZEdit::DrawSingleLine(ZDrawer& drawer, const ZRect& rect) {
    const ZString shownText = GetDisplayText();
    const auto startToSee = [&](int end) {
        return FitBackwards(GetFont(), shownText, end, rect.Width() - 1);
    };
    const int first = std::clamp(std::min(firstVisibleCharacter, startToSee(shownText.Length())),
                                 startToSee(cursor), cursor);
    firstVisibleCharacter = first;
    const int visibleCount = GetFont().FitTextNoWrap(shownText.SubString(first), rect.Width()) + 1;
    DrawLine(drawer, rect, shownText, {first, std::min(visibleCount, shownText.Length() - first)}, true);
}

void ZEdit::DrawLine(ZDrawer& drawer, ZRect rect, const ZString& shownText, Range line, bool hasCaret) {
    ZFont& textFont = GetFont();
    const ZColor color = GetStateColor(ZStdColor::Text);
    if (centerText)
        rect.left +=
            std::max(rect.Width() - MeasureText(textFont, shownText, line.start, line.End()) + 1, 0) / 2;
    const auto positionOf = [&](int index) {
        return rect.left +
               MeasureText(textFont, shownText, line.start, std::clamp(index, line.start, line.End()));
    };

    drawer.AlignedTextOut(textFont, rect, shownText.SubString(line.start, line.length),
                          ZTextLayoutBits::SingleLine | ZTextLayoutBits::VerticalCentre, color,
                          ZColorOp::Alphablend);
    if (const Range selection = GetSelection(); selection.length > 0)
        drawer.FillRectangle(
            {positionOf(selection.start), rect.top, positionOf(selection.End()) - 1, rect.bottom}, color,
            ZColorOp::Invert);
    if (!hasCaret) return;
    const int caret = positionOf(cursor);
    caretPlace = {caret, rect.top, caret, rect.bottom};
    // No caret in an inactive window, since typed keys would not arrive here.
    if (isCaretVisible && window->active)
        drawer.DrawVerticalLine(caret, rect.top, rect.bottom, color, ZColorOp::Invert);
}

void ZEdit::ShowCaret() {
    constexpr int blinkTime = 200;
    isCaretVisible = true;
    SetTimer(blinkTime);
    Invalidate();
}

void ZEdit::HideCaret() {
    isCaretVisible = false;
    KillTimer();
    Invalidate();
}

void ZEdit::OnTimer() {
    isCaretVisible = !isCaretVisible;
    InvalidateRect(caretPlace);
    UpdateWindow();
}
