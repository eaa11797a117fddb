#pragma once

#include "gui/controls/values/item_picker.h"

class ZButton;
class ZMenu;

// A row of tabs. Each may have a page, a control elsewhere that is visible only while its tab is selected.
// Tabs that don't fit are scrolled and listed in a menu, unless they are made to share the width.
//
//     auto& modes = window.Add<ZTabSet>("Mode", true);
//     modes.AddTab("Normal", &normalPage);
//     modes.AddTab("Follower", &followerPage);
//     modes.SetSelected(&modulator.mode);
class ZTabSet : public ZItemPicker {
public:
    explicit ZTabSet(ZControl* parentControl, const ZString& controlId = {}, bool fitAll = false);
    ~ZTabSet() override;

    // `contentWidth` does not include the tab's borders; 0 measures the content.
    void AddTab(const ZContent& content, ZControl* page = nullptr, int contentWidth = 0);
    void SetFitAllButtons(bool fitAll);
    void ScrollToTab(int index);
    void ShowTabsMenu();

    int GetItemCount() const override { return tabs.Count(); }
    ZRect GetItemRect(int index) const override;
    void LoadFromXml(const ZXMLItem& item) override;
    Size ComputeContentSize() override;
    uint8_t GetAdaptDirections() override { return fitAllButtons ? 0 : BothDirections; }
    void UpdatePlacement() override;
    void Draw(ZDrawer& drawer) override;
    void Refresh() override;
    bool PreviewEvent(ZControl* child, const ZSystemEvent& event) override;
    bool OnEvent(const ZSystemEvent& event) override;
    ZStdCursor GetCursor(int localX, int localY, ZCursor*& own) override;
    void DescribeUsage(ZXMLItem& item) override;

    bool equalWidths = true;  // of tabs that share the width; otherwise wide contents get more of it

private:
    struct Tab {
        ZContent content;
        ZControlPointer<> page;
        int contentWidth;
        bool hasOwnWidth;
    };
    // The space that the style puts around the content of a tab.
    struct Spacing {
        int left;
        int right;
        int overlap;

        int Padding() const { return left + right; }
        int Advance() const { return Padding() - overlap; }
    };

    void MeasureTabs();
    Spacing GetSpacing() const;
    int GetContentsWidth(int count, const Spacing& spacing) const;
    ZRect GetContentRect(int index) const;
    void OnSelected() override { Refresh(); }
    bool ShowPageOf(int index);
    void UpdateScrollButtons();
    void ScrollBack();
    void ScrollForward();
    void DrawTab(ZDrawer& drawer, int index, bool isSelected);
    void OnTabsMenuItem();

    ZList<Tab> tabs;
    bool fitAllButtons;
    int scrollOffset = 0;
    bool isLayingOut = false;  // because a page was shown or hidden
    ZButton& backButton;
    ZButton& forwardButton;
    std::unique_ptr<ZMenu> tabsMenu;
};
