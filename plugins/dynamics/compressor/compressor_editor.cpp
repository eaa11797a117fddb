#include "editor/effect_editor.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/widgets/forms.h"
#include "gui/graphs/axes/static_axis.h"
#include "gui/graphs/curves/function_graph.h"
#include "gui/graphs/curves/vertical_line_graph.h"
#include "gui/graphs/envelopes/envelope_graph.h"
#include "gui/graphs/meters/bar_meter.h"
#include "gui/inputs/values/tracker.h"
#include "plugins/dynamics/compressor/compressor.h"
#include "plugins/dynamics/editor/transfer_plot.h"
#include "values/unit_values.h"

namespace {

// The output meter is empty from -60 dB down.
double GetMeterPosition(double amplitude) {
    constexpr double Floor = 0.001;
    return std::sqrt(std::max(amplitude - Floor, 0.0) / (1 - Floor));
}

class CollapsingPanel final : public ZPanel {
public:
    CollapsingPanel(ZControl* parentControl, const ZString& controlId) : ZPanel(parentControl, controlId) {
        collapsable = true;
    }
    void OnCollapsedChanged() override { Notify(); }
};

class CompressorEditor final : public ZEffectEditorT<ZCompressorAudioEffectPlugin> {
public:
    using ZEffectEditorT::ZEffectEditorT;

private:
    using SideChain = ZCompressorAudioEffectPlugin::SideChain;

    void CreateEditor(ZControl& userArea, ZControl*) override {
        AddSideChain(userArea.AddLayout<ZLayoutTop>());
        AddPlot(userArea);
        AddMeters();
        OnSettingsReplaced();
    }

    void AddSideChain(ZLayout& top) {
        sideChain = &top.Add<CollapsingPanel>("sidechain");
        sideChain->SetCaption(ZTranslate("Side-chain"), ZCaptionType::Small);
        sideChain->notifyEvent.AddHandler(this, &CompressorEditor::KeepRoomForPlot);
        sideChain->SetHelp(ZTranslate(
            "<name>Side-chain panel</name> filters the copy of the input signal that is used for the RMS "
            "detection. The compressor then reacts to a part of the spectrum only, but still processes the "
            "whole signal. For de-essing, for example, let it listen to the band above 5 kHz, so that only "
            "the sharp consonants make the voice quieter."
            "<p>Maximization is not recommended with a filtered side-chain: what the detector does not "
            "hear is amplified without being compressed, and may exceed 0dB."));

        ZAddCaptionSwitch(*sideChain, "enabled", ZStdIcon::Enable, &effect.sideChain.enabled,
                          "<name><img icon=enable> button</name> enables or disables the side-chain.")
            .onClick.AddHandler(this, [this] { ReportEdit(); });
        ZAddCaptionSwitch(
            *sideChain, "SideChainPlay", ZStdIcon::Play, &effect.sideChain.play,
            "<name><img icon=play> button</name> toggles playback of the filtered signal instead of real "
            "effect output.")
            .onClick.AddHandler(this, [this] { ReportEdit(); });
        AddFrequency("highpass", "High-pass", effect.sideChain.minimumFrequency, SideChain::LowestFrequency);
        AddFrequency("lowpass", "Low-pass", effect.sideChain.maximumFrequency, SideChain::HighestFrequency);
    }

    void AddFrequency(const ZString& id, const char* label, ZRelaxed<double>& hertz, double defaultHertz) {
        auto value = std::make_unique<ZValueFrequency>(&hertz, SideChain::LowestFrequency,
                                                       SideChain::HighestFrequency);
        value->defaultValue = defaultHertz;
        auto& slider = sideChain->Add<ZTracker>(id, std::move(value));
        slider.notifyEvent.AddHandler(this, [this] { ReportEdit(); });
        sideChain->AddLabeledControl(ZTranslate(label), slider);
        frequencies.Add(&slider);
    }

