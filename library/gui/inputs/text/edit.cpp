#include "gui/inputs/text/edit.h"

#include "core/text/encoding.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/markup/attributes.h"
#include "gui/controls/scrolling/scroll_bar.h"
#include "gui/controls/usage.h"
#include "gui/lists/menu/menu.h"

namespace {

const ZCharFilter::Interface& FindFilter(const ZString& name) {
    if (name.EqualsNoCase("int")) return ZCharFilter::IntegerFilter;
    return name.EqualsNoCase("float") ? ZCharFilter::FloatFilter : ZCharFilter::AllFilter;
}

}  // namespace

ZEdit::ZEdit(ZControl* parentControl, const ZString& controlId, const ZString& initialText)
    : ZControl(parentControl, controlId),
      text(initialText),
      verticalBar(AddLayout<ZLayoutRight>().Add<ZScrollBar>("VScrollBar", Vertical)),
      horizontalBar(AddLayout<ZLayoutBottom>().Add<ZScrollBar>("HScrollBar", Horizontal)) {
    controlType = ZControlType::Edit;
    hoverHighlight = true;
    layoutRatioY = 0;
    for (ZScrollBar* bar : {&verticalBar, &horizontalBar}) {
        bar->SetVisible(false);
        bar->notifyEvent.AddHandler(this, &ZEdit::OnScrollBarChange);
    }
    ApplyDefaultSize();
}

ZEdit::~ZEdit() = default;

void ZEdit::SetText(const ZString& newText) {
    if (!text.EqualsNoCase(newText)) ReplaceText(newText);
}

void ZEdit::ReplaceText(const ZString& newText) {
    text = newText;
    OnTextChanged();
}

ZString ZEdit::GetDisplayText() const {
    if (multiLine || !maskCharacter) return text;
    return ZString().AppendRepeated(maskCharacter, text.Length());
}

void ZEdit::SetMaxLength(int length) {
    maxLength = std::max(length, 0);
    if (text.Length() <= maxLength) return;
    ReplaceText(text.SubString(0, maxLength - ZEncoding::SplitsCharacter(text, maxLength)));
}

void ZEdit::SetCursorPos(int position) {
    position = std::clamp(position, 0, text.Length());
    if (std::exchange(cursor, position) != position) Invalidate();
}

ZEdit::Range ZEdit::GetSelection() const {
    if (selectionEnd < 0) return {cursor, 0};
    const int anchor = std::clamp(selectionAnchor, 0, text.Length());
    const int end = std::min(selectionEnd, text.Length());
    return anchor == end ? Range{cursor, 0} : Range{std::min(anchor, end), std::abs(end - anchor)};
}

void ZEdit::SetSelection(int anchor, int end) {
    const Range before = GetSelection();
    selectionAnchor = anchor;
    selectionEnd = end;
    if (GetSelection() != before) Invalidate();
}

void ZEdit::SelectAll() {
    SetCursorPos(text.Length());
    SetSelection(0, cursor);
}

void ZEdit::DeleteSelection() {
    if (HasSelection()) Replace(GetSelection(), {});
}

void ZEdit::InsertChar(char16_t character) {
    Replace(GetSelection(), ZString::FromChar(character));
    OnEdited();
}

void ZEdit::Replace(Range range, const ZString& insertion) {
    text.Erase(range.start, range.length);
    text.Insert(range.start, insertion);
    cursor = range.start + insertion.Length();
    OnTextChanged();
}

void ZEdit::OnTextChanged() {
    SetCursorPos(cursor);
    ClearSelection();
    WrapLines();
    Invalidate();
}

void ZEdit::OnEdited() {
    EnsureCaretVisible();
    PostNotify();
}

void ZEdit::LoadFromXml(const ZXMLItem& item) {
    ZControl::LoadFromXml(item);
    SetWrapLines(ZFindAttribute<bool>(item, "wraplines").value_or(wrapLines));
    ZReadAttribute(item, "readonly", readOnly);
    SetMultiLine(ZFindAttribute<bool>(item, "multiline").value_or(multiLine));
    ZReadAttribute(item, "centertext", centerText);
    if (const auto length = ZFindAttribute<int>(item, "maxlength")) SetMaxLength(*length);
    SetText(item.GetAttribute("text", text));
    SetCursorPos(ZFindAttribute<int>(item, "cursorpos").value_or(cursor));
    if (const ZString mask = item.GetAttribute("showchar"); !mask.IsEmpty()) maskCharacter = mask[0];
    ZReadAttribute(item, "selectionstart", selectionAnchor);
    ZReadAttribute(item, "selectionend", selectionEnd);
    if (const ZString* name = item.FindAttribute("filter")) SetFilter(FindFilter(*name));
    Invalidate();
}

bool ZEdit::SaveState(ZXMLItem& item) {
    const bool hasState = ZControl::SaveState(item);
    if (maskCharacter) return hasState;
    item.SetAttribute("text", text);
    return true;
}

void ZEdit::LoadState(const ZXMLItem& item) {
    ZControl::LoadState(item);
    if (const ZString* saved = item.FindAttribute("text"); saved && !maskCharacter) ReplaceText(*saved);
    notifyCallback.Fire({nullptr, this});
}

void ZEdit::DescribeUsage(ZXMLItem& item) {
    ZControl::DescribeUsage(item);
    ZDescribeControl(item, "Edit",
                     "Edit control provides a standard way to specify any kind of text string. It can have a "
                     "limited length or a limited set of allowed characters. ");
    ZAddUsageLines(item,
                   {"<control>Shift+arrows/home/end</control> modifies selection.",
                    "<control>Ctrl+C</control> copies selected text to clipboard.",
                    "<control>Ctrl+V</control> pastes text from clipboard replacing selected text or "
                    "inserting it at the current cursor position.",
                    "<control>Ctrl+A</control> selects the whole text.",
                    "<control>Ctrl+Tab</control> inserts a tabulator character. This combination is provided "
                    "because tab key alone moves keyboard focus to the next control."});
}
