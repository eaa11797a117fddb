#pragma once

#include "gui/graphs/graph_editor.h"
#include "gui/graphs/spectrum/post_processor.h"
#include "gui/graphs/spectrum/spectrum_marks.h"

class ZSonogramGraph;

// Shows what an analyzer finds: a curve for each kind of averaging and each channel, a pasted one to compare
// them with, and the sonogram. Its owner may add graphs of its own, and tells it what happens in the editor.
//
//     auto& display = area.Add<ZSpectrumDisplay>(effect.analyzer, ZSpectrumDisplay::LevelAxis::Left);
//     ZSpectrumToolbar(display).AddAnalyzerButtons({.pre = true});
//
// The analyzer's settings are guarded by the lock of the audio, so controls are bound to a copy of them.
class ZSpectrumDisplay : public ZGraphEditor {
public:
    using Settings = ZSpectralAnalyzerSettings;

    // With the levels on the right, the other two axes are the owner's.
    enum class LevelAxis { Left, Right };
    // How far the change of a setting reaches.
    enum class Reach { Display, Filters, Channels };

    ZSpectrumDisplay(ZControl* parentControl, ZSpectralAnalyzer& shownAnalyzer, LevelAxis side);
    ~ZSpectrumDisplay() override;

    // The analyzer works only in between.
    void SetOpen(bool isOpen) { analyzer.shown = isOpen; }
    // For each tick of the editor. Repaints when something has moved.
    void UpdateCurves();
    void OnSettingsReplaced();

    // A control has changed a field of the copy. Only that one goes to the analyzer: the others may be a
    // host's parameters. The field is a member pointer, or a function that finds it in the settings.
    template <typename Field>
    void Apply(Field field, Reach reach) {
        {
            ZLockGuard guard(analyzer.lock);
            std::invoke(field, analyzer.settings) = std::invoke(field, settings);
        }
        OnSettingsEdited(reach);
    }
    // After a change of the analyzer's own settings.
    void OnSettingsEdited(Reach reach);

    // Through the clipboard, a curve becomes the comparison of any analyzer. A kind that is off is not
    // copied; without a kind it is the first one that is on.
    void CopySpectrum(std::optional<int> kind = {});
    void PasteComparison();

    ZSpectralAnalyzer& analyzer;
    Settings settings;                      // the copy
    ZEvent<ZOnNotifyParams> settingsEvent;  // fired when controls are to show it anew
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
    // Left and right of each kind, then the comparison.
    std::array<Curve, 2 * ZBlockProcessor::KindCount + 1> curves;
    Curve& comparison = curves.back();
    ZSpectrumMarks marks;
    std::unique_ptr<ZSonogramGraph> sonogram;  // while it is on
};

// Makes the horizontal axis one of log10 of the frequency, from 20 Hz to 20 kHz.
void ZSetFrequencyAxis(ZGraphEditor& editor);
// Makes an axis one of decibels, with a mark at every step.
void ZSetDecibelAxis(ZGraphEditor::Axis& axis, ZGraphRange range, int step);
