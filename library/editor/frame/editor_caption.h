#pragma once

#include <array>
#include <optional>

#include "core/threads/event.h"
#include "core/xml/xml_item.h"
#include "editor/frame/editor_listener.h"
#include "plugin/shell/product_shell.h"

// The product's name and version in the frame's caption, with the buttons "Bypass" and "Random".
class ZEditorCaption final : public ZEventTarget, public ZEditorListener {
public:
    explicit ZEditorCaption(ZEditorFrame& editorFrame);

private:
    void AddBypassButton();
    void AddRandomButton();
    void OnBypassButton();
    void OnRandomButton();
    void OnTick() override;

    bool bypassButtonState;
    bool knownBypass;  // the shell's state when the button last followed it
    std::array<std::optional<ZXMLItem>, ZTarvickAudioEffectPlugin::SlotCount> settingsBeforeRandom;
};
