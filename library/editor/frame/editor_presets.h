#pragma once

#include "editor/frame/editor_listener.h"
#include "presets/preset_manager.h"

// The plug-in's own presets, with their buttons in the frame's caption. A preset holds the same settings as a
// slot. The plug-in's state also stores which preset is current.
class ZEditorPresets final : public ZEditorListener {
public:
    explicit ZEditorPresets(ZEditorFrame& editorFrame);

    bool StorePreset(ZXMLItem& preset, int presetCount, ZControl& window, bool replacing);
    bool LoadPreset(ZXMLItem& preset, ZControl& window);

    ZPresetManagerT<ZEditorPresets> manager;
};
