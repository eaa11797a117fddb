#pragma once

#include "gui/lists/menu/menu.h"

struct ZOnMenuParams {
    ZEventProcessor* processor = nullptr;
    ZObject* sender = nullptr;
    ZMenu* menu = nullptr;    // null for a command of the bar itself
    ZObject* item = nullptr;  // the chosen ZMenuItem, or that command's ZMenuBar::Item
};

// A row of captions, each of which opens a menu below it or is a command. A click or Enter opens the bar:
// from then on, each caption that the mouse or the keys reach shows its menu.
class ZMenuBar : public ZControl {
public:
    class Item : public ZObject {
    public:
        explicit Item(const ZContent& itemCaption) : caption(itemCaption) {}

        // Creates an empty menu that belongs to the item.
        ZMenu& CreateMenu();
        // Shows a menu that the caller owns. When that is deleted, the item becomes a command.
        void SetMenu(ZMenu* newMenu);
        ZMenu* GetMenu() const { return menu; }

        ZContent caption;
        bool enabled = true;
        std::unique_ptr<ZObject> userObject;
        ZEvent<ZOnNotifyParams> onClick;  // posted for a command, with the item as the sender

    private:
        friend class ZMenuBar;
        ZControlPointer<ZMenu> menu;
        std::unique_ptr<ZMenu> ownMenu;
        Size size;  // of the caption
    };

    explicit ZMenuBar(ZControl* parentControl, const ZString& controlId = {});
    ~ZMenuBar() override;

    Item& NewItem(const ZContent& itemCaption);
    // Null when there is none.
    Item* GetItem(int index) const;
    ZRect GetItemRect(int index) const;
    // -1 when there is none.
    int GetItemAt(int localX, int localY) const;
    // The highlighted item; -1 = none.
    int GetActive() const { return activeIndex; }
    void SetActive(int index);

    void LoadFromXml(const ZXMLItem& element) override;
    Size ComputeContentSize() override;
    void UpdatePlacement() override;
    void Draw(ZDrawer& drawer) override;
    bool OnEvent(const ZSystemEvent& event) override;
    ZStdCursor GetCursor(int localX, int localY, ZCursor*& own) override;

    ZEvent<ZOnMenuParams> onMenu;  // posted for each choice

protected:
    virtual void DrawItemContent(ZDrawer& drawer, const ZRect& rect, int index);

private:
    void MeasureItems(int forHeight);
    void DrawItem(ZDrawer& drawer, int index);
    void OpenActiveMenu();
    void HideOpenMenu();
    void OnMouse(const ZSystemEvent& event);
    bool OnBarKey(const ZSystemEvent& event);
    void OnMenuClosed(const ZSystemEvent& event);

    ZList<std::unique_ptr<Item>> items;
    int activeIndex = -1;
    bool openMode = false;
    ZControlPointer<ZMenu> openMenu;
};
