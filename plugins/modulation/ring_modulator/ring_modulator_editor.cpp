#include "core/text/formatter.h"
#include "editor/effect_editor.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/graphs/generator/signal_generator_editor.h"

namespace {

// The shape of each oscillator stands below its panel.
class RingModulatorEditor final : public ZEffectEditor {
public:
    using ZEffectEditor::ZEffectEditor;

private:
    void CreateEditor(ZControl& userArea, ZControl*) override {
        auto& row = userArea.AddLayout<ZLayoutTop>();
        AddShape(row, 0);
        AddShape(row, 1);
    }

    void AddShape(ZLayout& row, int index) {
        auto* const shape = std::get<ZSignalGenerator*>(GetEffect().info.specialParameters[index].object);
        auto& editor = row.Add<ZSignalGeneratorEditor>(ZFormat("signaleditor{0}", index), shape);
        editor.SetCaption(ZFormat(ZTranslate("Oscillator {0} shape"), index + 1), ZCaptionType::Small);
        editor.SetHelp(ZFormat(
            ZTranslate("<name>Oscillator {0} shape</name> defines shape of an oscillator."), index + 1));
        // For names of mixed shapes, such as "77% Sine square root, 23% Sine 4-root".
        editor.minimalClientWidth = 402;
        ConnectEditor(shape, editor);
    }
};

}  // namespace

std::unique_ptr<ZEffectEditor> ZCreateRingModulatorEditor(ZEditorFrame& frame) {
    return std::make_unique<RingModulatorEditor>(frame);
}
