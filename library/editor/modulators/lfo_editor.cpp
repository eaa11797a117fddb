#include "editor/modulators/lfo_editor.h"

#include "editor/frame/editor_frame.h"
#include "editor/modulators/pages/modulator_page.h"
#include "editor/targets/targets_panel.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/controls/widgets/forms.h"
#include "gui/graphs/generator/signal_generator_editor.h"
#include "gui/inputs/tab_set.h"
#include "gui/window/clipboard.h"
#include "values/store_context.h"

namespace {

constexpr const char* ClipboardFormat = "TarvickModulator";

// In the order of ZLFOMode.
constexpr std::array PageMakers = {ZAddNormalPage, ZAddFollowerPage, ZAddEnvelopePage, ZAddRandomPage,
                                   ZAddPitchPage};

}  // namespace

LFOEditor::LFOEditor(ZEditorFrame& editorFrame, ZLFO& modulator, int number)
    : ZWindow(&editorFrame, "ModulatorEditor", ZTranslate("Modulator ") + ZString::FromInteger(number + 1)),
      ZEditorListener(editorFrame),
      lfo(modulator) {
    minimalClientWidth = 300;
    saveSubControlState = false;
    AddClipboardButtons();

    auto& halves = AddLayout<ZLayoutHorizontal>();
    auto& source = halves.Add<ZContainer>("CRight");
    source.layoutRatioX = 150;
    auto& column = source.AddLayout<ZLayoutVertical>();
    AddShape(column);
    AddModes(column);
    targetsPanel = &halves.Add<ZTargetsPanel>("LFOParameters", frame, lfo, ZTargetsPanel::Owner::Modulator);
    Refresh();
}

void LFOEditor::AddClipboardButtons() {
    ZAddCaptionButton(*this, "ModulatorCopy", ZStdIcon::ClipboardCopy)
        .onClick.AddHandler(this, &LFOEditor::OnCopy);
    ZAddCaptionButton(*this, "ModulatorPaste", ZStdIcon::ClipboardPaste)
        .onClick.AddHandler(this, &LFOEditor::OnPaste);
}

void LFOEditor::AddShape(ZLayout& column) {
    // With all pages below it, only the compact form fits the screen of a small laptop.
    constexpr bool compact = true;
    shapeEditor = &column.Add<ZSignalGeneratorEditor>("SignalGenerator", &lfo.shape, compact);
    shapeEditor->SetCaption(ZTranslate("Modulator shape"));
    shapeEditor->SetControlType(ZControlType::Panel);
    shapeEditor->SetHelp(ZTranslate("<name>Signal generator</name> defines modulation LFO shape."));
    shapeEditor->layoutRatioY = 0;
}

void LFOEditor::AddModes(ZLayout& column) {
    modes = &column.Add<ZTabSet>("Mode", true);
    modes->SetFont(ZStdFont::Large1);
    modes->minimalClientWidth = 600;
    modes->SetHelp(ZTranslate(
        "<name>Mode</name> defines what drives the modulator. The selected tab is the mode in use."
        "<p><value>Normal</value> mode repeats the modulator shape, freely or in time with the host."
        "<p><value>Follower</value> mode follows the level of the input signal."
        "<p><value>Envelope</value> mode plays an ADSR envelope, started by MIDI notes or by the input level."
        "<p><value>Random</value> mode wanders between random values."
        "<p><value>Pitch</value> mode follows the pitch of the input signal."));
    modes->notifyEvent.AddHandler(this, &LFOEditor::OnModeChanged);

    auto& stack = column.Add<ZPanel>("ModePanel").AddLayout<ZLayoutSwitch>();
    for (const auto addPage : PageMakers) {
        ZControl& page = addPage(stack, lfo);
        modes->AddTab(ZTranslate(page.GetId()), &page);
        pages.Add(&page);
    }
}

void LFOEditor::Refresh() {
    shapeEditor->Refresh();
    modes->SetSelected(static_cast<int>(lfo.GetMode()));
    RefreshAll(pages);
}

void LFOEditor::OnModeChanged() {
    lfo.SetMode(static_cast<ZLFOMode>(modes->GetSelected()));
}

void LFOEditor::OnCopy() {
    ZXMLItem element("Modulator");
    lfo.Store(ZStoreContext::Saving(element));
    ZClipboard::SetItem(ClipboardFormat, element);
}

void LFOEditor::OnPaste() {
    ZXMLItem element;
    if (!ZClipboard::FindItem(ClipboardFormat, element)) return;
    lfo.Paste(element);
    targetsPanel->RefreshTargets();
    Refresh();
    Notify();
}

void LFOEditor::OnParametersMoved(const ZAutomationAdapter& adapter) {
    if (lfo.IsOwnAdapter(adapter)) hasHostMovedIt = true;
}

void LFOEditor::OnTick() {
    if (std::exchange(hasHostMovedIt, false)) Refresh();
}

// Ends a drag, which would otherwise write into settings that the user has not seen yet.
void LFOEditor::OnSettingsReplaced() {
    ReleaseMouse();
    Refresh();
}
