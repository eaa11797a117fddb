#include "plugins/modulation/shape_editor.h"

#include "gui/graphs/generator/signal_generator_editor.h"

void ZShapeEditor::CreateEditor(ZControl& userArea, ZControl*) {
    auto* const shape = std::get<ZSignalGenerator*>(GetEffect().info.specialParameters.front().object);
    signalEditor = &userArea.Add<ZSignalGeneratorEditor>(id, shape);
    signalEditor->SetHelp(ZTranslate(help));
    userArea.SetClientControl(signalEditor);
    ConnectEditor(shape, *signalEditor);
}

std::unique_ptr<ZEffectEditor> ZCreateShapeEditor(ZEditorFrame& frame) {
    return std::make_unique<ZShapeEditor>(frame);
}
