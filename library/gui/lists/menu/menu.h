#pragma once

#include "gui/lists/list_box/list_box.h"
#include "gui/lists/menu/menu_item.h"

// A list box in a pop-up window of its own. It opens at the mouse and ends with a choice, in it or in one of
// its sub-menus, or is cancelled by Esc, by a press anywhere else or by the end of its owner. It can be shown
// again afterwards.
//
//     ZMenu menu;
//     menu.NewItem("Copy", ZStdIcon::ClipboardCopy, Copy);
//     menu.AddSeparator();
//     menu.NewItem("Sort by", std::nullopt, 0).CreateSubMenu().NewItem("Name", SortByName);
//     if (menu.Choose(this)) Run(menu.chosenValue);
//
// After Show, closeEvent reports the end of the menu. It is fired while the menu handles input, so its
// handlers must not delete the menu. For check marks, set itemChecks.
class ZMenu : public ZListBoxT<ZMenuItem> {
public:
    explicit ZMenu(ZControl* ownerControl = nullptr, const ZString& controlId = {});
    ~ZMenu() override;

    void AddSeparator();

    using ZControl::Show;
    using ZControl::ShowModal;
    void Show(ZControl* ownerControl) override;
    // Answers ZModalValue::OK when an item was chosen, and Cancel otherwise.
    int ShowModal(ZControl* ownerControl) override;
    // Runs the menu modally and answers the chosen item, or null. Any control may be destroyed meanwhile.
    ZMenuItem* Choose(ZControl* ownerControl);
    // Shows the menu at a point of the screen, for a control that manages it, such as a menu bar. `target`
    // gets unused Left and Right keys, and MenuClosed when the menu has ended; it must then call HideChain.
    void ShowAt(Point position, ZControl& target);
    // Hides the menu with its sub-menus, without firing closeEvent.
    void HideChain();
    bool IsOpen() const { return isOpen; }

    void ChooseCurrent();
    void Cancel();

    Size ComputeContentSize() override;
    void ComputeRequiredSize() override;
    bool OnEvent(const ZSystemEvent& event) override;
    ZStdCursor GetCursor(int localX, int localY, ZCursor*& own) override;
    // Saves nothing about the items, because these are usually created anew each time the menu is shown.
    bool SaveState(ZXMLItem& element) override { return ZControl::SaveState(element); }
    void LoadState(const ZXMLItem& element) override;

    // What was chosen when the menu was shown last.
    ZMenuItem* chosenItem = nullptr;
    int chosenValue = -1;

protected:
    // Loads the "item" elements; those within an item become its sub-menu.
    void LoadItems(const ZXMLItem& element) override;
    void DrawItemContent(ZDrawer& drawer, const ZRect& rect, int index) override;
    void SelectByEvent(const ZSystemEvent& event, int index) override;

private:
    ZMenu& GetRoot();
    bool IsInChain(const ZWindowControl* other);
    void Prepare(ZControl* ownerControl, Point position);
    // Afterwards, the activation of another window no longer cancels the menu.
    void Leave();
    void End(ZModalValue result);
    void OpenSubMenuOfCurrent();
    void CloseSubMenu();
    bool OnMenuKey(const ZSystemEvent& event);
    void OnSideKey(const ZSystemEvent& event);
    int FindEnabledItem(const ZSystemEvent& event, int index) const;
    int GetGapBesideBar() const;
    Size GetAvailableSize();
    Size MeasureCell(int availableWidth);
    int GetArrowColumnWidth(ZDrawer& drawer) const;

    bool isOpen = false;
    bool hasSubMenuColumn = false;
    bool overflows = false;  // too long for the work area, even with all columns that fit
    ZControlPointer<ZMenu> openSubMenu;
    ZControlPointer<ZMenu> parentMenu;
    ZControlPointer<> resultTarget;
};

// A menu whose items, also those of its sub-menus, are of a type that derives from ZMenuItem.
template <typename Item>
class ZMenuT : public ZMenu {
public:
    using ZMenu::ZMenu;

    template <typename... Arguments>
    Item& NewItem(Arguments&&... arguments) {
        return static_cast<Item&>(AddItem(std::make_unique<Item>(std::forward<Arguments>(arguments)...)));
    }
    Item* GetChosenItem() const { return static_cast<Item*>(chosenItem); }
};
