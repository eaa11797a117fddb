#include "core/text/encoding.h"
#include "gui/controls/scrolling/scroll_bar.h"
#include "gui/inputs/boxes/failure.h"
#include "gui/inputs/text/edit.h"
#include "gui/lists/menu/menu.h"
#include "gui/window/clipboard.h"

namespace {

// Holds for any script: beyond ASCII, all but a few blocks of signs and punctuation count as letters.
bool IsWordCharacter(char16_t character) {
    if (character < 0x80) return ZCharFilter::IsLetterOrDigit(character);
    return character >= 0xC0 && character != u'×' && character != u'÷' &&
           !(0x2000 <= character && character < 0x2C00) && !(0x3000 <= character && character < 0x3040);
}

// The characters that these keys type arrive as separate events.
bool IsTypingKey(uint32_t key) {
    return key == ZKey::Space || (key >= 'A' && key <= 'Z') || (key >= '0' && key <= '9');
}

// The position, or if it splits a surrogate pair, the next one in the direction of `step`.
int FindBoundary(const ZString& text, int position, int step = -1) {
    return ZEncoding::SplitsCharacter(text, position) ? position + step : position;
}

}  // namespace

bool ZEdit::OnEvent(const ZSystemEvent& event) {
    switch (event.type) {
        case ZSystemEvent::LeftDown:
            isDragSelecting = true;
            MoveCaret(GetCharIndexAt(ToLocal(event)), event.modifiers & ZModifier::Shift);
            return true;
        case ZSystemEvent::MouseMove:
            if (!(pressed & ZModifier::LeftButton)) break;
            if (isDragSelecting) MoveCaret(GetCharIndexAt(ToLocal(event)), true);
            return true;
        case ZSystemEvent::LeftDoubleClick:
            // The word stays selected when the mouse moves a little before the release.
            isDragSelecting = false;
            SelectWordAt(GetCharIndexAt(ToLocal(event)));
            return true;
        case ZSystemEvent::RightDown:
            return true;
        case ZSystemEvent::RightUp:
            ShowContextMenu();
            return true;
        case ZSystemEvent::MouseWheel:
            if (!multiLine) break;
            return verticalBar.OnEvent(event);
        case ZSystemEvent::KeyDown:
            if (OnCaretKey(event) || OnShortcut(event) || OnEditingKey(event)) return true;
            break;
        case ZSystemEvent::KeyUp:
            if (SwallowsKeyUp(event.keyCode)) return true;
            break;
        case ZSystemEvent::Character:
            OnCharacter(event);
            return true;
        case ZSystemEvent::FocusGained:
            ShowCaret();
            break;
        case ZSystemEvent::FocusLost:
            HideCaret();
            break;
        default:
            break;
    }
    return ZControl::OnEvent(event);
}

void ZEdit::PlaceCaret(Point position) {
    const ZControlPointer alive(this);
    SetFocus();
    if (alive && HasFocus()) MoveCaret(GetCharIndexAt({position.x - originX, position.y - originY}), false);
}

void ZEdit::MoveCaret(int position, bool extend) {
    SetCursorPos(FindBoundary(text, position));
    if (extend)
        ExtendSelection();
    else
        ClearSelection();
    EnsureCaretVisible();
}

void ZEdit::MoveCaretSideways(int step, bool extend) {
    const Range selection = GetSelection();
    if (extend || selection.length == 0) return MoveCaret(FindBoundary(text, cursor + step, step), extend);
    MoveCaret(step < 0 ? selection.start : selection.End(), false);
}

void ZEdit::MoveCaretByLines(int count, bool extend) {
    const int line = GetCursorLine();
    if (line < 0) return;
    const int target = std::clamp(line + count, 0, lines.Count() - 1);
    if (target != line) MoveCaret(GetCharIndexInLine(target, GetCaretOffset(line)), extend);
}

void ZEdit::SelectWordAt(int position) {
    SetCursorPos(FindBoundary(text, position));
    int start = cursor;
    int end = cursor;
    while (start > 0 && IsWordCharacter(text[start - 1])) --start;
    while (end < text.Length() && IsWordCharacter(text[end])) ++end;
    SetSelection(start, end);
    EnsureCaretVisible();
}

bool ZEdit::OnCaretKey(const ZSystemEvent& event) {
    const uint32_t key = event.keyCode;
    const bool extend = event.modifiers & ZModifier::Shift;
    switch (key) {
        case ZKey::Left:
        case ZKey::Right:
            MoveCaretSideways(key == ZKey::Left ? -1 : 1, extend);
            return true;
        case ZKey::Home:
        case ZKey::End: {
            if (multiLine && lines.IsEmpty()) return true;
            const Range line = multiLine ? lines[GetCursorLine()] : Range{0, text.Length()};
            MoveCaret(key == ZKey::Home ? line.start : line.End(), extend);
            return true;
        }
        case ZKey::Up:
        case ZKey::Down:
            MoveCaretByLines(key == ZKey::Up ? -1 : 1, extend);
            return multiLine;
        case ZKey::PageUp:
        case ZKey::PageDown:
            MoveCaretByLines(key == ZKey::PageUp ? -visibleLineCount : visibleLineCount, extend);
            return multiLine;
        default:
            return false;
    }
}

