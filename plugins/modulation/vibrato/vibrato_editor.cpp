#include "gui/graphs/generator/signal_generator_editor.h"
#include "plugins/modulation/shape_editor.h"
#include "plugins/modulation/vibrato/vibrato.h"

namespace {

class VibratoEditor final : public ZShapeEditor {
public:
    using ZShapeEditor::ZShapeEditor;

private:
    void CreateEditor(ZControl& userArea, ZControl* rightArea) override {
        ZShapeEditor::CreateEditor(userArea, rightArea);
        signalEditor->whileLocked = [this] {
            static_cast<ZVibratoAudioEffectPlugin&>(GetEffect()).MakeRoomForShape();
        };
    }
};

}  // namespace

std::unique_ptr<ZEffectEditor> ZCreateVibratoEditor(ZEditorFrame& frame) {
    return std::make_unique<VibratoEditor>(frame);
}
