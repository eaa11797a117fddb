#pragma once

#include "gui/controls/widgets/check_box.h"
#include "gui/controls/window.h"

class ZEditorFrame;
class ZPluginConfiguration;
class ZTarvickAudioEffectPlugin;

// How the plug-in is run, and the user's switches for all plug-ins. It shows the settings at the time of its
// creation, and every click takes effect at once.
class SettingsWindow final : public ZWindow {
public:
    explicit SettingsWindow(ZEditorFrame& editorFrame);

private:
    using SwitchWriter = void (ZPluginConfiguration::*)(bool) const;

    void AddGeneralSettings(ZLayout& panels);
    void AddQuality(ZLayout& panel);
    void AddChannelModes(ZLayout& panels);
    void AddProtectionLevels(ZLayout& panels);

    // When the writing fails, the user is told and the box is put back.
    bool WriteSwitch(ZCheckBox& box, SwitchWriter write);
    void OnSurroundChanged(ZCheckBox& box);
    void OnExchangeNow();
    void OnChannelModeChanged();
    void OnProtectionChanged();

    ZEditorFrame& frame;
    ZTarvickAudioEffectPlugin& shell;
    ZCheckBoxGroup channelModes;
    ZCheckBoxGroup protectionLevels;
};
