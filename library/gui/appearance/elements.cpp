#include "gui/appearance/elements.h"

#include "gui/appearance/color_editor.h"
#include "gui/appearance/color_select_button.h"
#include "gui/controls/markup/xml_loader.h"

void ZRegisterAppearanceElements() {
    ZXmlLoader::Register<ZColorEditor>("coloreditor");
    ZXmlLoader::Register<ZColorSelectButton>("colorselectbutton");
}
