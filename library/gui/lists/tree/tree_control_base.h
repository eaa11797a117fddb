#pragma once

#include "gui/controls/control.h"
#include "gui/lists/tree/tree_item.h"

class ZScrollBar;

// The part of a tree control that does not depend on the type of its items; use ZTreeControlT. Each item
// whose ancestors are all open has a row; they are its "visible" items, whether they are scrolled into view
// or not. One item at most is selected, and all events are posted.
class ZTreeControlBase : public ZControl {
public:
    // Null selects none, until the next Refresh selects the first item.
    void SetSelectedItem(ZTreeItem* item, bool notify = false);
    // Scrolls the item to the top, or as near to it as possible without empty rows at the bottom.
    void SetFirstVisibleItem(ZTreeItem* item);
    // Opens its ancestors if necessary. Does nothing before the first layout, which shows the selection.
    void MakeItemVisible(ZTreeItem* item);
    // Opens all ancestors of the item, but not the item itself.
    void OpenParents(ZTreeItem* item);
    void ToggleOpen(ZTreeItem& item);
    void ToggleCheck(ZTreeItem& item);
    // Move the selection by the number of rows that are visible at once.
    void PageUp() { TurnPage(-1); }
    void PageDown() { TurnPage(1); }
    // Closes and unchecks the item and all items below it.
    void ResetItemStates(ZTreeItem& item);

    // Walks through the visible items. Null where there is none.
    ZTreeItem* GetFirstItem() const;
    ZTreeItem* GetLastItem() const;
    ZTreeItem* GetFirstVisibleItem() const;
    ZTreeItem* GetNextVisibleItem(ZTreeItem& item) const;
    ZTreeItem* GetPreviousVisibleItem(ZTreeItem& item) const;
    ZTreeItem* GetVisibleItem(int index) const { return Advance(GetFirstItem(), index); }
    // -1 for an item that is not visible.
    int GetItemIndex(const ZTreeItem* item) const;

    // The height before the style scales it.
    void SetItemHeight(int newHeight);
    int GetUnscaledItemHeight() const { return itemHeight; }
    ZTreeItem* GetItemAtY(int localY) const;
    // Empty for an item that is out of view.
    ZRect GetItemRect(const ZTreeItem* item) const;
    ZRect GetCheckBoxRect(const ZTreeItem& item, const ZRect& row) const;
    void RedrawItem(const ZTreeItem* item) { InvalidateRect(GetItemRect(item)); }

    void LoadFromXml(const ZXMLItem& element) override;
    Size ComputeContentSize() override;
    uint8_t GetAdaptDirections() override { return BothDirections; }
    void UpdatePlacement() override;
    void Draw(ZDrawer& drawer) override;
    void Refresh() override;
    bool OnEvent(const ZSystemEvent& event) override;
    ZStdCursor GetCursor(int localX, int localY, ZCursor*& own) override;
    void DescribeUsage(ZXMLItem& element) override;
    bool SaveState(ZXMLItem& element) override;
    void LoadState(const ZXMLItem& element) override;

    bool showRoot = true;
    bool itemChecks = false;
    int minVisibleRows = 2;

    ZEvent<ZOnNotifyParams> onSelect;
    ZEvent<ZOnNotifyParams> onScroll;

    ZScrollBar& scrollBar;

protected:
    enum class Change { Check, Open };

    ZTreeControlBase(ZControl* parentControl, const ZString& controlId);

    void ReplaceRoot(std::unique_ptr<ZTreeItem> newRoot);
    virtual void FireChange(Change change, ZTreeItem& item) = 0;
    // What the item's row shows.
    virtual ZContent GetItemContent(const ZTreeItem& item) const { return item.GetContent(); }
    virtual void DrawItem(ZDrawer& drawer, const ZRect& rect, ZTreeItem& item);

    std::unique_ptr<ZTreeItem> root;
    ZTreeItem* selected = nullptr;

private:
    friend class ZTreeItem;
    enum class Zone { Content, CheckBox, ExpandButton };
    struct ChangeParams {
        ZEventProcessor* processor = nullptr;
        ZObject* sender = nullptr;
        Change change = Change::Check;
        ZTreeItem* item = nullptr;
    };

    bool IsHiddenRoot(const ZTreeItem* item) const { return !showRoot && item == root.get(); }
    bool ShowsChildren(const ZTreeItem& item) const { return item.open || IsHiddenRoot(&item); }
    bool ShowsCheckBox(const ZTreeItem& item) const { return itemChecks && item.hasCheckBox; }
    ZTreeItem& GetLastBelow(ZTreeItem& item) const;
    // Moves on by `count` visible items; null past the last one.
    ZTreeItem* Advance(ZTreeItem* item, int count) const;
    // In rows; -1 when `to` does not follow within the limit. Null stands for the end of the tree.
    int GetDistance(ZTreeItem* from, const ZTreeItem* to, int limit = INT_MAX) const;
    ZRect GetRowRect(int row) const;
    int GetRowHeight() const { return std::max(ScaleY(itemHeight), 1); }
    int GetVisibleRows() const { return std::max(bounds.Height(), 0) / GetRowHeight(); }
    // The x at which the item's check box or content begins.
    int GetColumnStart(const ZTreeItem& item) const;
    Zone GetZoneAt(ZTreeItem& item, int localX) const;
    void UpdateRows();
    // Called when an item is removed from the tree with all below it.
    void Forget(ZTreeItem& item);
    void OnChanged(ChangeParams& params);
    static bool Holds(const ZTreeItem& top, const ZTreeItem* item);
    void DrawLines(ZDrawer& drawer, const ZRect& rect, ZTreeItem& item);

    // In tree_control_input.cpp.
    void OnPress(const ZSystemEvent& event);
    bool OnTreeKey(const ZSystemEvent& event);
    void ToggleCheckOrOpen(ZTreeItem& item);
    void TurnPage(int direction);
    void MoveSelection(int rows, bool notify = true);
    void JumpTo(ZTreeItem* item);

    // In tree_control_state.cpp.
    bool SaveItemState(ZTreeItem& item, ZXMLItem& element);
    void LoadItemState(ZTreeItem& item, const ZXMLItem& element);

    ZTreeItem* firstVisible = nullptr;  // null = the first item
    int itemHeight;
    // Posted first, so that FireChange is called only if the item still exists by then.
    ZEvent<ChangeParams> changed;
};
