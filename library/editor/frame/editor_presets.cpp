#include "editor/frame/editor_presets.h"

#include "editor/effect_editor.h"
#include "editor/frame/editor_frame.h"
#include "editor/maker/maker_addresses.h"
#include "values/store_context.h"

ZEditorPresets::ZEditorPresets(ZEditorFrame& editorFrame)
    : ZEditorListener(editorFrame), manager(shell.GetProduct().name, *this) {
    manager.currentPresetIndex = &shell.currentPresetIndex;
    manager.getExchangeAddress = ZGetAutomaticExchangeAddress;
    manager.AddPresetButtons(frame);
}

bool ZEditorPresets::StorePreset(ZXMLItem& preset, int presetCount, ZControl& window, bool replacing) {
    if (!ZPresetManagerBase::AskNewPresetName(preset, presetCount, window, replacing)) return false;
    shell.StoreSettings(ZStoreContext::Saving(preset));
    return true;
}

bool ZEditorPresets::LoadPreset(ZXMLItem& preset, ZControl& window) {
    const ZControlPointer alive(&window);
    ZEffectEditor* const editor = frame.FindPart<ZEffectEditor>();
    if (editor && (!editor->MayLoadPreset(window) || !alive)) return false;
    // A preset without MIDI assignments keeps those that the musician has made.
    if (!ZMIDIControllers::AreAssignedIn(preset)) shell.controllers.Store(ZStoreContext::Saving(preset));
    shell.StoreSettings(ZStoreContext::Loading(preset));
    return true;
}
