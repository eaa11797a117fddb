#include <cmath>

#include "editor/effect_editor.h"
#include "editor/frame/editor_frame.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/refit.h"
#include "gui/graphs/spectrum/spectrum_toolbar.h"
#include "plugins/equalizer/editor/areas_editor.h"
#include "plugins/equalizer/editor/areas_graph.h"
#include "plugins/equalizer/editor/auto_listen_graph.h"
#include "plugins/equalizer/editor/band_graph.h"
#include "plugins/equalizer/editor/band_table.h"
#include "plugins/equalizer/editor/band_window.h"

namespace {

// A row of buttons; under it the bands as points on their curve, over the spectrum; under that the same bands
// as a table.
class EqualizerEditor final : public ZEffectEditorT<ZEqualizerAudioEffectPlugin> {
public:
    using ZEffectEditorT::ZEffectEditorT;

private:
    void CreateEditor(ZControl& userArea, ZControl*) override {
        pictures.Fit(userArea);
        display = &userArea.Add<ZSpectrumDisplay>(effect.analyzer, ZSpectrumDisplay::LevelAxis::Right);
        userArea.SetClientControl(display);
        display->notifyEvent.AddHandler(this, [this] { ReportEdit(); });
        AddToolbar();
        AddGraphs();
        userArea.AddLayout<ZLayoutBottom>()
            .Add<ZBandTable>(bands, pictures)
            .openEvent.AddHandler(this, &EqualizerEditor::OnTableOpensBand);
    }

    void AddToolbar() {
        ZSpectrumToolbar toolbar(*display);
        toolbar
            .AddButton("Areas", ZTranslate("Areas"),
                       "<name>Areas button</name> displays settings of visual areas, which are useful for "
                       "better orientation in the frequency spectrum.")
            .clickEvent.AddHandler(this, &EqualizerEditor::OpenAreasEditor);

        ZButton& autoListen = toolbar.AddButton(
            "AutoListen", ZTranslate("Auto-listen"),
            "<name>Auto-listen button</name> enables the auto-listen feature, which temporarily changes the "
            "equalizer shape when dragging a band to show you what the particular band is actually doing. "
            "For example, when dragging a peak filter, the equalizer disables other bands and changes this "
            "one to a band pass filter, so that you listen to the frequencies the peak filter is modifying. "
            "<p>Also when this is enabled, you can click anywhere in the field and the equalizer will let "
            "you listen to frequencies at that position. Vertical position controls the bandwidth. You can "
            "also hold shift to get this feature.");
        autoListen.switchable = true;
        autoListen.SetSwitchedSource(&effect.equalizer.autoListen.enabled);
        autoListen.clickEvent.AddHandler(this, [this] { ReportEdit(); });

        toolbar.AddAnalyzerButtons({.fullSettings = true, .pre = true});
    }

    // The first graph lies on top.
    void AddGraphs() {
        display->SetHelp(ZTranslate(
            "<name>Equalizer shape graph</name> defines the frequency response. You can use it to edit each "
            "eq band or you can use the separate editors underneath. Double-click on a band point to enable "
            "or disable it. Click using the right mouse button on a band point to edit additional "
            "settings."));
        ZSetFrequencyAxis(*display);
        ZSetDecibelAxis(display->yAxis, ZEditedBands::Ranges.y, 12);

        display->CreateGraph<ZBandGraph>(bands, pictures)
            .rightClickEvent.AddHandler(this, &EqualizerEditor::OnGraphOpensBand);
        display->CreateGraph<ZAutoListenGraph>(effect);
        auto& curve = display->CreateGraph<ZFunctionGraph>(
            [this](double frequency) { return response.GetLevel(std::pow(10, frequency)); },
            ZEditedBands::Ranges);
        curve.prepare = [this] { response = effect.GetResponse(); };
        curve.topLayer = true;
        display->CreateGraph<ZAreasGraph>(effect.equalizer.areas);
        bands.changeEvent.AddHandler(display, &ZControl::Invalidate);
        bands.onHiddenEdit = [this] { shell.SendStateChange(); };
    }

    // ---- Windows

    void OnGraphOpensBand(ZOnItemParams<int>& band) { CreateBandWindow(band.item).Show(display); }

    // A window from the table stays open while the editor is used.
    void OnTableOpensBand(ZOnItemParams<int>& band) {
        ZBandWindow& window = CreateBandWindow(band.item);
        window.InheritStyle(frame);
        window.ShowWindow();
        window.ActivateWindow();
    }

    ZBandWindow& CreateBandWindow(int index) {
        DropBandWindow();
        bandWindow = std::make_unique<ZBandWindow>(bands, index, pictures);
        return *bandWindow;
    }

    // Closing also ends a file dialog that may be open over it.
    void DropBandWindow() {
        if (bandWindow) bandWindow->Close();
        bandWindow.reset();
    }

    void OpenAreasEditor() {
        ZAreasEditor window(display, "ZEqualizerAreasEditor", effect.equalizer.areas);
        window.notifyEvent.AddHandler(display, &ZControl::Invalidate);
        window.notifyEvent.AddHandler(this, [this] { ReportEdit(); });
        areasEditor = &window;
        window.ShowPresetMenu();
    }

    // ---- Following the plug-in

    void OnOpenChanged(bool isOpen) override {
        display->SetOpen(isOpen);
        if (!isOpen) DropBandWindow();
    }

    void OnTick() override {
        display->UpdateCurves();
        // The user may have chosen another size for the style.
        if (pictures.Fit(frame)) ZRefitWindow(frame);
        // Up-sampling changes the upper end of the curve.
        const double sampleRate = effect.analyzer.GetSampleRate();
        if (std::exchange(shownSampleRate, sampleRate) != sampleRate) display->Invalidate();
    }

    void OnParametersMoved(const ZAutomationAdapter& adapter) override {
        if (&adapter == &effect.automation) bands.Refresh();
    }

    // "Dry/wet" scales the curve.
    void OnRecordChanged(const ZPluginParameterInfo&) override { display->Invalidate(); }

    void OnSettingsReplaced() override {
        bands.Refresh();
        display->OnSettingsReplaced();
        if (areasEditor) areasEditor->Refresh();
    }

    void CloseEditor() override { DropBandWindow(); }

    ZEditedBands bands{effect};
    ZBandPictures pictures;
    ZEqualizerProcessor::Response response;
    ZSpectrumDisplay* display = nullptr;
    double shownSampleRate = 0;
    std::unique_ptr<ZBandWindow> bandWindow;
    ZControlPointer<> areasEditor;
};

}  // namespace

std::unique_ptr<ZEffectEditor> ZCreateEqualizerEditor(ZEditorFrame& frame) {
    return std::make_unique<EqualizerEditor>(frame);
}
