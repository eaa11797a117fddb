#pragma once

#include "gui/controls/control.h"
#include "gui/lists/item.h"

class ZScrollBar;

class ZListItem : public ZItem {
public:
    // Used where rows are as high as their content. The width may be 0 or less when the list is very narrow.
    virtual int MeasureHeight(ZDrawer& drawer, int width) const;

    bool selected = false;  // only in a list with multiSelect
};

// The part of a list box that does not depend on the type of its items; use ZListBoxT. Items of one height
// fill the columns row by row, items as high as their content fill one column after the other. One item is
// the current one: the selection, or with multiSelect the one that the keys move. Invalid indices are
// ignored, and all events are posted.
class ZListBoxBase : public ZControl {
public:
    // ---- Items

    int GetItemCount() const { return items->Count(); }
    bool IsValidIndex(int index) const { return index >= 0 && index < GetItemCount(); }
    // See ZFindItemByText. These two answer -1 when there is none.
    int FindItemByText(const ZString& text) const;
    int GetItemIndex(const ZListItem* item) const;
    void RemoveItemAt(int index);
    void RemoveItem(const ZListItem* item) { RemoveItemAt(GetItemIndex(item)); }
    void RemoveAllItems();

    // ---- Selection and checks

    // Of the current item; 0 in an empty list.
    int GetSelectedIndex() const { return current; }
    void SetSelectedIndex(int index, bool notify = false);
    void SetItemCheck(int index, int check, bool notify = false);
    // When the item is selected, the other selected items get the same check.
    void ToggleItemCheck(int index, bool notify = false);
    // No item is checked or selected afterwards.
    void ClearItemStates();
    // For multiSelect, where any items may be selected, with or without the current one.
    int GetFirstSelectedIndex() const;
    void SetItemSelected(int index, bool selected, bool notify = false);
    void SelectAll(bool selected, bool notify = false);
    void SetCheckOfSelected(int check, bool notify = false);

    // ---- Rows and columns

    // The height before the style scales it; with 0 each row is as high as its content.
    void SetItemHeight(int newHeight);
    // In pixels.
    int GetItemHeight() const;
    void SetColumnCount(int count);
    int GetColumnCount() const { return columnCount; }
    // While this is on, there are as many columns of the given width as fit.
    void SetComputeColumnCount(bool on);
    void SetColumnWidth(int newWidth) { columnWidth = std::max(newWidth, 1); }

    int GetFirstVisible() const { return firstVisible; }
    void SetFirstVisible(int index);
    void MakeItemVisible(int index);
    // The nearest item; -1 in an empty list.
    int GetIndexAt(int localX, int localY);
    // The click was on a row, not on the empty space behind the last one.
    bool IsOnItem(const ZOnClickParams& click);
    // Empty for an item that is out of view.
    ZRect GetItemRect(int index);
    ZRect GetCheckBoxRect(int index);
    int MeasureItemHeight(int index);
    void RedrawItem(int index) { InvalidateRect(GetItemRect(index)); }

    void LoadFromXml(const ZXMLItem& element) override;
    Size ComputeContentSize() override;
    uint8_t GetAdaptDirections() override { return BothDirections; }
    void UpdatePlacement() override;
    void Draw(ZDrawer& drawer) override;
    void Refresh() override;
    bool OnEvent(const ZSystemEvent& event) override;
    ZStdCursor GetCursor(int localX, int localY, ZCursor*& own) override;
    void DescribeUsage(ZXMLItem& element) override;
    bool HasOwnUsageHelp() const override { return true; }
    bool SaveState(ZXMLItem& element) override;
    void LoadState(const ZXMLItem& element) override;

    bool multiSelect = false;
    bool selectOnMove = false;  // the item under the mouse becomes the current one
    bool itemChecks = false;
    bool itemMovable = false;  // dragging changes the order
    int minVisibleRows = 2;

    ZEvent<ZOnNotifyParams> onSelect;
    ZEvent<ZOnNotifyParams> onScroll;
    ZEvent<ZOnNotifyParams> onItemsMove;   // each step of a drag
    ZEvent<ZOnNotifyParams> onItemsMoved;  // the end of a drag
    ZEvent<ZOnNotifyParams> onEnter;       // the Enter key; for a double click see mouseEvents

    ZScrollBar& scrollBar;

protected:
    using Items = ZList<std::unique_ptr<ZListItem>>;
    static constexpr int itemMargin = 4;  // on both sides of a check box

    ZListBoxBase(ZControl* parentControl, const ZString& controlId);

    ZListItem& ItemAt(int index) const { return *(*items)[index]; }
    void Append(std::unique_ptr<ZListItem> item);
    // The width of a check box with its margins.
    int GetCheckColumnWidth() const;

    virtual void FireItemCheck(ZListItem& item) = 0;
    // For lists whose markup holds their items.
    virtual void LoadItems(const ZXMLItem& /*element*/) {}
    virtual void DrawItem(ZDrawer& drawer, const ZRect& rect, int index);
    virtual void DrawItemContent(ZDrawer& drawer, const ZRect& rect, int index);
    // Called when the user has pointed at an item, by mouse, wheel or key.
    virtual void SelectByEvent(const ZSystemEvent& event, int index);

    std::shared_ptr<Items> items = std::make_shared<Items>();
    bool skipDisabled = false;  // only enabled items become the current one
    int fittedItemHeight = 0;   // in pixels; unless 0, it overrides the height that was set
    int wantedColumnCount = 1;  // as it was set
    int columnCount = 1;

private:
    // The items that are visible, at least in part, when the list starts at a given item.
    struct View {
        ZList<ZRect> rects;
        int wholeCount = 0;
    };

    bool HasFixedRows() const { return GetItemHeight() > 0; }
    bool ShowsCheckBox(int index) const { return itemChecks && ItemAt(index).hasCheckBox; }
    bool IsOnCheckBox(int index, Point point);
    // The distance from one row to the next, counted in items.
    int GetRowStep() const { return HasFixedRows() ? columnCount : 1; }
    void RefreshIfShown();
    void KeepCurrentValid();
    void OnItemChecked(ZOnItemParams<ZListItem*>& params);

    // In list_box_rows.cpp.
    View LayOutMeasuredRows(int first);
    // Counted from the first visible item.
    int GetMeasuredPlaceAt(int column, int localY);
    ZRect GetCheckBoxRectInRow(const ZRect& row) const;
    ZRect GetContentRectInRow(ZRect row, int index) const;
    void CountFixedRows();
    void CountMeasuredRows();
    void UpdateScrollRange();

    // In list_box_input.cpp.
    void SelectOneOfMany(const ZSystemEvent& event, int index);
    void PointAt(const ZSystemEvent& event);
    void DragTo(int index);
    void MoveSelectedItems(int distance);
    void EndItemDrag();
    bool OnListKey(const ZSystemEvent& event);
    bool OnEnterKey(bool isDown);
    int GetIndexForKey(uint32_t key);
    int GetIndexBeside(int direction);

    int itemHeight;
    int columnWidth = 10;
    bool computeColumnCount = false;
    int current = 0;
    int anchor = 0;  // where a range begins that is selected with Shift
    int firstVisible = 0;
    int visibleCount = 0;  // places for items, with those that are cut off
    int fullyVisibleCount = 0;
    bool buttonDown = false;
    bool itemsMoved = false;
    // Posted first, so that onItemCheck is fired only if the item still exists by then.
    ZEvent<ZOnItemParams<ZListItem*>> itemChecked;
};