    void AddPlot(ZControl& userArea) {
        plot = &userArea.Add<ZTransferPlot>("shapeeditor", ZTransferPlot::Scale::RootOfAmplitude);
        plot->SetHelp(
            ZTranslate("<name>Signal graph</name> defines the compression envelope. The vertical lines mark "
                       "the present input levels."));
        userArea.SetClientControl(plot);

        curveGraph = &plot->CreateGraph<ZFunctionGraph>(
            [this](double root) { return std::sqrt(curve.GetOutput(root * root)); });
        drawing = &plot->CreateDrawing(effect.customShape, effect.lock);
        drawing->whileLocked = [this] { effect.Update(); };
        drawing->changeEvent.AddHandler(this, [this] { ReportEdit(); });
        levelLines = &plot->CreateLevelLines();
    }

    // From top to bottom: each new row goes below everything in the plot, including its zoomer.
    void AddMeters() {
        const auto addRow = [this]() -> ZLayout& {
            auto& row = plot->AddLayout<ZLayoutBottom>();
            row.MoveToFront();
            return row;
        };
        reductionMeter = &addRow().Add<ZBarMeter>("gainreduction");
        reductionMeter->SetHelp(
            ZTranslate("<name>Gain reduction meter</name> shows by how much the compressor makes the signal "
                       "quieter at the moment."));
        reductionMeter->ranges = {&reduction};
        reduction.to = 1;
        reduction.color = {ZStdColor::Blue};

        outputMeter = &addRow().Add<ZBarMeter>("output");
        outputMeter->SetHelp(
            ZTranslate("<name>Output meter</name> shows the output level and its last peak."));
        outputMeter->ranges = {&output, &heldOutput};
        output.split = heldOutput.split = 0.9;

        addRow().Add<ZStaticAxis>("dBaxis", plot->xAxis.renderer).flipSide = true;
    }

    // An expanded panel makes the window grow. Layouts reserve no height for a collapsed one, not even for
    // its caption, so the plot then asks for enough room for both.
    void KeepRoomForPlot() {
        plot->minimalClientHeight = sideChain->collapsed ? 220 : 0;
        plot->window->ResetDetectedMinimalSize();
    }

    void OnOpenChanged(bool isOpen) override {
        effect.editorOpen = isOpen;
        if (!isOpen) return;
        // The meters have stood still since the editor was closed.
        effect.meters = {};
        effect.Update();
        ShowCurve();
    }

    void OnRecordChanged(const ZPluginParameterInfo&) override { ShowCurve(); }

    void OnSettingsReplaced() override {
        sideChain->SetCollapsed(!effect.sideChain.enabled);
        RefreshAll(frequencies);
        sideChain->Invalidate();
        ShowCurve();
    }

    void OnTick() override {
        ShowMeters();
        ShowLevels();
    }

    void ShowCurve() {
        {
            ZLockGuard guard(effect.lock);
            // While no audio runs, no block applies the latest settings.
            effect.UpdateIfNeeded();
            curve = effect.curve;
        }
        drawing->visible = drawing->enabled = curve.IsDrawn();
        curveGraph->visible = !curve.IsDrawn();
        plot->Invalidate();
    }

    void ShowMeters() {
        // A range that begins beyond its end shows nothing.
        const double gain = effect.meters.reduction;
        reduction.from = gain < 0.999 ? std::sqrt(gain) : 2;
        reductionMeter->Refresh();

        output.to = GetMeterPosition(effect.meters.output);
        heldOutput.from = heldOutput.to = GetMeterPosition(effect.meters.heldOutput);
        outputMeter->Refresh();
    }

    void ShowLevels() {
        ZList<double> roots;
        for (const double level : effect.GetDetectedLevels()) roots.Add(std::sqrt(level));
        levelLines->SetPositions(roots);
    }

    ZPanel* sideChain = nullptr;
    ZControlList frequencies;

    ZTransferPlot* plot = nullptr;
    ZFunctionGraph* curveGraph = nullptr;
    ZEnvelopeGraph* drawing = nullptr;
    ZVerticalLineGraph* levelLines = nullptr;
    ZCompressorCurve curve;  // a copy of the effect's

    ZBarMeter* reductionMeter = nullptr;
    ZBarMeter* outputMeter = nullptr;
    ZBarMeter::RangeColor reduction;
    ZBarMeter::Range2Colors output, heldOutput;
};

}  // namespace

std::unique_ptr<ZEffectEditor> ZCreateCompressorEditor(ZEditorFrame& frame) {
    return std::make_unique<CompressorEditor>(frame);
}
