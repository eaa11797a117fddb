#include "editor/effect_editor.h"
#include "gui/graphs/curves/function_graph.h"
#include "gui/graphs/curves/vertical_line_graph.h"
#include "plugins/dynamics/editor/transfer_plot.h"
#include "plugins/dynamics/limiter/limiter.h"

namespace {

class LimiterEditor final : public ZEffectEditorT<ZLimiterAudioEffectPlugin> {
public:
    using ZEffectEditorT::ZEffectEditorT;

private:
    void CreateEditor(ZControl&, ZControl* rightArea) override {
        auto& plot = rightArea->Add<ZTransferPlot>("shapeeditor", ZTransferPlot::Scale::Amplitude);
        plot.SetHelp(
            ZTranslate("<name>Signal graph</name> shows how the saturation changes each level, without the "
                       "harmonics, the dry signal and the output gain. The vertical line marks the "
                       "present input level."));
        plot.minimalClientWidth = 250;
        rightArea->SetClientControl(&plot);

        curveGraph = &plot.CreateGraph<ZFunctionGraph>(effect.CopyCurve());
        marker = &plot.CreateLevelLines();
    }

    void OnRecordChanged(const ZPluginParameterInfo&) override { ShowCurve(); }
    void OnSettingsReplaced() override { ShowCurve(); }
    void OnTick() override { marker->SetPositions({effect.inputLevel}); }

    void ShowCurve() {
        curveGraph->function = effect.CopyCurve();
        curveGraph->Invalidate();
    }

    ZFunctionGraph* curveGraph = nullptr;
    ZVerticalLineGraph* marker = nullptr;
};

}  // namespace

std::unique_ptr<ZEffectEditor> ZCreateLimiterEditor(ZEditorFrame& frame) {
    return std::make_unique<LimiterEditor>(frame);
}
