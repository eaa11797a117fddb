#include "gui/inputs/elements.h"

#include "gui/controls/markup/xml_loader.h"
#include "gui/inputs/tab_set.h"
#include "gui/inputs/text/combo_edit.h"
#include "gui/inputs/values/rotator.h"
#include "gui/inputs/values/switcher.h"
#include "gui/inputs/values/tracker.h"
#include "gui/lists/elements.h"

void ZRegisterInputElements() {
    ZRegisterListElements();
    ZXmlLoader::Register<ZTracker>("tracker");
    ZXmlLoader::Register<ZRotator>("rotator");
    ZXmlLoader::Register<ZSwitcher>("switcher");
    ZXmlLoader::Register<ZEdit>("edit");
    ZXmlLoader::Register<ZMultiLineEdit>("multilineedit");
    ZXmlLoader::Register<ZComboEdit>("comboedit");
    ZXmlLoader::Register<ZTabSet>("tabset");
}
