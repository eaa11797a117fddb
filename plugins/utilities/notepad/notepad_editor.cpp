#include "editor/effect_editor.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/widgets/button.h"
#include "gui/inputs/boxes/ask_for_text.h"
#include "gui/inputs/boxes/messages.h"
#include "gui/inputs/text/edit.h"
#include "plugins/utilities/notepad/notepad.h"

namespace {

class NotepadEditor final : public ZEffectEditorT<ZNotepadAudioEffectPlugin> {
public:
    using ZEffectEditorT::ZEffectEditorT;

    bool MayLoadPreset(ZControl& window) override {
        const ZString question = ZTranslate("The preset will replace your note. Do you want to load it?");
        return effect.GetNote().IsEmpty() || ZAskYesNoQuestion(question, &window, false);
    }

private:
    void CreateEditor(ZControl& userArea, ZControl*) override {
        edit = &userArea.Add<ZMultiLineEdit>("Edit");
        edit->SetHelp(ZTranslate("<name>Note</name> is a text of your own, which is stored in the project."));
        edit->minimalClientWidth = 300;
        edit->minimalClientHeight = 160;
        edit->notifyEvent.AddHandler(this, &NotepadEditor::KeepNote);
        userArea.SetClientControl(edit);

        userArea.AddLayout<ZLayoutRight>()
            .Add<ZButton>("EditExternal", ZStdIcon::Pencil, this, &NotepadEditor::EditInPopup)
            .SetHelp(
                ZTranslate("<name><img icon=pencil> button</name> displays a popup window with the same text "
                           "field as in the plugin. It is provided because some hosts steal keyboard input "
                           "from the plugin, so editing in the plugin window may not be possible."));
        OnSettingsReplaced();
        edit->SetFocus();
    }

    void KeepNote() {
        effect.SetNote(edit->GetText());
        ReportEdit();
    }

    void EditInPopup() {
        const ZString opened = effect.GetNote();
        ZString text = opened, kept = opened;
        bool isTypedOver = false;
        const ZControlPointer alive(edit);
        const auto keep = [&](const ZString& note) {
            if (!alive) return;
            // The host may have loaded another note. It is replaced only if the user types on and confirms.
            if (effect.GetNote() != kept) {
                isTypedOver = true;
            } else if (note != kept) {
                kept = note;
                edit->ReplaceText(note);
                KeepNote();
            }
        };
        // Each edit is kept at once, since the song may be saved while the popup is open.
        const bool isConfirmed =
            ZAskForTextMultiLine("", text, true, edit, {}, ZCharFilter::AllFilter, false, keep);
        if (alive && isConfirmed && isTypedOver) kept = effect.GetNote();
        keep(isConfirmed ? text : opened);
    }

    void OnRecordChanged(const ZPluginParameterInfo&) override { ShowFont(); }

    void OnSettingsReplaced() override {
        ShowFont();
        if (const ZString note = effect.GetNote(); note != edit->GetText()) edit->ReplaceText(note);
    }

    void ShowFont() {
        edit->SetFont(static_cast<ZStdFont>(effect.font.GetIndex()));
        // With another font the lines break elsewhere.
        edit->UpdateLayout();
    }

    ZMultiLineEdit* edit = nullptr;
};

}  // namespace

std::unique_ptr<ZEffectEditor> ZCreateNotepadEditor(ZEditorFrame& frame) {
    return std::make_unique<NotepadEditor>(frame);
}
