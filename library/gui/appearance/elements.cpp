#include "gui/appearance/elements.h"

#include "gui/appearance/color_editor.h"
#include "gui/appearance/color_select_button.h"
#include "gui/controls/markup/xml_loader.h"
#include "gui/dialogs/elements.h"

void ZRegisterAppearanceElements() {
    ZRegisterDialogElements();
    ZXmlLoader::Register<ZColorEditor>("coloreditor");
    ZXmlLoader::Register<ZColorSelectButton>("colorselectbutton");
}
