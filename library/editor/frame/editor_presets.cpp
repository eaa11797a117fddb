#include "editor/frame/editor_presets.h"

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

bool ZEditorPresets::LoadPreset(ZXMLItem& preset, ZControl&) {
    shell.StoreSettings(ZStoreContext::Loading(preset));
    return true;
}
