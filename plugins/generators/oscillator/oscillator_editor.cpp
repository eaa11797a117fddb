#include "editor/effect_editor.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/graphs/generator/signal_generator_editor.h"
#include "gui/inputs/piano.h"
#include "plugins/generators/oscillator/oscillator.h"

namespace {

class OscillatorEditor final : public ZEffectEditorT<ZOscillatorAudioEffectPlugin> {
public:
    using ZEffectEditorT::ZEffectEditorT;

private:
    void CreateEditor(ZControl& userArea, ZControl*) override {
        auto& column = userArea.AddLayout<ZLayoutVertical>();
        AddShape(column);
        AddPiano(column);
    }

    void AddShape(ZLayout& column) {
        auto& shape = column.Add<ZSignalGeneratorEditor>("signaleditor", &effect.shape);
        shape.SetHelp(ZTranslate("<name>Signal graph</name> defines oscillator shape."));
        ConnectEditor(&effect.shape, shape);
    }

    void AddPiano(ZLayout& column) {
        piano = &column.Add<ZPiano>("piano");
        piano->layoutRatioY = 0;
        piano->SetHelp(
            ZTranslate("<name>Piano</name> shows the note that the oscillator plays. Click on a key to "
                       "choose another one."));
        piano->SetValue(&effect.noteIndex);
        piano->ScrollTo(piano->ScaleX(200));
        piano->notifyEvent.AddHandler(this, [this] { ReportEdit(); });
    }

    // Notes arrive on the audio thread, which does not notify the editor.
    void OnTick() override {
        const int note = effect.noteIndex;
        if (std::exchange(shownNote, note) != note) piano->Refresh();
    }

    ZPiano* piano = nullptr;
    int shownNote = -1;
};

}  // namespace

std::unique_ptr<ZEffectEditor> ZCreateOscillatorEditor(ZEditorFrame& frame) {
    return std::make_unique<OscillatorEditor>(frame);
}
