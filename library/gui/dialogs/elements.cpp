#include "gui/dialogs/elements.h"

#include "gui/controls/markup/xml_loader.h"
#include "gui/dialogs/files/file_selector.h"
#include "gui/inputs/elements.h"

void ZRegisterDialogElements() {
    ZRegisterInputElements();
    ZXmlLoader::Register<ZDirectoryTreeControl>("directorytree");
    ZXmlLoader::Register<ZFileListBox>("filelistbox");
    ZXmlLoader::Register<ZFileSelector>("fileselector");
}
