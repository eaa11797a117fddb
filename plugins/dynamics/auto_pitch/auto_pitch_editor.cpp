#include "core/text/formatter.h"
#include "editor/effect_editor.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/values/selector.h"
#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/forms.h"
#include "gui/graphs/meters/tuning_display.h"
#include "gui/inputs/piano.h"
#include "plugins/dynamics/auto_pitch/auto_pitch.h"
#include "values/notes.h"

namespace {

using Tuning = ZAutoPitchAudioEffectPlugin::Tuning;

int GetDeviation(double note, int targetNote) {
    if (targetNote < 0) return 0;
    return static_cast<int>(std::clamp(ZRoundHalfUp((note - targetNote) * 100), -50.0, 50.0));
}

ZString FormatTuning(const Tuning& tuning) {
    using enum ZTuningDisplay::Bar;
    const int target = tuning.targetNote;
    return ZFormat(
        "<tr><td width=40 valign=center><center><l3>{0}</l3></center></td>"
        "<td>{1}<tr height=6></tr>{2}",
        target < 0 ? "" : ZNoteNames[target % 12],
        ZTuningDisplay::FormatBar(Input, GetDeviation(tuning.inputNote, target), 24),
        ZTuningDisplay::FormatBar(Output, GetDeviation(tuning.outputNote, target), 24));
}

class AutoPitchEditor final : public ZEffectEditorT<ZAutoPitchAudioEffectPlugin> {
public:
    using ZEffectEditorT::ZEffectEditorT;

private:
    void CreateEditor(ZControl& userArea, ZControl*) override {
        ZPanel& scale = AddScalePanel(userArea.AddLayout<ZLayoutTop>());
        AddPiano(scale.AddLayout<ZLayoutLeft>());
        AddRootNotes(scale.AddLayout<ZLayoutTop>());
        AddScaleTypes(scale.AddLayout<ZLayoutTop>());
        AddIndicator(userArea);
    }

    ZPanel& AddScalePanel(ZLayout& top) {
        auto& panel = top.Add<ZPanel>("Scale");
        panel.SetCaption(ZTranslate("Scale"));
        panel.SetHelp(ZTranslate(
            "<name>Scale panel</name> contains configuration for current song's scale. The pitch is only "
            "corrected to the notes that are marked on the piano; click on a key to allow or forbid its note."
            "<p>For one of the common scales, choose its type first and then click on its root note. Each of "
            "the twelve notes can also be automated, so the scale can change in the middle of a song."));

        ZAddCaptionButton(panel, "Reset", ZTranslate("Reset"),
                          "<name>Reset button</name> restores the original chromatic scale.")
            .onClick.AddHandler(this, &AutoPitchEditor::OnResetScale);
        return panel;
    }

    void AddPiano(ZLayout& left) {
        piano = &left.Add<ZPiano>("piano");
        piano->SetScrollable(false);
        piano->octaveCount = 1;
        piano->firstOctaveNumber = 0;
        piano->layoutRatioX = 0;
        piano->marks = effect.corrector.mask;
        piano->SetHelp(
            ZTranslate("<name>Piano</name> marks the notes that the pitch is corrected to. Click on a key to "
                       "allow or forbid its note."));
        piano->notifyEvent.AddHandler(this, [this] { effect.scale.SendChanges(); });
    }

    void AddRootNotes(ZLayout& row) {
        for (int note = 0; note < std::ssize(ZNoteNames); ++note) {
            const char* const name = ZNoteNames[note];
            auto& button = row.Add<ZButton>(name, name, this, [this, note] { OnRootNote(note); });
            button.SetHelp(ZFormat(
                ZTranslate(
                    "<name>{0} button</name> marks the notes of the chosen scale with the root note {1}."),
                name, name));
            button.includeInHelp = note == 0;
            button.minimalClientHeight = 28;
            button.SetFont(ZStdFont::Large1);
        }
    }

    void AddScaleTypes(ZLayout& row) {
        types = &row.Add<ZSelector>("ScaleType");
        for (const char* name : ZScaleAutomation::TypeNames) types->AddItem(ZTranslate(name));
        types->SetSelected(&effect.scale.type);
        types->SetFont(ZStdFont::Bold);
        types->SetHelp(
            ZTranslate("<name>Scale type</name> defines which scale the buttons of the root notes choose."));
        types->tabStop = false;
        types->minimalClientHeight = 24;
        types->notifyEvent.AddHandler(this, [this] { ReportEdit(); });
    }

    void AddIndicator(ZControl& userArea) {
        indicator = &userArea.Add<ZTuningDisplay>(ZControl::Size{300, 60});
        indicator->SetHelp(ZTranslate(
            "<name>Tuning indicator</name> displays how closely the input and output are in tune. It names "
            "the note of the scale that the pitch is corrected to. The red bar shows how far the input is "
            "from that note, the green bar how far the output still is: to the left when too low, to the "
            "right when too high."));
        userArea.SetClientControl(indicator);
    }

    void OnRootNote(int note) {
        effect.scale.SetRootNote(note);
        piano->Refresh();
        // Needed for a chromatic scale: no note changes there, but the root note is part of the state.
        ReportEdit();
    }

    void OnResetScale() {
        effect.ResetScale();
        piano->Refresh();
    }

    void OnParametersMoved(const ZAutomationAdapter& adapter) override {
        if (&adapter == &effect.scale) piano->Refresh();
    }

    void OnSettingsReplaced() override { RefreshAll({piano, types}); }
    void OnTick() override {
        const Tuning tuning = CopyTuning();
        if (std::exchange(shownTuning, tuning) != tuning) indicator->ShowMarkup(FormatTuning(tuning));
    }

    Tuning CopyTuning() const {
        ZLockGuard guard(effect.lock);
        return effect.tuning;
    }

    ZPiano* piano = nullptr;
    ZSelector* types = nullptr;
    ZTuningDisplay* indicator = nullptr;
    std::optional<Tuning> shownTuning;
};

}  // namespace

std::unique_ptr<ZEffectEditor> ZCreateAutoPitchEditor(ZEditorFrame& frame) {
    return std::make_unique<AutoPitchEditor>(frame);
}
