#pragma once

#include "gui/controls/control.h"
#include "gui/lists/tree/tree_item.h"

class ZScrollBar;

// All that a tree control does, whatever its items are; users take ZTreeControlT. Each item whose ancestors
// are all open has a row; they are its "visible" items, whether they are scrolled into view or not. One item
// at most is selected, and all events are posted.
class ZTreeControlBase : public ZControl {
public:
    // Null selects none, until the next Refresh takes the first.
    void SetSelectedItem(ZTreeItem* item, bool notify = false);
    // Scrolls it into the first row, as far as the last page stays full.
    void SetFirstVisibleItem(ZTreeItem* item);
    // Opens its parents if need be. A tree that is not placed yet will begin with its selection in view.
    void MakeItemVisible(ZTreeItem* item);
    // Opens all items above the given one, but not that itself.
    void OpenParents(ZTreeItem* item);
    void ToggleOpen(ZTreeItem& item);
    void ToggleCheck(ZTreeItem& item);
    // Move the selection by what is visible at once.
    void PageUp() { TurnPage(-1); }
    void PageDown() { TurnPage(1); }
    // Closes and unchecks it and all below it.
    void ResetItemStates(ZTreeItem& item);

    // Walks through the visible items. Null where there is none.
    ZTreeItem* GetFirstItem() const;
    ZTreeItem* GetLastItem() const;
    ZTreeItem* GetFirstVisibleItem() const;
    ZTreeItem* GetNextVisibleItem(ZTreeItem& item) const;
    ZTreeItem* GetPreviousVisibleItem(ZTreeItem& item) const;
    ZTreeItem* GetVisibleItem(int index) const { return Advance(GetFirstItem(), index); }
    // -1 when it is none of them.
    int GetItemIndex(const ZTreeItem* item) const;

    // Before the style scales it.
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
    // By so many visible items; null past the last one.
    ZTreeItem* Advance(ZTreeItem* item, int count) const;
    // In rows; -1 when it does not follow within the limit. Null follows the last item.
    int GetDistance(ZTreeItem* from, const ZTreeItem* to, int limit = INT_MAX) const;
    ZRect GetRowRect(int row) const;
    int GetRowHeight() const { return std::max(ScaleY(itemHeight), 1); }
    int GetVisibleRows() const { return std::max(bounds.Height(), 0) / GetRowHeight(); }
    // Where its check box or content begins.
    int GetColumnStart(const ZTreeItem& item) const;
    Zone GetZoneAt(ZTreeItem& item, int localX) const;
    void UpdateRows();
    // The item leaves the tree, with all below it.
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
    // Stands between a change and its handlers, so that they never hear of an item that is gone by then.
    ZEvent<ChangeParams> changed;
};