bool ZEdit::OnShortcut(const ZSystemEvent& event) {
    if (!(event.modifiers & ZModifier::Control)) return false;
    if (event.keyCode == 'A')
        SelectAll();
    else if (event.keyCode == 'C')
        Copy();
    else if (event.keyCode == 'V' && !readOnly)
        Paste();
    else if (event.keyCode == ZKey::Tab && !readOnly)
        InsertChar(u'\t');
    else
        return false;
    return true;
}

bool ZEdit::OnEditingKey(const ZSystemEvent& event) {
    if (readOnly) return false;
    switch (event.keyCode) {
        case ZKey::Backspace:
            EraseSelectionOrCharacter(-1);
            return true;
        case ZKey::Delete:
            EraseSelectionOrCharacter(1);
            return true;
        case ZKey::Enter:
            if (!multiLine) return Post(enterEvent);
            InsertChar(u'\n');
            return true;
        default:
            return IsTypingKey(event.keyCode);
    }
}

void ZEdit::EraseSelectionOrCharacter(int step) {
    if (!HasSelection()) SetSelection(cursor, FindBoundary(text, cursor + step, step));
    Replace(GetSelection(), {});
    OnEdited();
}

bool ZEdit::SwallowsKeyUp(uint32_t key) const {
    if (readOnly) return false;
    switch (key) {
        case ZKey::Backspace:
        case ZKey::Delete:
        case ZKey::Home:
        case ZKey::End:
            return true;
        case ZKey::Enter:
            return multiLine || enterEvent.HasHandlers();
        default:
            return IsTypingKey(key);
    }
}

// A host sends the character of a shortcut too, which must not replace the selection.
void ZEdit::OnCharacter(const ZSystemEvent& event) {
    if (readOnly || (event.modifiers & ZModifier::Control)) return;
    // The halves of a surrogate pair arrive in two events, and are inserted together.
    const char16_t first = std::exchange(firstHalf, u'\0');
    if (ZEncoding::IsHighSurrogate(event.character)) {
        firstHalf = event.character;
        return;
    }
    const bool isSecondHalf = ZEncoding::IsLowSurrogate(event.character);
    if ((isSecondHalf && !first) || event.character < u' ' || !filter->Accept(event.character)) return;
    ZString typed = ZString::FromChar(event.character);
    if (isSecondHalf) typed.InsertChar(0, first);
    if (text.Length() + typed.Length() > maxLength) return;
    Replace(GetSelection(), typed);
    OnEdited();
}

bool ZEdit::Copy() {
    if (!CanCopy()) return false;
    const Range selection = GetSelection();
    const ZString selected = text.SubString(selection.start, selection.length);
    return ZRunAndTellFailure(*this, [&] { ZClipboard::SetText(selected); });
}

void ZEdit::Cut() {
    if (!Copy()) return;
    DeleteSelection();
    OnEdited();
}

void ZEdit::Paste() {
    const ZControlPointer alive(this);
    ZString pasted;
    if (!ZRunAndTellFailure(*this, [&] { pasted = ZClipboard::GetText(); }) || !alive) return;

    const Range selection = GetSelection();
    const int room = maxLength - (text.Length() - selection.length);
    if (room <= 0 && selection.length == 0) return;
    if (!multiLine) pasted.ControlCharsToBlanks();
    pasted.Filter(*filter);
    Replace(selection, pasted.SubString(0, FindBoundary(pasted, std::max(room, 0))));
    OnEdited();
}

// Cuts the text if possible, so that it can be pasted again.
void ZEdit::Clear() {
    SelectAll();
    if (CanCopy()) return Cut();
    ReplaceText({});
    OnEdited();
}

// The commands are posted, so that none waits for the clipboard or a box while the menu handles input.
void ZEdit::ShowContextMenu() {
    contextMenu = std::make_unique<ZMenu>();
    const auto add = [this](const char* label, ZStdIcon icon, bool isPossible, auto command) {
        ZMenuItem& item = contextMenu->NewItem(ZTranslate(label), icon, contextMenu->GetItemCount());
        item.enabled = isPossible;
        item.onChoose.AddHandler(this, command);
    };
    add("Copy", ZStdIcon::ClipboardCopy, CanCopy(), [this] { Copy(); });
    add("Paste", ZStdIcon::ClipboardPaste, !readOnly, &ZEdit::Paste);
    add("Cut", ZStdIcon::Delete, !readOnly && CanCopy(), &ZEdit::Cut);
    add("Clear", ZStdIcon::Cancel, !readOnly && !text.IsEmpty(), &ZEdit::Clear);
    contextMenu->Show(this);
}
