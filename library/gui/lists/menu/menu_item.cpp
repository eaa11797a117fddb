#include "gui/lists/menu/menu_item.h"

#include "gui/lists/menu/menu.h"
#include "gui/richtext/stml.h"

namespace {

// There is a cell for the icon even without one, so that all texts are aligned.
ZContent MakeRow(std::optional<ZStdIcon> icon, const ZString& textCell) {
    const ZString image =
        icon ? ZFormat("<img icon={0} align=center valign=center>", ZEnum<ZStdIcon>::GetName(*icon)) : "";
    ZContent row =
        ZStmlContent(ZFormat("<tr padding=0 cellspaces=0 height=100%>"
                             "<td valign=center width=MaxStdIconSizeX padding=3>{0}</td>{1}</tr>",
                             image, textCell));
    row.Edit().SetBorders(0, 0);
    return row;
}

}  // namespace

void ZPostFrom(ZObject& item, ZEvent<ZOnNotifyParams>& event) {
    ZEventProcessor& processor = ZControl::GetEventProcessor();
    if (event.Post(processor, {&processor, &item})) processor.SignalPending();
}

ZMenuItem::ZMenuItem(const ZContent& rowContent, int itemValue) : content(rowContent) {
    value = itemValue;
}

ZMenuItem::ZMenuItem(const ZString& text, std::optional<ZStdIcon> icon, int itemValue)
    : ZMenuItem(MakeRow(icon, ZFormat("<td valign=center>{0}</td>", text)), itemValue) {}

ZMenuItem::ZMenuItem(const ZString& title, const ZString& description, std::optional<ZStdIcon> icon,
                     int itemValue)
    : ZMenuItem(
          MakeRow(icon, ZFormat("<td valign=center autosize=1><p><b>{0}</b><p>{1}</td>", title, description)),
          itemValue) {}

ZMenuItem::~ZMenuItem() = default;

ZMenu& ZMenuItem::CreateSubMenu() {
    ownSubMenu = std::make_unique<ZMenu>();
    subMenu = ownSubMenu.get();
    return *ownSubMenu;
}

void ZMenuItem::SetSubMenu(ZMenu* menu) {
    if (menu != ownSubMenu.get()) ownSubMenu.reset();
    subMenu = menu;
}

ZMenu* ZMenuItem::GetSubMenu() const {
    return subMenu;
}
