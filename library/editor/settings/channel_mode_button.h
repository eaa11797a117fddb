#pragma once

#include "core/threads/event.h"
#include "editor/frame/editor_listener.h"

class ZCaptionButton;

// The button in the frame's caption that names the channel mode and offers the others in a menu.
class ZChannelModeButton final : public ZEventTarget, public ZEditorListener {
public:
    explicit ZChannelModeButton(ZEditorFrame& editorFrame);

private:
    void ChannelModeMenu();
    void UpdateChannelModeButton();
    // The settings window changes the mode too.
    void OnTick() override { UpdateChannelModeButton(); }
    void OnSettingsReplaced() override { UpdateChannelModeButton(); }

    ZCaptionButton& button;
};
