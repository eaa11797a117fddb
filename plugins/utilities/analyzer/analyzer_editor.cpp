#include "editor/effect_editor.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/graphs/meters/bar_meter.h"
#include "gui/graphs/meters/peak_meter.h"
#include "gui/graphs/spectrum/spectrum_toolbar.h"
#include "gui/lists/menu/menu.h"
#include "plugins/utilities/analyzer/analyzer.h"

namespace {

constexpr ZGraphRange LoudnessScale = {-36, 18};  // LU

// One bar for all channels together. Its menu chooses the measure.
class LoudnessMeter final : public ZPeakMeter::Item {
public:
    LoudnessMeter(ZControl* panel, ZAnalyzerAudioEffectPlugin& analyzer)
        : Item(panel, ZTranslate("LU"), 1), effect(analyzer) {
        level.split = 0.9;
        bars[0]->ranges = {&level};
    }

private:
    using Measure = ZLoudnessMeterITU1770::Measure;

    double GetLoudness() const { return effect.loudness.GetLoudness(measure); }

    void UpdateRanges() override { level.to = LoudnessScale.Normalize(LoudnessScale.Clamp(GetLoudness())); }

    ZString FormatValue() const override {
        const double loudness = GetLoudness();
        return loudness < -100 ? ZTranslate("silence") : ZString::FromDouble(loudness, 1);
    }

    void ResetMaximum() override {
        ZLockGuard guard(effect.lock);
        effect.loudness.RestartIntegration();
    }

    void BuildMenu(ZMenu& menu) override {
        const auto add = [&](Measure choice, const char* title, const char* description) {
            menu.NewItem(ZTranslate(title), ZTranslate(description),
                         choice == measure ? ZStdIcon::CheckBoxOn : ZStdIcon::CheckBoxOff, choice);
        };
        add(Measure::Momentary, "Momentary loudness", "Uses an integration window of 0.4 seconds");
        add(Measure::ShortTerm, "Short-term loudness", "Uses an integration window of 3 seconds");
        add(Measure::Integrated, "Integrated loudness", "Infinite integration, doesn't employ gating");
    }

    void OnMenuChoice(int choice) override { measure = static_cast<Measure>(choice); }

    ZAnalyzerAudioEffectPlugin& effect;
    Measure measure = Measure::ShortTerm;
    ZBarMeter::Range2Colors level;
};

class AnalyzerEditor final : public ZEffectEditorT<ZAnalyzerAudioEffectPlugin> {
public:
    using ZEffectEditorT::ZEffectEditorT;

private:
    void CreateEditor(ZControl& userArea, ZControl*) override {
        display = &userArea.Add<ZSpectrumDisplay>(effect.analyzer, ZSpectrumDisplay::LevelAxis::Left);
        display->SetHelp(
            ZTranslate("<name>Analyzer graph</name> shows how loud the signal is at each frequency."));
        ZSpectrumToolbar(*display).AddAnalyzerButtons({});
        userArea.SetClientControl(display);
        display->notifyEvent.AddHandler(this, [this] { ReportEdit(); });
        AddMeters(userArea.AddLayout<ZLayoutRight>());
    }

    void AddMeters(ZLayout& side) {
        auto& meters = side.Add<ZPeakMeter>("Meters", effect.meterChannels);
        meters.SetHelp(ZTranslate(
            "<name>Meters panel</name> contains a powerful metering system for up to 8 surround channels."
            "<p><b>Peak</b> shows the highest amplitude of each channel. The number below it is the maximum "
            "so far; click on it to start again."
            "<p><b>LU</b> shows how loud all channels are heard together, as ITU-R BS.1770-1 and EBU 3341 "
            "define it: 0 LU is the usual loudness of a programme, -23 LUFS. Click using the right mouse "
            "button to choose momentary, short-term or integrated loudness. A click on the number restarts "
            "the integration."));
        meters.AddLayout<ZLayoutOccupyBorder>(4, 4, 4, 4);
        auto& columns = meters.AddLayout<ZLayoutHorizontal>();
        meters.CreateAxisdB();
        meters.CreatePeakMeter(ZTranslate("Peak"), effect.peaks);
        columns.Add<ZSpacer>("Spacer", ZControl::Size{8, 8});
        meters.CreateAxisdBLogarithmic(LoudnessScale.minimum, LoudnessScale.maximum, false, true, 6);
        meters.CreateItem<LoudnessMeter>(effect);
    }

    void OnOpenChanged(bool isOpen) override { display->SetOpen(isOpen); }
    void OnTick() override { display->UpdateCurves(); }
    void OnSettingsReplaced() override { display->OnSettingsReplaced(); }

    ZSpectrumDisplay* display = nullptr;
};

}  // namespace

std::unique_ptr<ZEffectEditor> ZCreateAnalyzerEditor(ZEditorFrame& frame) {
    return std::make_unique<AnalyzerEditor>(frame);
}
