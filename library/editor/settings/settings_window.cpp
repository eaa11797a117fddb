#include "editor/settings/settings_window.h"

#include "core/text/formatter.h"
#include "editor/frame/editor_frame.h"
#include "editor/frame/editor_presets.h"
#include "editor/maker/maker_addresses.h"
#include "editor/settings/channel_mode_texts.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/forms.h"
#include "gui/inputs/boxes/failure.h"
#include "plugin/shell/configuration.h"

namespace {

constexpr struct {
    const char* title;
    const char* description;
    int blockSize;
} ProtectionLevels[] = {
    {"Minimal protection", "Minimal quality, minimal CPU hit.", 2048},
    {"Normal protection", "Normal quality, average CPU hit, usually good enough.", 256},
    {"High protection", "High quality, higher CPU hit.", 32},
    {"Very high protection", "Very high quality, very high CPU hit, artifacts very rare.", 8},
    {"Extreme protection",
     "Maximum quality, extreme CPU hit, artifacts caused only by digital audio limitations.", 1},
};

ZLayout& AddPanel(ZLayout& panels, const char* id, const char* title, int columnCount = 1) {
    return ZAddPanel(panels, id, title, {}, ZCaptionType::Normal).AddLayout<ZLayoutGrid>(columnCount);
}

ZCheckBox& AddBox(ZLayout& panel, const ZString& id, const char* title, const char* description,
                  bool isChecked) {
    return panel.Add<ZCheckBoxWithInfo>(id, ZTranslate(title), ZTranslate(description), isChecked);
}

}  // namespace

SettingsWindow::SettingsWindow(ZEditorFrame& editorFrame)
    : ZWindow(nullptr, "Settings", ZTranslate("Settings")), frame(editorFrame), shell(frame.shell) {
    saveSubControlState = false;
    auto& panels = AddLayout<ZLayoutGrid>(1);
    AddGeneralSettings(panels);
    AddChannelModes(panels);
    AddProtectionLevels(panels);
}

void SettingsWindow::AddGeneralSettings(ZLayout& panels) {
    const ZPluginConfiguration configuration;
    ZLayout& panel = AddPanel(panels, "general", "General settings");

    auto& exchange = AddBox(panel, "enableonlinepresetexchange", "Enable online preset exchange",
                            "This feature shares your presets and receives presets from other users.",
                            configuration.IsOnlineExchangeEnabled());
    exchange.notifyEvent.AddHandler(
        this, [this, &exchange] { WriteSwitch(exchange, &ZPluginConfiguration::SetOnlineExchangeEnabled); });
    panel
        .Add<ZButton>("onlinepresetexchangenow", ZTranslate("Exchange now!"), this,
                      &SettingsWindow::OnExchangeNow)
        .SetEnabled(ZMakerAddresses().HasServer());

    auto& confirm = AddBox(panel, "showconfirmations", "Show confirmations for destructive actions",
                           "Should a confirmation window be shown when resetting the bands of an equalizer?",
                           configuration.IsConfirmationEnabled());
    confirm.notifyEvent.AddHandler(
        this, [this, &confirm] { WriteSwitch(confirm, &ZPluginConfiguration::SetConfirmationEnabled); });

    AddQuality(panel);

    auto& surround = AddBox(
        panel, "SurroundActivated", "Activate surround",
        "You may disable surround for some older hosts, which do not support surround compliant plugins.",
        configuration.IsSurroundEnabled());
    surround.notifyEvent.AddHandler(this, [this, &surround] { OnSurroundChanged(surround); });
}

void SettingsWindow::AddQuality(ZLayout& panel) {
    auto& upsampling =
        AddBox(panel, "hqupsampling", "High-quality upsampling",
               "Provides maximum quality when upsampling, but requires more CPU and induces latency.",
               shell.IsUpsamplingHighQuality());
    upsampling.notifyEvent.AddHandler(
        this, [this, &upsampling] { shell.SetUpsampling(shell.GetUpsampling(), upsampling.IsChecked()); });

    if (!frame.GetFeatures().sinc) return;
    auto& sinc = AddBox(panel, "Sinc", "High-quality sinc interpolation",
                        "Provides maximum audio quality, but requires more CPU and induces a little latency.",
                        shell.IsSinc());
    sinc.notifyEvent.AddHandler(this, [this, &sinc] { shell.SetSinc(sinc.IsChecked()); });
}

void SettingsWindow::AddChannelModes(ZLayout& panels) {
    // In one column the window would be higher than a small screen.
    ZLayout& panel = AddPanel(panels, "Channel", "Channel mode", 2);
    for (int mode = 0; mode < std::ssize(ZChannelModeTexts); ++mode) {
        const ZChannelModeText& text = ZChannelModeTexts[mode];
        auto& box = AddBox(panel, ZFormat("Mode{0}", mode), text.title, text.description,
                           shell.channels.mode == static_cast<ZChannelMode>(mode));
        box.notifyEvent.AddHandler(this, &SettingsWindow::OnChannelModeChanged);
        channelModes.Add(box);
    }
}

void SettingsWindow::AddProtectionLevels(ZLayout& panels) {
    ZLayout& panel = AddPanel(panels, "Modulator", "Automation protection");
    for (int level = 0; level < std::ssize(ProtectionLevels); ++level) {
        const auto& [title, description, blockSize] = ProtectionLevels[level];
        auto& box = AddBox(panel, ZFormat("Level{0}", level), title, description,
                           shell.GetMaxLFOBlockSize() == blockSize);
        box.notifyEvent.AddHandler(this, &SettingsWindow::OnProtectionChanged);
        protectionLevels.Add(box);
    }
}

bool SettingsWindow::WriteSwitch(ZCheckBox& box, SwitchWriter write) {
    try {
        (ZPluginConfiguration().*write)(box.IsChecked());
        return true;
    } catch (const ZException& failure) {
        box.SetCheck(!box.IsChecked());
        ZShowErrorMessage(failure.message, this);
        return false;
    }
}

void SettingsWindow::OnSurroundChanged(ZCheckBox& box) {
    if (!WriteSwitch(box, &ZPluginConfiguration::SetSurroundEnabled)) return;
    ZShowInformationMessage(ZTranslate("Please restart your host for the settings to take effect. You may "
                                       "also need to make your host rescan the plugins."),
                            this);
}

void SettingsWindow::OnExchangeNow() {
    const ZControlPointer alive(this);
    ZRunAndTellFailure(*this, [&] {
        ZPresetManagerBase& presets = frame.FindPart<ZEditorPresets>()->manager;
        const std::optional<int> added =
            presets.ExchangePresetsOnline(ZMakerAddresses().GetExchangePage(), *this);
        if (!added || !alive) return;
        ZShowInformationMessage(
            *added > 0 ? ZFormat(ZTranslate("{0} presets have been added."), *added)
                       : ZTranslate("There are no new presets available. Note that presets are managed by "
                                    "our administrators and this is done usually once a week."),
            this);
    });
}

void SettingsWindow::OnChannelModeChanged() {
    const int mode = channelModes.GetCurrentIndex();
    if (mode >= 0) shell.SetChannelMode(static_cast<ZChannelMode>(mode));
}

void SettingsWindow::OnProtectionChanged() {
    const int level = protectionLevels.GetCurrentIndex();
    if (level >= 0) shell.SetMaxLFOBlockSize(ProtectionLevels[level].blockSize);
}
