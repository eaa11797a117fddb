#pragma once

#include "gui/lists/menu/menu.h"
#include "tests/support/gui_fixture.h"
#include "tests/support/markup.h"

// Three levels. The rows of the first are: Load, a line, Save (disabled), More, Help.
inline void FillMenu(ZMenu& menu) {
    menu.NewItem("Load", ZStdIcon::Load, 1);
    menu.AddSeparator();
    menu.LoadFromXml(Markup(R"(<menu><item text="Save" icon="save" id="2"/>
        <item text="More"><item text="Copy" icon="clipboardcopy" id="3"/>
            <item text="Deeper"><item text="Deepest" id="4"/><item text="Bottom" id="5"/></item></item>
        <item text="Help" icon="help" id="6"/></menu>)"));
    menu.GetItem(2)->enabled = false;
}

inline ZMenu& Below(const ZMenu& menu, int index) {
    return *menu.GetItem(index)->GetSubMenu();
}

inline Spot Row(ZMenu& menu, int index) {
    const ZRect row = menu.GetItemRect(index);
    return {menu, (row.left + row.right) / 2, (row.top + row.bottom) / 2};
}

inline int CountOpenMenus() {
    return static_cast<int>(std::ranges::count_if(ZGUIContext::Get()->controlWindows, [](ZControl* window) {
        return dynamic_cast<ZMenu*>(window) && window->IsSystemWindowVisible();
    }));
}
