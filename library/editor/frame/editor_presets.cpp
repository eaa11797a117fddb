#include "editor/frame/editor_presets.h"

#include "editor/effect_editor.h"
#include "editor/frame/editor_frame.h"
#include "editor/maker/maker_addresses.h"
#include "values/store_context.h"

namespace {

// That the modulation wheel moves "Dry/wet" is so without anybody's doing.
bool IsAssigned(const ZXMLItem& slot) {
    const bool isUsual = slot.GetName() == "Controller0" && slot.GetAttribute("ParameterName") == "Dry/wet" &&
                         !slot.FindAttribute("Controller");
    return slot.GetAttribute("Enabled") == "1" && !isUsual;
}

bool AssignsControllers(const ZXMLItem& preset) {
    for (const char* const name : {"Controllers", "NoteControllers"}) {
        const ZXMLItem* const list = preset.FindSubItem(name);
        for (int i = 0; list && i < list->GetSubItemCount(); ++i)
            if (IsAssigned(*list->GetSubItem(i))) return true;
    }
    return false;
}

}  // namespace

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
    // Those that the musician has learned stay as they are.
    if (!AssignsControllers(preset)) shell.controllers.Store(ZStoreContext::Saving(preset));
    shell.StoreSettings(ZStoreContext::Loading(preset));
    return true;
}
