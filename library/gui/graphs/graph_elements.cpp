#include "gui/graphs/graph_elements.h"

#include "gui/appearance/elements.h"
#include "gui/controls/markup/xml_loader.h"
#include "gui/graphs/generator/signal_generator_editor.h"
#include "gui/graphs/graph_editor.h"

void ZRegisterGraphElements() {
    ZRegisterAppearanceElements();
    ZXmlLoader::Register<ZGraphEditor>("grapheditor");
    ZXmlLoader::Register<ZSignalGeneratorEditor>("signalgeneratoreditor");
}
