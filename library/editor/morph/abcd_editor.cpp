#include "editor/morph/abcd_editor.h"

#include "core/scoped_value.h"
#include "core/text/formatter.h"
#include "editor/frame/editor_frame.h"
#include "editor/frame/shell_dialog.h"
#include "editor/morph/morph_pad.h"
#include "gui/inputs/boxes/messages.h"
#include "gui/richtext/stml.h"
#include "plugin/shell/morph.h"

namespace {

constexpr struct {
    const char* letter;
    ZMorphPad::Position position;
} Corners[ZMorph::CornerCount] = {{"A", {0, 0}}, {"B", {1, 0}}, {"C", {0, 1}}, {"D", {1, 1}}};

class ABCDEditor final : public ZShellDialog {
public:
    ABCDEditor(ZEditorFrame& editorFrame, ZMorph& blender);
    void Run();

private:
    bool IsSlotACorner() const { return slot < ZMorph::CornerCount; }
    bool AskForSpareSlot();
    void Morph();
    void OnSettingsReplaced() override;

    ZMorph& morph;
    const int slot;
    ZMorphPad& pad;
    bool isMorphing = false;
};

ABCDEditor::ABCDEditor(ZEditorFrame& editorFrame, ZMorph& blender)
    : ZShellDialog(editorFrame, "ABCDEditor", ZTranslate("ABCD morphing")),
      morph(blender),
      slot(shell.GetPresetSlot()),
      pad(Add<ZMorphPad>("Pad", IsSlotACorner() ? Corners[slot].position : ZMorphPad::Position{0.5, 0.5})) {
    pad.SetHelp(ZTranslate(
        "<name>Morph pad</name> mixes the settings A, B, C and D. The closer the point is to a corner, the "
        "more you hear of the settings there."));
    SetClientControl(&pad);
    // Stays open while the musician starts the song in the host, to hear the blend.
    closeOnDeactivate = false;
    pad.notifyEvent.AddHandler(this, &ABCDEditor::Morph);
}

void ABCDEditor::Run() {
    const End end = RunDialog();
    if (end == End::Replaced) return;
    if (end != End::Ok) return morph.Restore();
    if (IsSlotACorner() && AskForSpareSlot() && !WereSettingsReplaced()) morph.MoveToSpareSlot();
}

bool ABCDEditor::AskForSpareSlot() {
    const ZString question = ZTranslate(
        "Preset {0} is currently selected, which means that the changes you have made using ABCD morphing "
        "will replace it. ABCD morphing uses presets A,B,C and D, so next time you use it you would be "
        "morphing different presets, because you are going to change one of them.<p><p><b>Would you like to "
        "replace preset E instead, so that the ABCD settings will be preserved?");
    return ZAskYesNoQuestion(ZStmlContent(ZFormat(question, ZString(Corners[slot].letter))), &frame);
}

void ABCDEditor::Morph() {
    if (WereSettingsReplaced()) return;
    const ZScopedValue morphing(isMorphing, true);
    morph.Blend(pad.GetPosition().x, pad.GetPosition().y);
}

void ABCDEditor::OnSettingsReplaced() {
    if (!isMorphing) ZShellDialog::OnSettingsReplaced();
}

}  // namespace

void OnPresetMorph(ZEditorFrame& frame) {
    ZBoundary("OnPresetMorph", [&] {
        ZMorph morph(frame.shell);
        ABCDEditor(frame, morph).Run();
    });
}
