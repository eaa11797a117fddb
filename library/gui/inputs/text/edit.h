#pragma once

#include "core/text/char_filter.h"
#include "gui/controls/control.h"

class ZFont;
class ZMenu;
class ZScrollBar;

// A field for typing: one line, or many that wrap and scroll. Every change by the user posts notifyEvent.
// Filter and maximum length hold for what is typed and pasted, not for SetText.
//
// edit.cpp holds text and selection, edit_view.cpp lines, scrolling and drawing, edit_input.cpp mouse, keys
// and clipboard.
class ZEdit : public ZControl {
public:
    // Characters of the text, from `start` on.
    struct Range {
        int start = 0;
        int length = 0;

        int End() const { return start + length; }
        bool operator==(const Range&) const = default;
    };

    explicit ZEdit(ZControl* parentControl, const ZString& controlId = {}, const ZString& initialText = {});
    ~ZEdit() override;

    const ZString& GetText() const { return text; }
    // Ignores a text that differs only in case or accents.
    void SetText(const ZString& newText);
    // Also takes a text that differs only in case or accents: for showing stored texts.
    void ReplaceText(const ZString& newText);
    ZString GetDisplayText() const;
    void SetMaxLength(int length);
    // A filter of ZCharFilter, or another that outlives the edit.
    void SetFilter(const ZCharFilter::Interface& newFilter) { filter = &newFilter; }
    void SetMultiLine(bool isMultiLine);
    void SetWrapLines(bool isWrapped);

    int GetCursorPos() const { return cursor; }
    void SetCursorPos(int position);
    // Without a selection, an empty range at the cursor.
    Range GetSelection() const;
    bool HasSelection() const { return GetSelection().length > 0; }
    // `end` is the side that moves when Shift extends the selection; -1 selects nothing.
    void SetSelection(int anchor, int end);
    void SelectAll();
    void ClearSelection() { SetSelection(cursor, -1); }
    // Extends the selection to the cursor.
    void ExtendSelection() { SetSelection(selectionAnchor, cursor); }
    void DeleteSelection();

    // The user's commands. Copy answers whether it has copied. A failure of the clipboard is shown in a box;
    // the edit may be gone after that, and after any Paste.
    void InsertChar(char16_t character);
    bool Copy();
    void Paste();

    // The lines as shown, without the blank or line break after each. Empty if single-line or without width.
    const ZList<Range>& GetLines() const { return lines; }
    // -1 without lines.
    int GetCursorLine() const;
    int GetCharIndexAt(Point point);
    void EnsureCaretVisible();

    void LoadFromXml(const ZXMLItem& item) override;
    Size ComputeContentSize() override;
    uint8_t GetAdaptDirections() override { return multiLine ? BothDirections : Horizontal; }
    void UpdatePlacement() override;
    void Draw(ZDrawer& drawer) override;
    bool OnEvent(const ZSystemEvent& event) override;
    void OnTimer() override;
    ZStdCursor GetCursor(int, int, ZCursor*&) override { return ZStdCursor::IBeam; }
    void DescribeUsage(ZXMLItem& item) override;
    bool SaveState(ZXMLItem& item) override;
    void LoadState(const ZXMLItem& item) override;

    ZEvent<ZOnNotifyParams> enterEvent;  // Enter in a single line; without a handler the window gets the key
    ZString hintText;                    // shown while it is empty and has no focus
    // Shown for every character of a single line. A masked text is neither saved nor copied.
    char16_t maskCharacter = 0;
    bool readOnly = false;
    bool centerText = false;

protected:
    // The area in which the text is drawn.
    virtual ZRect GetTextRect() const { return bounds; }

private:
    void Replace(Range range, const ZString& insertion);
    void OnTextChanged();
    void OnEdited();

    ZFont& GetFont();
    void OnModeChanged();
    void WrapLines();
    void BreakAtWidth(int lineWidth);
    void BreakAtLineFeeds();
    void UpdateScrollBars();
    void OnScrollBarChange();
    // Offsets are pixels from the start of a line.
    int GetCaretOffset(int line);
    int GetCharIndexInLine(int line, int offset);
    void DrawHint(ZDrawer& drawer, const ZRect& rect);
    void DrawLines(ZDrawer& drawer, const ZRect& rect);
    void DrawSingleLine(ZDrawer& drawer, const ZRect& rect);
    void DrawLine(ZDrawer& drawer, ZRect rect, const ZString& shownText, Range line, bool hasCaret);
    void ShowCaret();
    void HideCaret();

    void PlaceCaret(Point position) override;
    void MoveCaret(int position, bool extend);
    void MoveCaretSideways(int step, bool extend);
    void MoveCaretByLines(int count, bool extend);
    void SelectWordAt(int position);
    bool OnCaretKey(const ZSystemEvent& event);
    bool OnShortcut(const ZSystemEvent& event);
    bool OnEditingKey(const ZSystemEvent& event);
    void EraseSelectionOrCharacter(int step);
    bool SwallowsKeyUp(uint32_t key) const;
    void OnCharacter(const ZSystemEvent& event);
    bool CanCopy() const { return HasSelection() && !maskCharacter; }
    void Cut();
    void Clear();
    void ShowContextMenu();

    ZString text;
    int cursor = 0;
    int selectionAnchor = 0;
    int selectionEnd = -1;
    bool isDragSelecting = false;
    char16_t firstHalf = 0;  // the high surrogate of a character that is being typed
    int maxLength = INT_MAX;
    const ZCharFilter::Interface* filter = &ZCharFilter::AllFilter;
    bool multiLine = false;
    bool wrapLines = true;

    ZList<Range> lines;
    int firstVisibleCharacter = 0;  // of a single line
    int firstVisibleLine = 0;
    int visibleLineCount = 1;
    int horizontalScroll = 0;  // in pixels, of lines that are not wrapped
    int widestLine = 0;
    bool isCaretVisible = false;
    ZRect caretPlace;  // where it was drawn last, or would have been
    ZScrollBar& verticalBar;
    ZScrollBar& horizontalBar;
    std::unique_ptr<ZMenu> contextMenu;
};

class ZMultiLineEdit : public ZEdit {
public:
    explicit ZMultiLineEdit(ZControl* parentControl, const ZString& controlId = {},
                            const ZString& initialText = {})
        : ZEdit(parentControl, controlId, initialText) {
        SetMultiLine(true);
        layoutRatioY = 100;
    }
};
