#include "gui/lists/elements.h"

#include "gui/controls/markup/xml_loader.h"
#include "gui/lists/menu/menu_bar.h"
#include "gui/lists/tree/tree_control.h"

void ZRegisterListElements() {
    ZXmlLoader::Register<ZListBox>("listbox");
    ZXmlLoader::Register<ZTreeControl>("treecontrol");
    ZXmlLoader::Register<ZMenuBar>("menubar");
}
