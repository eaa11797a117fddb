#include "editor/effect_editor.h"
#include "gui/graphs/envelopes/envelope_graph.h"
#include "plugins/dynamics/editor/transfer_plot.h"
#include "plugins/dynamics/wave_shaper/wave_shaper.h"

namespace {

class WaveShaperEditor final : public ZEffectEditorT<ZWaveShaperAudioEffectPlugin> {
public:
    using ZEffectEditorT::ZEffectEditorT;

private:
    void CreateEditor(ZControl& userArea, ZControl*) override {
        auto& plot = userArea.Add<ZTransferPlot>("shapeeditor", ZTransferPlot::Scale::RootOfAmplitude);
        plot.SetHelp(ZTranslate(
            "<name>Signal graph</name> defines the wave shaping envelope. On the X axis you can read "
            "source signal values and corresponding Y ones are the results."));
        userArea.SetClientControl(&plot);

        drawing = &plot.CreateDrawing(effect.shape, effect.lock);
        drawing->whileLocked = [this] { effect.Update(); };
        drawing->changeEvent.AddHandler(this, [this] { ReportEdit(); });
    }

    void OnSettingsReplaced() override { drawing->Invalidate(); }

    ZEnvelopeGraph* drawing = nullptr;
};

}  // namespace

std::unique_ptr<ZEffectEditor> ZCreateWaveShaperEditor(ZEditorFrame& frame) {
    return std::make_unique<WaveShaperEditor>(frame);
}
