#pragma once

#include <optional>

#include "core/threads/event.h"
#include "gui/controls/control_pointer.h"
#include "gui/lists/list_box/list_box_base.h"

class ZMenu;

// Posts an event of an item, which is no control and so cannot do that by itself.
void ZPostFrom(ZObject& item, ZEvent<ZOnNotifyParams>& event);

// A row of a menu. Its value is what the menu reports when it is chosen, so not -1, which means no choice.
class ZMenuItem : public ZListItem {
public:
    // Plain text, or any other content.
    ZMenuItem(const ZContent& rowContent, int itemValue);
    // With a column for an icon. The texts are markup: escape what a user has typed.
    ZMenuItem(const ZString& text, std::optional<ZStdIcon> icon, int itemValue);
    ZMenuItem(const ZString& title, const ZString& description, std::optional<ZStdIcon> icon, int itemValue);
    ~ZMenuItem() override;

    ZContent GetContent() const override { return content; }

    // Creates an empty sub-menu that belongs to the item. The item then opens it and cannot be chosen itself.
    ZMenu& CreateSubMenu();
    // Shows a menu that the caller owns, and may delete at any time.
    void SetSubMenu(ZMenu* menu);
    ZMenu* GetSubMenu() const;

    ZContent content;
    ZEvent<ZOnNotifyParams> onChoose;  // posted, with the item as the sender

private:
    ZControlPointer<ZMenu> subMenu;
    std::unique_ptr<ZMenu> ownSubMenu;
};
