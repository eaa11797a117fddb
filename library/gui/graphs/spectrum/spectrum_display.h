#pragma once

#include "gui/graphs/graph_editor.h"
#include "gui/graphs/spectrum/post_processor.h"
#include "gui/graphs/spectrum/spectrum_marks.h"

class ZSonogramGraph;

// Shows the results of an analyzer: averages and maxima as curves for each channel, a pasted curve to compare
// them with, and the sonogram. The owner may add further graphs, and must call SetOpen, UpdateCurves and
// OnSettingsReplaced.
//
//     auto& display = area.Add<ZSpectrumDisplay>(effect.analyzer, ZSpectrumDisplay::LevelAxis::Left);
//     ZSpectrumToolbar(display).AddAnalyzerButtons({.pre = true});
//
// The analyzer's settings are guarded by the processing lock, so controls are bound to a copy of them.
class ZSpectrumDisplay : public ZGraphEditor {
public:
    using Settings = ZSpectralAnalyzerSettings;

    // With the levels on the right, the owner sets up the other two axes.
    enum class LevelAxis { Left, Right };
    // What a setting affects: only the display, also window function and prefilter, or all of the analysis.
    enum class Reach { Display, Filters, Channels };

    ZSpectrumDisplay(ZControl* parentControl, ZSpectralAnalyzer& shownAnalyzer, LevelAxis side);
    ~ZSpectrumDisplay() override;

    // The analyzer runs only while the display is open.
    void SetOpen(bool isOpen) { analyzer.shown = isOpen; }
    // Call it at each tick of the editor. It repaints only what has changed.
    void UpdateCurves();
    void OnSettingsReplaced();

    // Call it when a control has changed a field of `settings`. Only this field is written to the analyzer,
    // as the host may have changed others. `field` is a member pointer, or a function that returns the field.
    template <typename Field>
    void Apply(Field field, Reach reach) {
        {
            ZLockGuard guard(analyzer.lock);
            std::invoke(field, analyzer.settings) = std::invoke(field, settings);
        }
        OnSettingsEdited(reach);
    }
    // Call it after changing the analyzer's settings directly.
    void OnSettingsEdited(Reach reach);

    // Copies a curve to the clipboard, to be pasted as the comparison of any analyzer. Without `kind` it is
    // the first kind that is switched on. A kind that is off is not copied.
    void CopySpectrum(std::optional<int> kind = {});
    void PasteComparison();

    ZSpectralAnalyzer& analyzer;
    Settings settings;                      // a copy of the analyzer's
    ZEvent<ZOnNotifyParams> settingsEvent;  // fired when the copy has changed, to refresh controls
    bool copyButtonsInSettings = true;      // one for each kind of curve

private:
    struct Curve {
        ZBlockProcessor::Kind kind = {};
        int channel = 0;
        ZSpectrum values{};
        ZSpectrumGraph graph;
    };

    void CopySettings();
    void UpdateGraphs();
    void SetLook(ZSpectrumGraph& graph, const Settings::Graph& look, int& stripCount) const;
    void UpdateSonogram();
    void Fetch(Curve& curve);

    Axis& levelAxis;
    ZSpectrumPostProcessor postProcessor{analyzer};
    // The left and right channel of each ZBlockProcessor::Kind, then the comparison.
    std::array<Curve, 2 * ZBlockProcessor::KindCount + 1> curves;
    Curve& comparison = curves.back();
    ZSpectrumMarks marks;
    std::unique_ptr<ZSonogramGraph> sonogram;  // null while it is off
};

// Sets up the horizontal axis for log10 of the frequency, from 20 Hz to 20 kHz.
void ZSetFrequencyAxis(ZGraphEditor& editor);
// Sets up an axis for decibels, with a mark at every step.
void ZSetDecibelAxis(ZGraphEditor::Axis& axis, ZGraphRange range, int step);
