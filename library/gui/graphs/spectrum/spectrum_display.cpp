#include "gui/graphs/spectrum/spectrum_display.h"

#include <cmath>
#include <ranges>

#include "core/xml/xml_item.h"
#include "gui/graphs/spectrum/sonogram_graph.h"
#include "gui/raster/color_model.h"
#include "gui/window/clipboard.h"
#include "values/format.h"

namespace {

constexpr char ClipboardFormat[] = "ZAnalyzerResults";
constexpr int LevelStep = 10;                // dB
constexpr float QuietestNormalized = 1e-6f;  // below it there is only noise to amplify
constexpr int RightChannelShade = 64;

}  // namespace

void ZSetFrequencyAxis(ZGraphEditor& editor) {
    editor.xAxis.range = ZAxisRendererFrequencyLog::Audible;
    editor.xAxis.renderer = std::make_shared<ZAxisRendererFrequencyLog>();
    editor.SetXFormatter(ZFormatFrequencyLog);
}

void ZSetDecibelAxis(ZGraphEditor::Axis& axis, ZGraphRange range, int step) {
    axis.range = range;
    axis.renderer = std::make_shared<ZAxisRendererVolumedBValues>(range.minimum, range.maximum, step);
    axis.formatter = ZGraphEditor::FormatDecibels;
    axis.labels = true;
}

ZSpectrumDisplay::ZSpectrumDisplay(ZControl* parentControl, ZSpectralAnalyzer& shownAnalyzer, LevelAxis side)
    : ZGraphEditor(parentControl, "Graph"),
      analyzer(shownAnalyzer),
      levelAxis(side == LevelAxis::Left ? yAxis : rightYAxis) {
    minimalClientHeight = 230;
    // The first graph is drawn on top.
    AddGraph(marks, false);
    AddGraph(comparison.graph, false);
    for (int i = 0; i < 2 * ZBlockProcessor::KindCount; ++i) {
        curves[i].kind = static_cast<ZBlockProcessor::Kind>(i / 2);
        curves[i].channel = i % 2;
        AddGraph(curves[i].graph, false);
    }
    for (const Curve& curve : curves) marks.curves.Add(&curve.graph);
    if (side == LevelAxis::Left) {
        ZSetFrequencyAxis(*this);
        valueHint = true;
        SetPointFormatter([this](PointF point) {
            return FormatX(point.x) + "\n" + ZFormatNote(std::pow(10, point.x)) + "\n" + FormatY(point.y);
        });
    }
    OnSettingsReplaced();
}

ZSpectrumDisplay::~ZSpectrumDisplay() {
    SetOpen(false);
}

// ---- Settings

void ZSpectrumDisplay::OnSettingsEdited(Reach reach) {
    if (reach != Reach::Display) analyzer.ApplySettings(analyzer.GetSampleRate(), reach == Reach::Channels);
    OnSettingsReplaced();
    Notify();
}

void ZSpectrumDisplay::OnSettingsReplaced() {
    CopySettings();
    UpdateGraphs();
    UpdateCurves();
    Invalidate();
    settingsEvent.Fire({nullptr, this});
}

void ZSpectrumDisplay::CopySettings() {
    ZLockGuard guard(analyzer.lock);
    settings = analyzer.settings;
}

void ZSpectrumDisplay::UpdateGraphs() {
    const bool hasRight = settings.channelMode == ZSpectralAnalyzerChannelMode::LeftAndRight;
    int stripCount = 0;
    for (Curve& curve : curves | std::views::take(2 * ZBlockProcessor::KindCount)) {
        Settings::Graph look = settings.processors[curve.kind];
        if (curve.channel == 1) look.color = ZShade(look.color, RightChannelShade);
        curve.graph.visible =
            settings.enabled && settings.processorEnabled[curve.kind] && (curve.channel == 0 || hasRight);
        SetLook(curve.graph, look, stripCount);
    }
    comparison.graph.visible = settings.comparisonEnable;
    SetLook(comparison.graph, settings.comparison, stripCount);
    UpdateSonogram();
    ZSetDecibelAxis(levelAxis, {static_cast<double>(settings.resolutiondB), 0}, LevelStep);
}

void ZSpectrumDisplay::SetLook(ZSpectrumGraph& graph, const Settings::Graph& look, int& stripCount) const {
    graph.color = look.overrideColor ? ZGraphColor{.own = look.color} : ZGraphColor();
    graph.opacity = static_cast<float>(settings.alpha);
    graph.fill = look.fill;
    graph.labelPeaks = look.peaks;
    graph.stripColors = settings.sonogramColors;
    graph.stripRow = graph.visible && look.showColorValues ? std::optional(stripCount++) : std::nullopt;
}

void ZSpectrumDisplay::UpdateSonogram() {
    if (!settings.sonogramEnabled) return sonogram.reset();
    if (!sonogram) {
        sonogram = std::make_unique<ZSonogramGraph>(analyzer, postProcessor);
        AddGraph(*sonogram, false);
    }
    sonogram->opacity = static_cast<float>(settings.sonogramAlpha * settings.alpha);
    sonogram->colors = settings.sonogramColors;
    sonogram->lowestdB = settings.resolutiondB;
}

// ---- Curves

void ZSpectrumDisplay::UpdateCurves() {
    // Reads the smoothness from the analyzer, not from the copy in `settings`, as the host may automate it.
    postProcessor.SetSettings(
        {settings.slope, settings.gain, analyzer.settings.smoothness, settings.maximizedSmoothing});

    auto shownCurves = curves | std::views::filter([](const Curve& curve) { return curve.graph.visible; });
    float peak = 0;
    for (Curve& curve : shownCurves) {
        Fetch(curve);
        peak = std::max(peak, std::ranges::max(curve.values));
    }
    for (Curve& curve : shownCurves) {
        if (settings.normalize && peak > QuietestNormalized)
            for (float& value : curve.values) value /= peak;
        curve.graph.SetLevels({curve.values, settings.resolutiondB});
    }
    if (sonogram && sonogram->HasNewRows()) InvalidateRect(GetGraphArea());
}

void ZSpectrumDisplay::Fetch(Curve& curve) {
    if (&curve == &comparison)
        curve.values = settings.comparisonSpectrum;
    else
        analyzer.GetSpectrum(curve.channel, curve.kind, settings.deharmonize, curve.values);
    postProcessor.Process(curve.values);
}

// ---- Comparing

void ZSpectrumDisplay::CopySpectrum(std::optional<int> kind) {
    const auto& isOn = settings.processorEnabled;
    const int chosen = kind.value_or(std::ranges::find(isOn, true) - isOn.begin());
    if (chosen == ZBlockProcessor::KindCount || !isOn[chosen]) return;

    ZSpectrum spectrum;
    analyzer.GetSpectrum(0, static_cast<ZBlockProcessor::Kind>(chosen), settings.deharmonize, spectrum);
    ZXMLItem element("ZAnalyzerSpectrum");
    spectrum.Store(ZStoreContext::Saving(element));
    ZClipboard::SetItem(ClipboardFormat, element);
}

// Does nothing when the clipboard holds no spectrum.
void ZSpectrumDisplay::PasteComparison() {
    const ZControlPointer alive(this);
    ZXMLItem element;
    if (!ZClipboard::FindItem(ClipboardFormat, element) || !alive) return;

    ZSpectrum spectrum;
    spectrum.Store(ZStoreContext::Loading(element));
    {
        ZLockGuard guard(analyzer.lock);
        analyzer.settings.comparisonSpectrum = spectrum;
        analyzer.settings.comparisonEnable = true;
    }
    OnSettingsEdited(Reach::Display);
}
