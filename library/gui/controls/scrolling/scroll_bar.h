#pragma once

#include <optional>

#include "gui/controls/control.h"

// Moves a page, the part that can be seen, through a range of whole numbers. The control keeps the numbers
// and turns input into steps; the style draws it and tells it how long its arrows are. notifyEvent reports
// what the user changes, and what code changes with `notify`.
class ZScrollBar : public ZControl {
public:
    ZScrollBar(ZControl* parentControl, const ZString& controlId = {}, Direction orientation = Vertical,
               int first = 0, int last = 100, int start = 0, int page = 10, int step = 1);

    void SetOrientation(Direction orientation);
    bool IsHorizontal() const { return controlType == ZControlType::HScrollBar; }

    // The range includes its first and its last number. The bar is enabled exactly while there is something
    // to scroll.
    void SetRange(int first, int last, int start, int page, bool notify = false);
    // Disables the bar, for contents that fit into the view.
    void Reset(bool notify = false);
    int GetMinimum() const { return minimum; }
    int GetMaximum() const { return maximum; }
    int GetPageSize() const { return pageSize; }

    // Where the page begins; it stays inside the range.
    int GetPosition() const { return position; }
    void SetPosition(int64_t start, bool notify = false);
    void StepBackward(bool notify) { SetPosition(int64_t{position} - increase, notify); }
    void StepForward(bool notify) { SetPosition(int64_t{position} + increase, notify); }
    void PageBackward(bool notify) { SetPosition(int64_t{position} - pageSize, notify); }
    void PageForward(bool notify) { SetPosition(int64_t{position} + pageSize, notify); }
    void MoveToStart(bool notify) { SetPosition(minimum, notify); }
    void MoveToEnd(bool notify) { SetPosition(maximum, notify); }

    // Called by the style.
    void ComputeThumb(int arrowSize, int minimalLength);
    void TrackMouse(int arrowSize, const ZSystemEvent& event);
    ZStdCursor GetCursorAt(int arrowSize, int localX, int localY) const;

    void LoadFromXml(const ZXMLItem& item) override;
    bool OnEvent(const ZSystemEvent& event) override;
    ZStdCursor GetCursor(int localX, int localY, ZCursor*& own) override;
    bool SaveState(ZXMLItem& item) override;
    void LoadState(const ZXMLItem& item) override;

    int increase;        // the step of an arrow, a key and a notch of the wheel
    int thumbStart = 0;  // the thumb's first and last pixel along the bar
    int thumbEnd = 0;

private:
    int GetLength() const { return IsHorizontal() ? GetWidth() : GetHeight(); }
    int Limit(int64_t start) const;
    // The distance from the minimum to the last possible position.
    double GetLastOffset() const { return static_cast<double>(maximum) - minimum + 1 - pageSize; }
    void DragThumbTo(int pixel, int arrowSize);
    bool OnScrollKey(const ZSystemEvent& event);

    int minimum;
    int maximum;
    int pageSize;
    int position;
    int minimalThumbLength = 0;
    std::optional<int> dragOffset;  // from the thumb's start to where the mouse holds it
};
