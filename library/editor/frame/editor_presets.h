#pragma once

#include "editor/frame/editor_listener.h"
#include "presets/preset_manager.h"

// The plug-in's own presets, with their buttons in the frame's caption. A preset holds the settings, as a
// slot does; which one is current is part of the plug-in's state.
class ZEditorPresets final : public ZEditorListener {
public:
    explicit ZEditorPresets(ZEditorFrame& editorFrame);

    bool StorePreset(ZXMLItem& preset, int presetCount, ZControl& window, bool replacing);
    bool LoadPreset(ZXMLItem& preset, ZControl& window);

    ZPresetManagerT<ZEditorPresets> manager;
};
